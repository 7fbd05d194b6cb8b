import type { SpareItem } from '../../src/api/endpoints/spare'
import { perWorld } from '../tools.ts'
import type { Branch } from '../trees.ts'

/** Categories for three trades, and one for common supplies. */
const categoryTable = {
  空调配件: ['制冷系统', '电气控制', '风系统'],
  电梯配件: ['门机系统', '安全部件', '控制与显示'],
  锅炉配件: ['燃烧系统', '水路与阀门', '检测仪表'],
  通用耗材: [],
}

/** The brand of the spare parts in each main category. */
const brands = ['穗冷', '升达', '越暖', '恒固']

const categories = Object.entries(categoryTable).map(([name, below], index): Branch => ({
  id: index + 1,
  name,
  is_disabled: 0,
  children: below.map((child, childIndex) => ({
    id: (index + 1) * 10 + childIndex,
    name: child,
    is_disabled: 0,
    children: [],
  })),
}))

/** The first is the company's main store; the last one belongs to a dealer. */
const storeTable = [
  { id: 1, name: '天河中心仓', address: '天河区车陂路18号A栋1楼', default: 1, network_id: 0 },
  { id: 2, name: '白云分仓', address: '白云区石槎路206号', default: 0, network_id: 0 },
  { id: 3, name: '海珠前置仓', address: '海珠区新港西路152号', default: 0, network_id: 0 },
  { id: 4, name: '番禺安达仓库', address: '番禺区光明北路88号', default: 1, network_id: 1 },
]

/**
 * Name, category, size, model, unit; cost, price and warning level; marks (x: every piece has a serial number, r: old
 * parts are recycled); the stock of each store, with damaged pieces after a slash; a code, if it isn't generated.
 */
const table = `
空调压缩机接触器 | 11 | 3P 40A | LC1D40M7C | 个 | 86 | 160 | 10 | r | 42/2 16 8 6
电梯门机皮带 | 20 | 同步带 8M-2100 | HTD-8M | 条 | 58 | 120 | 8 | | 25 12 6 4
锅炉点火电极 | 30 | 陶瓷杆 Φ6×120 | IG-6120 | 支 | 32 | 75 | 15 | | 38 10 12 0
涡旋压缩机 | 10 | 10HP R410A | ZP120KCE | 台 | 3280 | 4650 | 8 | xr | 6/2 2 0 1
变频驱动板 | 11 | 380V 15kW | VFD-150B | 块 | 1150 | 1880 | 3 | xr | 8/3 4 2 1
四通换向阀 | 10 | 3/4" 接口 | SHF-20A | 个 | 145 | 260 | 6 | | 14 6 2 2
电子膨胀阀 | 10 | 3.2mm 12V | DPF-3.2 | 个 | 118 | 220 | 6 | r | 18/1 5 0 2
冷凝风机电机 | 12 | 550W 三相 | YDK-550 | 台 | 420 | 680 | 4 | xr | 9/1 3 2 1
室内风机电容 | 11 | 450V 3.5μF | CBB61 | 个 | 6.5 | 25 | 50 | | 160 60 40 20
初效过滤网 | 12 | 595×595×46 G4 | GL-G4 | 片 | 18 | 45 | 60 | | 240 80 30 40
排水泵 | 12 | 扬程 1.2m 220V | PSB-12 | 台 | 92 | 180 | 8 | | 20/2 6 4 2
R410A 制冷剂 | 10 | 10kg 钢瓶 | R410A | 瓶 | 460 | 720 | 6 | | 15 4 0 3
冷却塔浮球阀 | 12 | DN25 黄铜 | FQ-25 | 个 | 54 | 110 | 6 | | 12 4 2 0
压力传感器 | 11 | 0–4.5MPa | YCQB02 | 个 | 135 | 240 | 6 | | 16/1 8 3 1
门机控制器 | 20 | 变频 0.4kW | NICE-D-A | 台 | 980 | 1560 | 15 | xr | 7/2 3 1 1
层门门锁触点 | 20 | 带短接片 | MS-161 | 套 | 26 | 60 | 30 | | 75 30 20 10
轿门滚轮 | 20 | Φ56 6202 轴承 | GL-56 | 个 | 12 | 35 | 60 | | 180 60 40 30
光幕 | 20 | 154 束 1.8m | GM-154 | 对 | 265 | 480 | 4 | xr | 10/1 4 2 1
限速器钢丝绳 | 21 | Φ8 8×19S | GS-8 | 米 | 9.8 | 22 | 200 | | 600 200 0 100
限速器 | 21 | 1.0m/s 单向 | XS-240 | 台 | 540 | 920 | 2 | x | 4 2 0 0
安全钳楔块 | 21 | 渐进式 10K | AQ-10K | 副 | 310 | 560 | 2 | | 6 2 0 1
制动器线圈 | 21 | DC110V | BRA450 | 个 | 185 | 330 | 4 | r | 9/1 3 2 1
外呼显示板 | 22 | 点阵 横显 | HCB-H | 块 | 168 | 320 | 6 | xr | 14/3 6 3 2
轿厢照明灯 | 22 | LED 12W 4000K | ZM-12 | 个 | 28 | 60 | 20 | | 56 20 12 8
轿内按钮 | 22 | 不锈钢 带盲文 | KA-313 | 个 | 16 | 40 | 40 | | 120 40 30 20
平层感应器 | 22 | 光电 U 型 | SGD-31 | 个 | 62 | 130 | 10 | | 24 10 6 2
燃烧器程控器 | 30 | 双段火 | LFL1.322 | 台 | 1260 | 1980 | 2 | xr | 5/1 2 1 0
火焰探测器 | 30 | 紫外 | QRA2 | 个 | 380 | 620 | 3 | xr | 8/1 3 2 0
燃气电磁阀 | 30 | DN40 220V | MVD-504 | 个 | 890 | 1420 | 8 | x | 4 2 0 0
点火变压器 | 30 | 2×5kV | ZA20075 | 个 | 210 | 390 | 4 | | 10/1 4 2 0
循环泵机械密封 | 31 | Φ28 碳化硅 | 104-28 | 套 | 48 | 110 | 10 | | 26 8 6 0
安全阀 | 31 | DN32 1.0MPa | A28H-16 | 个 | 156 | 290 | 4 | x | 8 4 0 0
板换密封垫 | 31 | EPDM M10 | M10-EP | 条 | 36 | 80 | 40 | | 90 30 0 0
压力表 | 32 | 0–1.6MPa Φ100 | Y-100 | 块 | 24 | 58 | 12 | | 30 12 8 4
水位电极 | 32 | 不锈钢 600mm | DJ-600 | 支 | 42 | 95 | 8 | | 18/1 6 4 0
温度传感器 | 32 | PT100 三线 | WZP-230 | 支 | 56 | 120 | 8 | | 22 10 6 2
绝缘胶带 | 4 | 18mm×20m | PVC-18 | 卷 | 3.2 | 8 | 60 | | 220 90 60 40
润滑脂 | 4 | 400g 2 号锂基 | LI-2 | 支 | 14 | 32 | 30 | | 70 24 20 12
接线端子 | 4 | 2.5mm² 冷压 | UT2.5 | 包 | 11 | 25 | 20 | | 64 20 16 10
密封胶 | 4 | 300ml 耐高温 | RTV-704 | 支 | 13.5 | 30 | 30 | | 8 4 2 2
尼龙扎带 | 4 | 4×200mm 黑 | ZD-4200 | 包 | 6 | 15 | 10 | | 30 10 6 5 | WL10
`

const catalogueTable = table
  .trim()
  .split('\n')
  .map((row, index) => {
    const [spare_name, category, param, model, unit, cost, price, warning, marks, stored, code] = row
      .split('|')
      .map(cell => cell.trim())
    const spare: SpareItem = {
      id: index + 1,
      spare_name,
      // Not every spare has a code.
      spare_code: code ?? (index < 38 ? `WL${1001 + index}` : ''),
      sn: '',
      param,
      model,
      unit,
      brand: brands[Number(category[0]) - 1],
      spare_cate_id: Number(category),
      money: Number(cost),
      sale_price: Number(price),
      yujing: Number(warning),
      is_open_spare_strict: Number(marks.includes('x')),
      is_recycle: Number(marks.includes('r')),
      img: [],
      store_ids: '1,2,3',
      self_field_list: [],
    }
    return { spare, stored: stored.split(' ').map(cell => cell.split('/').map(Number)) }
  })

/** The initial catalogue. */
export const spares = catalogueTable.map(({ spare }) => spare)

/** The good and damaged pieces of a spare part that each store had initially. */
export const firstStock = (spare: SpareItem) =>
  catalogueTable[spare.id - 1].stored.map(([good, damaged = 0]) => ({ good, damaged }))

/** The spares, categories and stores of a company, which its staff may change. */
export const catalogue = perWorld(({ settings }) => {
  const first = { id: 1, name: '总仓', address: '', default: 1, network_id: 0 }
  return structuredClone(
    settings.isNew ? { spares: [], categories, stores: [first] } : { spares, categories, stores: storeTable },
  )
})
