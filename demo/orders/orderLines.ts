import type { CostLine, Lines, OrderMachine, ProductLine, SavedSpareLine } from '../../src/api/endpoints/order_detail'
import { costCategories, costs } from '../products/costs.ts'
import type { Order } from './orders.ts'
import { FILES } from '../pictures.ts'
import { branchOf } from '../trees.ts'
import { catalogue } from '../stock/spares.ts'
import { spareOf } from '../stock/stock.ts'
import { same } from '../tools.ts'
import type { World } from '../world.ts'

/** Per trade: the cost that its work is charged as, a cheap and a dear spare part, a product that is installed. */
const repairs = [
  { cate_name: '空调', work: '中央空调检测费', parts: [9, 8], product: '室内温控器' },
  { cate_name: '电梯', work: '门机调试', parts: [25, 23], product: '轿厢五方对讲机' },
  { cate_name: '锅炉', work: '燃烧器调试', parts: [34, 32], product: '燃气泄漏报警器' },
]

function machinesOf(order: Order): OrderMachine[] {
  const { id, equip_id, equip_name, equip_code } = order
  const { cate_name } = tradeOf(order)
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

/** Orders of other types are about the same machines. */
const tradeOf = ({ type }: Pick<Order, 'type'>) => repairs[(type - 1) % repairs.length]

/** A line as it is saved: whatever was not said of it comes from the catalogue. */
export function spareLine(world: World, sent: Partial<SavedSpareLine> & { spare_id: number }): SavedSpareLine {
  const { spare_name, spare_code, param, model, unit, is_open_spare_strict, is_recycle, ...spare } = spareOf(
    world,
    sent.spare_id,
  )
  const store = catalogue(world).stores.find(({ id }) => same(id, sent.store_id))
  const { num = 1, price = Number(spare.sale_price) } = sent
  return {
    cost_price: Number(spare.money),
    serial_nums: [],
    huaijian_serial_nums: [],
    recycle_num: 0,
    ...sent,
    spare: { spare_name, spare_code, param, model, unit, is_open_spare_strict, is_recycle },
    num: Number(num),
    price,
    total_price: inYuan(Number(price) * Number(num)),
    store_name: store?.name,
  }
}

export const inYuan = (sum: number) => Math.round(sum * 100) / 100

/** Cheap parts are used in pairs, each piece on its own line; a dear one has a number, and its old one came back. */
function sparesOf(world: World, { id, type, equip_id, total_price }: Order): SavedSpareLine[] {
  const [cheap, dear] = tradeOf({ type }).parts
  const pieces = total_price < 120 ? [cheap] : total_price < 760 ? [cheap, cheap] : [cheap, cheap, dear]
  return pieces.map(spare_id =>
    spareLine(world, {
      spare_id,
      equip_id,
      store_id: 1,
      ...(spare_id === dear && { serial_nums: [`XL${id}`], huaijian_serial_nums: [`JJ${id}`], recycle_num: 1 }),
    }),
  )
}

/** Work is charged as one cost, whatever the parts leave of the sum. */
function costsOf(world: World, { type }: Order, price: number): CostLine[] {
  const goods = costs(world).find(({ name }) => name === tradeOf({ type }).work)!
  const { id: goods_id, name, cate_id } = goods
  const cate_name = branchOf(costCategories(world), Number(cate_id))?.name
  const line = { goods_id, goods_name: name, cate_name, num: 1, price, cost_price: goods.cost_price ?? 0 }
  return price > 0 ? [{ id: 1, ...line, goods: { cate_id: Number(cate_id), name, unit: '次' } }] : []
}

function productsOf({ id, type }: Order): ProductLine[] {
  if (id % 5) return []
  const { cate_name, product: name } = tradeOf({ type })
  return [
    {
      product_id: type,
      name,
      product_name: name,
      cate_name,
      code: `CP${type}01`,
      model: 'T6',
      brand: '诚修',
      product_code: `SN${20000 + id}`,
      num: 1,
      img: [{ url: `${FILES}photo/${type}.svg` }],
    },
  ]
}

export const sumOf = ({ spare_detail = [], order_detail = [] }: Lines) =>
  inYuan([...spare_detail, ...order_detail].reduce((sum, { price, num }) => sum + Number(price) * num, 0))

/** What an order uses and charges, as it stands when the demo begins: it adds up to the order's total. */
export function linesOf(world: World, order: Order): Required<Lines> {
  const spare_detail = order.status === 3 || order.status === 4 ? sparesOf(world, order) : []
  return {
    spare_detail,
    order_detail: costsOf(world, order, order.total_price - sumOf({ spare_detail })),
    product_list: productsOf(order),
    equip_list: machinesOf(order),
  }
}
