import type { CostLine, Lines, OrderMachine, ProductLine, SavedSpareLine } from '../../src/api/endpoints/order_detail'
import { trades } from '../company.ts'
import { costCategories, costs } from '../products/costs.ts'
import { wasWorkedOn } from './orderPast.ts'
import type { Order } from './orders.ts'
import { tradeOf } from './orderTypes.ts'
import { machines } from '../machines/machines.ts'
import { machineKinds } from '../machines/machineKinds.ts'
import { machineParts } from '../machines/parts.ts'
import { categoryOf, products } from '../products/products.ts'
import { branchOf } from '../trees.ts'
import { catalogue } from '../stock/spares.ts'
import { spareOf } from '../stock/stock.ts'
import { inYuan, same } from '../tools.ts'
import type { World } from '../world.ts'

/** A machine as an order has it, unless there is no such machine any more. */
export function machineLine(world: World, id: unknown): OrderMachine[] {
  const machine = machines(world).find(one => same(one.id, id))
  if (!machine) return []
  const { id: equip_id, name: equip_name, equipment_code, param, remark, status, fee_standard } = machine
  const cate_name = branchOf(machineKinds(world), machine.e_cate_id)?.name
  const equip = { equipment_code, param, remark, status, fee_standard }
  return [{ equip_id, equip_name, equip_code: equipment_code, cate_name, equip }]
}

export function partLine(world: World, id: unknown): OrderMachine[] {
  const part = machineParts(world).find(one => same(one.id, id))
  if (!part) return []
  const { equip_part_code, param, remark } = part
  return machineLine(world, part.equip_id).map(machine => ({
    ...machine,
    equip: undefined,
    equip_part_id: part.id,
    equip_part_name: part.name,
    part: { equip_part_code, param, remark, status: 1 },
  }))
}

/** Some orders name a part of the machine, too, and some are charged by the day. */
function machinesOf(world: World, { id, equip_id }: Order): OrderMachine[] {
  const fee = id % 6 ? {} : { price: 120, days: 2, fee_title: '驻场服务' }
  const whole = machineLine(world, equip_id).map(line => ({ ...line, ...fee }))
  const part = id % 4 ? undefined : machineParts(world).find(one => one.equip_id === equip_id)
  return part ? [...whole, ...partLine(world, part.id)] : whole
}

/** A line as it is saved: whatever was not said of it comes from the catalogue. */
export function spareLine(world: World, sent: Partial<SavedSpareLine> & { spare_id: number }): SavedSpareLine {
  const { spare_name, spare_code, param, model, unit, is_open_spare_strict, is_recycle, ...spare } = spareOf(
    world,
    sent.spare_id,
  )
  const store = catalogue(world).stores.find(({ id }) => same(id, sent.store_id))
  const machine = machines(world).find(({ id }) => same(id, sent.equip_id))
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
    equip_name: machine?.name,
  }
}

/** What repairs of this kind come to. Only they were there when the demo began. */
const usualFor = (order: Order) => trades[tradeOf(order)!].repair

/** Cheap parts are used in pairs, each piece on its own line; a dear one has a number, and its old one came back. */
function sparesOf(world: World, order: Order): SavedSpareLine[] {
  const { id, equip_id, total_price, network_id } = order
  const store = catalogue(world).stores.find(one => one.network_id === network_id)
  const { cheap, dear } = usualFor(order)
  const pieces = total_price < 120 ? [cheap] : total_price < 760 ? [cheap, cheap] : [cheap, cheap, dear]
  return pieces.map(spare_id =>
    spareLine(world, {
      spare_id,
      equip_id,
      store_id: store?.id,
      ...(spare_id === dear && { serial_nums: [`XL${id}`], huaijian_serial_nums: [`JJ${id}`], recycle_num: 1 }),
    }),
  )
}

/** Work is charged as one cost, whatever the parts leave of the sum. */
function costsOf(world: World, order: Order, price: number): CostLine[] {
  const goods = costs(world).find(({ name }) => name === usualFor(order).work)!
  const { id: goods_id, name, cate_id } = goods
  const cate_name = branchOf(costCategories(world), Number(cate_id))?.name
  const line = { goods_id, goods_name: name, cate_name, num: 1, price, cost_price: goods.cost_price ?? 0 }
  return price > 0 ? [{ id: 1, ...line, goods: { cate_id: Number(cate_id), name, unit: '次' } }] : []
}

/** What the library says of a product that was installed. */
export function productLine(world: World, id: unknown) {
  const product = products(world).find(one => same(one.id, id))
  if (!product) return {}
  const { name, code, sn, model, brand, img = [] } = product
  return {
    name,
    product_name: name,
    cate_name: categoryOf(product),
    img: img.map(url => ({ url })),
    code,
    sn,
    model,
    brand,
  }
}

function productsOf(world: World, { id, product_name }: Order): ProductLine[] {
  const product = products(world).find(({ name }) => name === product_name)
  if (!product) return []
  return [{ ...productLine(world, product.id), product_id: product.id, product_code: `SN${20000 + id}`, num: 1 }]
}

export const sumOf = ({ spare_detail = [], order_detail = [] }: Lines) =>
  inYuan([...spare_detail, ...order_detail].reduce((sum, { price, num }) => sum + Number(price) * num, 0))

/** What an order uses and charges, as it stands when the demo begins: it adds up to the order's total. */
export function linesOf(world: World, order: Order): Required<Lines> {
  const spare_detail = wasWorkedOn(order) ? sparesOf(world, order) : []
  return {
    spare_detail,
    order_detail: costsOf(world, order, order.total_price - sumOf({ spare_detail })),
    product_list: productsOf(world, order),
    equip_list: machinesOf(world, order),
  }
}
