import type { CostLine, Lines, OrderEquipment, ProductLine, SavedSpareLine } from '../src/api/endpoints/order_detail'
import { costCategories, costs } from './costs.ts'
import type { Order } from './orders.ts'
import { FILES } from './pictures.ts'
import { branchOf } from './trees.ts'
import type { World } from './world.ts'

/** Per trade: the cost that its work is charged as, a spare part with its price, a product that is installed. */
const trades = [
  {
    ...{ cate_name: '空调', work: '中央空调检测费', product: '室内温控器' },
    spare: { id: 1, name: '空调压缩机接触器', code: 'WL1001', param: 'LC1-D32 220V', price: 40 },
  },
  {
    ...{ cate_name: '电梯', work: '门机调试', product: '轿厢五方对讲机' },
    spare: { id: 2, name: '电梯门机皮带', code: 'WL1002', param: '5M-1195', price: 30 },
  },
  {
    ...{ cate_name: '锅炉', work: '燃烧器调试', product: '燃气泄漏报警器' },
    spare: { id: 3, name: '锅炉点火电极', code: 'WL1003', param: 'DN8×120', price: 20 },
  },
]

function equipmentOf({ id, type, equip_id, equip_name, equip_code }: Order): OrderEquipment[] {
  const { cate_name } = trades[type - 1]
  const fee = id % 6 ? {} : { price: 120, days: 2, fee_title: '驻场服务' }
  const machine = { equip_id, equip_name, equip_code, cate_name, ...fee }
  const whole = {
    ...machine,
    equip: { equipment_code: equip_code, param: '停机后先断电挂牌', remark: '', status: 1 },
  }
  if (id % 4) return [whole]
  const part = { equip_part_code: `${equip_code}-01`, param: '', remark: '易损件', status: 1 }
  return [whole, { ...machine, price: 0, days: 0, equip_part_id: 1, equip_part_name: '控制板', part }]
}

/** Two pieces of one spare part, each on its own line; the old ones came back. */
function sparesOf({ id, type, equip_id }: Order): SavedSpareLine[] {
  const { name: spare_name, code: spare_code, param, price, id: spare_id } = trades[type - 1].spare
  const spare = { spare_name, spare_code, param, model: param, unit: '个', is_open_spare_strict: 1, is_recycle: 1 }
  return [1, 2].map(piece => ({
    ...{ spare_id, spare, num: 1, price, total_price: price, cost_price: price * 0.6, equip_id },
    ...{ store_id: 1, store_name: '总部一号仓', recycle_num: id % 3 ? 0 : 1 },
    ...{ serial_nums: [`${spare_code}${id}${piece}`], huaijian_serial_nums: [`JJ${id}${piece}`] },
  }))
}

/** Work is charged as one cost, whatever the parts leave of the sum. */
function costsOf(world: World, { type }: Order, price: number): CostLine[] {
  const goods = costs(world).find(({ name }) => name === trades[type - 1].work)!
  const { id: goods_id, name, cate_id } = goods
  const cate_name = branchOf(costCategories(world), Number(cate_id))?.name
  const line = { goods_id, goods_name: name, cate_name, num: 1, price, cost_price: goods.cost_price ?? 0 }
  return price > 0 ? [{ id: 1, ...line, goods: { cate_id: Number(cate_id), name, unit: '次' } }] : []
}

function productsOf({ id, type }: Order): ProductLine[] {
  if (id % 5) return []
  const { cate_name, product: name } = trades[type - 1]
  return [
    {
      ...{ product_id: type, name, product_name: name, cate_name, code: `CP${type}01`, model: 'T6', brand: '诚修' },
      ...{ product_code: `SN${20000 + id}`, num: 1, img: [{ url: `${FILES}photo/${type}.svg` }] },
    },
  ]
}

export const sumOf = ({ spare_detail = [], order_detail = [] }: Lines) =>
  [...spare_detail, ...order_detail].reduce((sum, { price, num }) => sum + Math.round(Number(price) * 100) * num, 0) /
  100

/** What an order uses and charges, as it stands when the demo begins: it adds up to the order's total. */
export function linesOf(world: World, order: Order): Required<Lines> {
  const spare_detail = order.status === 3 || order.status === 4 ? sparesOf(order) : []
  return {
    ...{ spare_detail, order_detail: costsOf(world, order, order.total_price - sumOf({ spare_detail })) },
    ...{ product_list: productsOf(order), equip_list: equipmentOf(order) },
  }
}
