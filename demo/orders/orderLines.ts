import type { CostLine, Lines, OrderMachine, ProductLine, SavedSpareLine } from '../../src/api/endpoints/order_detail'
import type { SpareItem } from '../../src/api/endpoints/spare'
import { trades } from '../company.ts'
import { costCategories, costs } from '../products/costs.ts'
import { wasWorkedOn } from './orderHistory.ts'
import { hasOldValues, type Order } from './orders.ts'
import { tradeOf } from './orderTypes.ts'
import { machines } from '../machines/machines.ts'
import { machineCategories } from '../machines/machineCategories.ts'
import { machineParts } from '../machines/parts.ts'
import { categoryOf, products } from '../products/products.ts'
import { branchOf } from '../trees.ts'
import { catalogue } from '../stock/spares.ts'
import { roundToCents, same } from '../tools.ts'
import type { World } from '../world.ts'

/** The line of a machine; empty if the machine was deleted. */
export function machineLine(world: World, id: unknown): OrderMachine[] {
  const machine = machines(world).find(one => same(one.id, id))
  if (!machine) return []
  const { id: equip_id, name: equip_name, equipment_code, param, remark, status, fee_standard } = machine
  const cate_name = branchOf(machineCategories(world), machine.e_cate_id)?.name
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

/** The order's machine. Some orders add a part of it, and some charge an engineer by the day, at an old price. */
function machinesOf(world: World, { id, equip_id, pre_pay_price }: Order): OrderMachine[] {
  const fee = id % 6 && !pre_pay_price ? {} : { price: 450, days: 2, fee_title: '中级工程师' }
  const whole = machineLine(world, equip_id).map(line => ({ ...line, ...fee }))
  const part = id % 4 ? undefined : machineParts(world).find(one => one.equip_id === equip_id)
  return part ? [...whole, ...partLine(world, part.id)] : whole
}

/** The spare part's values in an order. */
const factsOf = ({ spare_name, spare_code, param, model, unit, is_open_spare_strict, is_recycle }: SpareItem) => ({
  spare_name,
  spare_code,
  param,
  model,
  unit,
  is_open_spare_strict,
  is_recycle,
})

/** A line to save. Missing values come from the catalogue, unless the spare part was deleted. */
export function spareLine(world: World, sent: Partial<SavedSpareLine> & { spare_id: number }): SavedSpareLine {
  const spare = catalogue(world).spares.find(one => same(one.id, sent.spare_id))
  const store = catalogue(world).stores.find(({ id }) => same(id, sent.store_id))
  const machine = machines(world).find(({ id }) => same(id, sent.equip_id))
  const { num = 1, price = Number(spare?.sale_price ?? 0) } = sent
  return {
    cost_price: Number(spare?.money ?? 0),
    serial_nums: [],
    huaijian_serial_nums: [],
    recycle_num: 0,
    ...sent,
    spare: spare && factsOf(spare),
    num: Number(num),
    price,
    total_price: roundToCents(Number(price) * Number(num)),
    store_name: store?.name,
    equip_name: machine?.name,
  }
}

/** Deleted by the company, but older orders still use them. */
const deleted = { spare: 99, store: 9, cost: { id: 99, name: '旧机拆除费', cate_id: 0, price: 300, cost_price: 60 } }

/** The usual cost and spare parts of a repair. Other types of orders start without any. */
const usualFor = (order: Order) => trades[tradeOf(order)!].repair

/** Cheap parts come in pairs, on separate lines. Expensive ones have serial numbers, and old parts were recycled. */
function sparesOf(world: World, order: Order): SavedSpareLine[] {
  const { id, equip_id, total_price, network_id } = order
  const store = catalogue(world).stores.find(one => one.network_id === network_id)
  const { cheap, expensive } = usualFor(order)
  const line = (spare_id: number, more?: Partial<SavedSpareLine>) =>
    spareLine(world, { spare_id, equip_id, store_id: store?.id, ...more })

  if (hasOldValues(world, order))
    return [line(cheap, { store_id: deleted.store }), line(deleted.spare, { price: 20, cost_price: 8 })]
  if (total_price < 120) return [line(cheap)]
  // Two pieces on one line, and a free replacement under warranty.
  if (id % 10 === 8) return [line(cheap, { num: 2 }), line(cheap, { price: 0 })]
  const numbered = { serial_nums: [`XL${id}`], huaijian_serial_nums: [`JJ${id}`], recycle_num: 1 }
  return [line(cheap), line(cheap), ...(total_price < 760 ? [] : [line(expensive, numbered)])]
}

/** Finds a cost, or the one that was deleted before the demo began. */
export const costOf = (world: World, id: unknown) => [...costs(world), deleted.cost].find(one => same(one.id, id))

/** The work is one cost: the order's total less its spare parts. */
function costsOf(world: World, order: Order, price: number): CostLine[] {
  if (price <= 0) return []
  const { work } = usualFor(order)
  const usual = costs(world).find(({ name }) => name === work)
  // The company may have renamed or deleted it meanwhile.
  const goods = hasOldValues(world, order) ? deleted.cost : (usual ?? { ...deleted.cost, name: work })
  const { id: goods_id, name, cate_id } = goods
  const cate_name = branchOf(costCategories(world), Number(cate_id))?.name
  const line = { goods_id, goods_name: name, cate_name, num: 1, price, cost_price: goods.cost_price ?? 0 }
  return [{ id: 1, ...line, goods: goods === usual ? { cate_id: Number(cate_id), name, unit: '次' } : undefined }]
}

/** An installed product's values from the library. */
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
  roundToCents([...spare_detail, ...order_detail].reduce((sum, { price, num }) => sum + Number(price) * num, 0))

/** The lines of an order when the demo begins. They add up to the order's total. */
export function linesOf(world: World, order: Order): Required<Lines> {
  const { total_price, pre_pay_price = 0 } = order
  // Prepaid orders use no spare parts.
  const spare_detail = wasWorkedOn(order) && !pre_pay_price ? sparesOf(world, order) : []
  return {
    spare_detail,
    order_detail: costsOf(world, order, total_price - pre_pay_price - sumOf({ spare_detail })),
    product_list: productsOf(world, order),
    equip_list: machinesOf(world, order),
  }
}
