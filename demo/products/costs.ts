/*
 * Supplies the services that an order can charge for, their categories and the handlers for both.
 * The text table is parsed into rows whose category numbers point into the tree. `costHandlers`
 * passes the same rows and tree to the generic table and tree handlers, so prices and categories
 * are answered from shared data.
 */
import type { Cost } from '../../src/api/endpoints/goods'
import { dealers } from '../company.ts'
import { dealerFor, isVisibleTo } from '../customers/customers.ts'
import { required, self, system } from '../fields.ts'
import type { Handlers } from '../answer.ts'
import { is, table } from '../tables.ts'
import { perWorld, same, seededRows } from '../tools.ts'
import { branchOf, grow, isWithin, treeHandlers } from '../trees.ts'
import type { World } from '../world.ts'

/**
 * Used twice below: by the table handlers and as the answer that describes the form, so both
 * follow one definition. `rules` holds one list for each of the two values of its field.
 */
const costFields = [
  system('name', '名称', 'text', { ...required, byte_limit: 60 }),
  system('cate_id', '分类', 'select', required),
  system('goods_code', '编号', 'text', { byte_limit: 30 }),
  system('price', '总造价', 'decimal', required),
  system('cost_price', '成本价格', 'decimal'),
  system('staff_price', '师傅结算价格', 'decimal'),
  system('param', '维修要求', 'textarea', { byte_limit: 300 }),
  self('danwei', '计量单位', 'select', { value: '次,台,米,小时', defaultValue: '次' }),
  self('zizhi', '需要持证', 'radio', {
    value: '需要,不需要',
    defaultValue: '不需要',
    rules: [[self('zhengjian', '证件名称', 'text', required)], []],
  }),
]

/**
 * Name, category, price, cost for the company, engineer's pay, times sold. The category is its number in
 * `costCategories`, counted from top to bottom.
 */
const costTable = `
中央空调检测费 | 3 | 200 | 0 | 80 | 214
风机盘管清洗 | 4 | 120 | 15 | 60 | 356
冷凝器化学清洗 | 4 | 1800 | 420 | 600 | 41
制冷剂加注 R410A | 3 | 260 | 150 | 50 | 187
冷却塔填料更换工时 | 3 | 900 | 0 | 420 | 12
电梯救援放人 | 6 | 300 | 0 | 150 | 63
门机调试 | 6 | 350 | 20 | 140 | 98
钢丝绳截短 | 6 | 1500 | 60 | 700 | 9
电梯年检陪检 | 7 | 800 | 0 | 300 | 52
限速器校验 | 7 | 450 | 200 | 100 | 38
燃烧器调试 | 9 | 600 | 30 | 240 | 77
水质检测 | 10 | 180 | 60 | 50 | 120
锅炉除垢 | 9 | 2600 | 700 | 900 | 23
市区上门费 | 11 | 50 | 0 | 30 | 1893
远郊上门费（单程超过 40 公里） | 11 | 150 | 40 | 80 | 204
登高作业费 | 12 | 300 | 0 | 160 | 66
夜间加急费 | 12 | 200 | 0 | 120 | 145
`

/**
 * Numbered from top to bottom with parents included: 暖通空调 is 1, 检测维修 is 3 and 电梯 is 5. Inserting a
 * branch shifts the numbers after it, and `costTable` must then be adjusted.
 */
export const costCategories = perWorld(() =>
  grow({
    暖通空调: { 制冷系统: { 检测维修: [], 清洗保养: [] } },
    电梯: ['维修', '年检'],
    锅炉: ['维修', '检测'],
    上门费: [],
    附加费: [],
  }),
)

/**
 * Row dates rise by nine days per line, so the reversal puts the newest first. The fifth line gets
 * status 0, and the fourth and eleventh belong to the first dealer.
 */
export const costs = seededRows(world =>
  costTable
    .trim()
    .split('\n')
    .map((line, index): Cost => {
      // The three prices stay text, while the category and the sales count are converted to
      // numbers.
      const [name, cate_id, price, cost_price, staff_price, sales] = line.split('|').map(cell => cell.trim())
      return {
        id: index + 1,
        name,
        goods_code: `FW${1001 + index}`,
        cate_id: Number(cate_id),
        status: index === 4 ? 0 : 1,
        price,
        cost_price,
        staff_price,
        sales: Number(sales),
        param: '',
        create_time: world.at(-400 + index * 9, 10),
        network_id: index % 7 === 3 ? dealers[0].id : 0,
        self_field_list: [],
      }
    })
    .toReversed(),
)

/** Non-material costs: what an order charges besides spare parts. */
export function costHandlers(world: World): Handlers {
  const [rows, tree] = [costs(world), costCategories(world)]
  const path = 'api/repair/goods'
  // The callback tells the tree handlers whether a cost still uses a category.
  return {
    ...treeHandlers(`${path}_category`, 'goods', tree, id => rows.some(({ cate_id }) => same(cate_id, id))),
    ...table(world, path, {
      rows,
      module: 'goods',
      fields: costFields,
      search: ['name', 'goods_code'],
      // Dealers see the head office's costs and their own.
      isVisible: (row, member) => !row.network_id || isVisibleTo(member, row),
      defaults: { status: 1, sales: 0 },
      // Overwrites the owner in the sent values, so a client's own `network_id` isn't stored
      // unless `dealerFor` returns it. `void` keeps the assigned number from becoming the result.
      check: (sent, member, row) => void (sent.network_id = dealerFor(member, sent, row)),
      filters: { cate_id: (id, wanted) => isWithin(tree, id, wanted), network_id: is },
      // Looked up for the answer instead of stored in the row; the name is empty if the category
      // no longer exists.
      more: ({ cate_id }) => ({ cate_name: branchOf(tree, cate_id)?.name ?? '' }),
    }),
    [`${path}_field/index`]: () => ({ list: costFields }),
  }
}
