/*
 * Supplies the tree of machine categories and the typical parts for a category. `partsOf` flattens
 * two levels of parts into one list in which children point to their parent by index.
 */
import { perWorld } from '../tools.ts'
import { grow } from '../trees.ts'

export const machineCategories = perWorld(() =>
  grow({
    空调: { 冷水机组: ['螺杆式', '离心式'], 冷却塔: [], 末端设备: ['风机盘管', '新风机'], 多联机: [] },
    电梯: ['客梯', '货梯', '扶梯'],
    锅炉: { 热水锅炉: ['承压', '常压'], 蒸汽锅炉: [] },
  }),
)

/** Parts of machines, by category. */
const partTrees = {
  螺杆式: { 压缩机: ['接触器', '油过滤器'], 冷凝器: [], 蒸发器: [], 电控柜: ['控制主板'] },
  离心式: { 压缩机: ['导叶执行器', '油泵'], 冷凝器: [], 蒸发器: [], 启动柜: [] },
  冷却塔: { 风机: ['电机', '减速机'], 填料: [], 布水器: [], 集水盘: ['浮球阀'] },
  多联机: { 压缩机: ['驱动板'], 四通换向阀: [], 电子膨胀阀: [], 风机: ['电机'] },
  客梯: { 曳引机: ['制动器', '曳引轮'], 门机: ['门机皮带', '光幕'], 控制柜: ['变频器'], 轿厢: ['按钮面板'] },
  货梯: { 曳引机: ['制动器', '曳引轮'], 层门: ['门锁触点'], 控制柜: [], 限速器: [] },
  扶梯: { 驱动主机: ['工作制动器'], 扶手带: ['驱动轮'], 梯级链: [], 梳齿板: [] },
  常压: { 燃烧器: ['点火电极', '燃气阀组'], 循环水泵: ['机械密封'], 控制箱: [], 烟道: [] },
  承压: { 燃烧器: ['点火电极', '风机'], 换热器: [], 安全阀: [], 控制箱: [] },
  蒸汽锅炉: { 燃烧器: ['点火电极'], 给水泵: [], 水位计: ['水位电极'], 压力控制器: [], 安全阀: [] },
}

/** Lists the parts of a machine of this category. `above`: the index of the parent. */
export function partsOf(kind = ''): { name: string; above?: number }[] {
  const parts: { name: string; above?: number }[] = []
  // A category without a part tree gives an empty list.
  for (const [name, below] of Object.entries(partTrees[kind as keyof typeof partTrees] ?? {})) {
    // `push` returns the new length, so one less is the parent's index. For 冷却塔, 风机 gets 0 and its
    // two children point to 0; 集水盘 gets 5 and 浮球阀 points to 5.
    const above = parts.push({ name }) - 1
    parts.push(...below.map((child: string) => ({ name: child, above })))
  }
  return parts
}
