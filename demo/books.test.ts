/*
 * Sends requests to the demo company as several users and checks that the answers agree with each
 * other and with the stored world. Tests take a company from `books()`, read lists or details,
 * often change something through a second request, and read again. Expected values mostly come
 * from another path to the same data, such as a list against a count or one user's view against
 * another's, so few fixed numbers are needed. In `amounts due`, the order of payments matters,
 * because each step depends on the state that the last one left.
 */
import { describe, expect, test } from 'vitest'
import type { CustomerRow } from '../src/api/endpoints/customer'
import type { Machine, OrderableMachine, UsedSpare } from '../src/api/endpoints/equipment'
import type { OrderItem } from '../src/api/endpoints/order'
import type { Order } from '../src/api/endpoints/order_detail'
import type { SpareItem } from '../src/api/endpoints/spare'
import type { Params } from './answer.ts'
import { customerOf, shareWithDealer } from './customers/customers.ts'
import { machines } from './machines/machines.ts'
import { isAboutPart, machineParts } from './machines/parts.ts'
import type { Order as StoredOrder } from './orders/orders.ts'
import { company } from './testCompany.ts'

/**
 * The fields that tests read from rows of different lists. Some lists spell the customer's id
 * `custome_id`, others `customer_id`, so both are optional and `customerIdOf` picks the one
 * present.
 */
type Row = {
  id: number
  name: string
  create_time: string
  custome_id?: number
  customer_id?: number
  equip_id?: number
}

/** A small company. `all` returns whole lists. */
function books() {
  const { call, ...rest } = company(160)
  // `query` is spread last, so a test can add filters or replace the page. "Whole" holds only up
  // to 9999 rows.
  const all = <Listed = Row>(username: string, path: string, query: Params = {}) =>
    call<{ list: Listed[] }>(username, path, { page: 1, pageSize: 9999, ...query }).list
  return { call, all, ...rest }
}

const ofCustomers = [
  'repair/repair_customer_contact/index',
  'repair/repair_customer_contract/index',
  'repair/repair_customer_follow_log/index',
  'government/equipment/index',
  'repair_app/order/order_list',
]
/**
 * `??` moves on only from null or undefined, so a `custome_id` of 0 would be kept.
 */
const customerIdOf = ({ custome_id, customer_id }: Row) => custome_id ?? customer_id

test.each(ofCustomers)('%s: rows are no older than their customer or machine, and dealers see only their own', path => {
  const { all, demo } = books()
  const rows = all('admin', path)
  // A machine without a time gets '', which sorts before any date and so sets no limit.
  const bought = new Map(machines(demo.world).map(({ id, create_time = '' }) => [id, create_time]))
  // The later of the two times, because sorting puts it last. Times that start with the year sort
  // correctly as text: for a customer of 2025-03-01 and a machine of 2025-06-10, the row must not
  // be older than 2025-06-10. Rows without a known machine are held to their customer's time only.
  const since = (row: Row) =>
    [customerOf(demo.world, customerIdOf(row))!.create_time, bought.get(row.equip_id!) ?? ''].sort().at(-1)!
  // Comparing the offending rows with an empty list makes a failure show them.
  expect(rows.filter(row => row.create_time < since(row))).toEqual([])

  const own = new Set(all('jingxiao', 'repair/repair_customer/index').map(({ id }) => id))
  const seen = all('jingxiao', path)
  // This compares order and content too: the dealer's list must be the admin's list with other
  // customers' rows left out, not merely a list of the same length.
  expect(seen).toEqual(rows.filter(row => own.has(customerIdOf(row)!)))
  // Two empty lists would be equal, so the check above proves something only if the dealer sees at
  // least one row.
  expect(seen.length).toBeGreaterThan(0)
})

test('a shared record keeps its owner when a dealer saves it', () => {
  const { call, demo } = books()
  const { custome_id: id } = demo.world.orders.find(({ step }) => step === 'fpwd')!
  // Lets dealer 1 work with a customer it does not own. The next test shows that the customer of
  // such an order is closed to `jingxiao` at first.
  shareWithDealer(demo.world, { custome_id: id, network_id: 1 })
  // Reads as admin, so the answer does not depend on what the dealer may see.
  const ownerOf = (path: string, id: number) =>
    call<{ network_id: number }>('admin', `${path}/detail`, { id }).network_id
  for (const [path, shared] of [
    ['repair/repair_customer', id],
    ['repair/goods', 1],
  ] as const) {
    // The dealer sends its own network as owner, but the record must stay with 0, the head office.
    call('jingxiao', `${path}/edit_post`, { id: shared, network_id: 1 })
    expect(ownerOf(path, shared)).toBe(0)
    // The same field sent by the admin does take effect. This shows that the 0 above comes from
    // who saved, not from a field that is ignored for everyone.
    call('admin', `${path}/edit_post`, { id: shared, network_id: 2 })
    expect(ownerOf(path, shared)).toBe(2)
  }
})

test('dealers can open the customer and machine of orders assigned to them', () => {
  const { call, refusal, demo } = books()
  const { id: order_id, custome_id, equip_id } = demo.world.orders.find(({ step }) => step === 'fpwd')!
  // A function, because the same two requests are made before and after the order is assigned.
  // `refusal` gives the message, or undefined if the request succeeded.
  const opened = () => [
    refusal('jingxiao', 'repair/repair_customer/detail', { id: custome_id }),
    refusal('jingxiao', 'government/equipment/detail', { id: equip_id }),
  ]
  expect(opened()).toEqual([expect.stringContaining('不存在'), expect.stringContaining('不存在')])
  call('diaodu', 'repair/repair_order/order_network_zhipai', { order_id, network_id: 1 })
  expect(opened()).toEqual([undefined, undefined])
})

// Users see different rows, so each count must cover just what the same user finds in the matching
// list.
test.each(['admin', 'jingxiao', 'wang'])(
  'for %s, the counts on machines and the stock of spares match the lists',
  username => {
    const { all, call } = books()
    for (const { id, order_count, xj_record_count } of all<Machine>(username, 'government/equipment/index')) {
      expect(all(username, 'repair_app/order/order_list', { equip_id: id })).toHaveLength(order_count!)
      const found = all(username, 'xunjian/record/get_xj_detail_list', { object_id: id, object_type: 3 })
      expect(found).toHaveLength(xj_record_count as number)
    }
    for (const { id, stock } of all<SpareItem>(username, 'repair/sparemsg/spare_list', { network_id: 0 })) {
      const spare = call<SpareItem>(username, 'repair/spare/detail', { id })
      // `Number` makes amounts add up even if they arrive as text. A missing amount gives NaN,
      // which fails the comparison instead of passing as 0.
      const stored = spare.store_stash!.reduce((sum, store) => sum + Number(store?.liangpin_num), 0)
      // Ties three figures together: with 12 in the list, the detail must say 12 and the stores,
      // say 7 and 5, must add up to 12.
      expect([spare.stock, stored]).toEqual([stock, stock])
    }
  },
)

test('a contract is found by its number, even if another one has none', () => {
  const { all, call } = books()
  // Has no `contract_no`, so the search below must get past a row where the searched field is
  // absent.
  const contract = { contract_name: '单次', customer_id: 1, self_fields: [] }
  call('admin', 'repair/repair_customer_contract/add_post', { data: contract })
  expect(all('admin', 'repair/repair_customer_contract/index', { contract_no: 'HT20261001' })).toHaveLength(1)
})

test('customers are found by name, contact, phone and address, and a new name shows in all lists', () => {
  const { all, call } = books()
  // All four belong to customer 1. The last text joins the district and the street, which are
  // separate columns in the customer table, so the search must cover them as one address.
  for (const text of ['南方商业', '李敏', '13922881044', '天河区体育东路128号']) {
    const ids = all('admin', 'repair/repair_customer/index', { keyword: text }).map(({ id }) => id)
    const groups = call<{ cur_list: CustomerRow[] }[]>('admin', 'repair/repair_customer/get_cus_list_as_letter', {
      keywords: text,
    })
    // Both the plain list and the list grouped by letter must find customer 1 and nobody else.
    // `text` names the failing search.
    expect([ids, groups.flatMap(({ cur_list }) => cur_list.map(({ id }) => id))], text).toEqual([[1], [1]])
  }

  call('admin', 'repair/repair_customer/edit_post', { id: 1, name: '南方新天地' })
  for (const path of ['government/equipment/index', 'repair_app/order/order_list']) {
    const names = all<OrderItem>('admin', path).filter(({ custome_id }) => custome_id === 1)
    // A set folds equal names into one, so a single old name left in a row fails the test, and so
    // does a list without rows of this customer.
    expect(new Set(names.map(({ custome_name }) => custome_name))).toEqual(new Set(['南方新天地']))
  }
})

test('orders can be opened after their costs were renamed or deleted', () => {
  const { call, all, demo } = books()
  // One cost is renamed and the rest are deleted, so any cost that an order refers to has changed
  // or is gone.
  const [first, ...others] = all('admin', 'repair/goods/index')
  call('admin', 'repair/goods/edit_post', { id: first!.id, name: '改名' })
  call('admin', 'repair/goods/delete', { ids: others.map(({ id }) => id) })
  // There is no `expect`: the test passes if no call throws.
  for (const { id } of demo.world.orders) call('admin', 'repair/repair_order_show/detail', { id })
})

test('a new part can be chosen for orders, and proposed codes are unused even after deletions', () => {
  const { all, call } = books()
  // Takes the proposed code and uses it at once, so the next proposal has to differ.
  const add = () => {
    const equipment_code = call<string>('admin', 'government/equipment/get_equip_code')
    const sent = { name: '新风机', equipment_code, custome_name: '南方商业广场', custome_id: 1, e_cate_id: 2 }
    return call<{ equip_id: number }>('admin', 'government/equipment/add_post', { data: sent }).equip_id
  }
  // Deleting the first of two machines exposes codes derived from a count: with 40 machines, the
  // new ones would get 41 and 42, and after the deletion the count of 41 would propose 42 again.
  const [first] = [add(), add()]
  call('admin', 'repair_app/equip_ment/delete', { id: first })
  // In an address, ids are text.
  const equip_id = String(add())
  const equip_part_code = call<string>('admin', 'government/equippart/get_equip_part_code')
  call('admin', 'government/equippart/add_post', { data: { name: '皮带轮', equip_part_code, equip_id } })
  const [machine] = all<OrderableMachine>('admin', 'government/equipment/customer_equip_list', { keyword: '皮带轮' })
  // The keyword is the part's name, yet the result is its machine with the part inside.
  // `toMatchObject` also compares array lengths, so no second part may be listed.
  expect(machine).toMatchObject({ name: '新风机', equip_part_list: [{ name: '皮带轮', equip_part_code }] })
})

test('a printed label belongs to only one machine or part', () => {
  const { call, refusal } = books()
  const batch_code = 'QR2612101'
  call('admin', 'government/equipment/edit_post', { id: 101, data: { batch_code } })
  // Saving the same label on the same machine again must work: a machine's own label does not
  // count as taken.
  call('admin', 'government/equipment/edit_post', { id: 101, data: { batch_code } })
  expect(refusal('admin', 'government/equipment/edit_post', { id: 100, data: { batch_code } })).toContain('已关联')
  expect(refusal('admin', 'government/equippart/edit_post', { id: 1, data: { batch_code } })).toContain('已关联')
})

test('both order lists of a part have the same orders', () => {
  const { all, demo } = books()
  const { orders } = demo.world
  // Picks a part that at least one order is about, so the lists compared below are not empty.
  const { id } = machineParts(demo.world).find(part => orders.some(order => isAboutPart(demo.world, order, part.id)))!
  const asked = { equip_part_id: id }
  const listed = all('admin', 'repair_app/order/order_list', asked).map(({ id }) => id)
  expect(all('admin', 'repair/repair_order_show/index', asked).map(({ id }) => id)).toEqual(listed)
  expect(listed.length).toBeGreaterThan(0)
})

test('a machine lists the spares used in it; a spare lists its products, linked from either side', () => {
  const { call, demo } = books()
  // Counts the spares in the machine's list that carry this order's number, since other orders may
  // have used spares in the same machine.
  const usedFor = ({ equip_id, order_sn }: StoredOrder) => {
    const path = 'repair/sparemsg/get_order_spare_by_equipid'
    const { spare_list } = call<{ spare_list: UsedSpare[] }>('admin', path, { equip_id, page: 1, pageSize: 999 })
    return spare_list.filter(spare => spare.order_sn === order_sn).length
  }
  for (const order of demo.world.orders) {
    const { is_receipt, spare_detail = [] } = call<Order>('admin', 'repair/repair_order_show/detail', { id: order.id })
    // Spares count as used only once the order has a receipt. Until then the machine must list
    // none of them, even if the order's detail does.
    expect(usedFor(order)).toBe(is_receipt ? spare_detail.length : 0)
  }
  // Needs an order with spares in use, otherwise the 0 expected after clearing them would prove
  // nothing.
  const done = demo.world.orders.find(order => order.status === 4 && !order.is_jiesuan && usedFor(order))!
  call('admin', 'repair/repair_order/update_order', { order_id: done.id, useBy: 2, spare_list: [], p_list: [] })
  expect(usedFor(done)).toBe(0)

  const products = () => call<SpareItem>('admin', 'repair/spare/detail', { id: 9 }).product_list!.map(({ id }) => id)
  const [known] = products()
  call('admin', 'repair/sparemsg/edit_post', { id: 9, product_ids: [known, 1] })
  // Both sides are sorted alike, so the order of the products does not matter.
  expect(products().toSorted()).toEqual([1, known].toSorted())
  // Removes the link from the product's side. Only product 1 may disappear from the spare.
  call('admin', 'repair/product/edit_post', { id: 1, data: { id: 1, spare_ids: [] } })
  expect(products()).toEqual([known])
})

describe('amounts due', () => {
  // Finds an order at the payment step with no payment review, and returns `pay`, which gives a
  // refusal's text or undefined, and `record`, which reads the order afresh.
  function due() {
    const { call, refusal, demo } = books()
    const { id: order_id } = demo.world.orders.find(one => one.step === 'gdzf' && one.type === 1 && !one.pay_shenhe)!
    const pay = (price: number, pay_type = '现金') =>
      refusal('admin', 'pay/pay/app_order_pay', { order_id, price, pay_type_val: 2, pay_type })
    const record = () => call<Order>('admin', 'repair/repair_order_show/detail', { id: order_id })
    return { call, order_id, pay, record }
  }

  test('a debt can be paid in instalments until nothing is left', () => {
    const { call, order_id, pay, record } = due()
    // Books the whole price as a debt, which must be reviewed before instalments are accepted.
    pay(Number(record().price), '欠款')
    expect(pay(10), 'while the debt is reviewed').toContain('不能登记支付')
    call('admin', 'pay/pay/order_pay_shenhe', { order_id, pay_shenhe: 2 })
    for (const price of [10, 20]) expect(pay(price)).toBeUndefined()
    const { remaining_pay_amount, ...owing } = record()
    // The order already counts as paid and completed while money is still owed. Only the last
    // instalment changes its `pay_type`.
    expect(owing).toMatchObject({ pay_type: '欠款', is_pay: 1, status: 4 })
    expect(pay(Number(remaining_pay_amount))).toBeUndefined()
    expect(record()).toMatchObject({ pay_type: '现金', remaining_pay_amount: 0 })
  })

  test('an order is completed when its price is lowered to the paid amount', () => {
    const { call, order_id, pay, record } = due()
    pay(100)
    // 100 must be less than the price, so the order stays at the payment step. Lowering the price
    // then completes it without another payment.
    expect(record()).toMatchObject({ status: 3, node_data: { id: 'gdzf' } })
    call('admin', 'repair/repair_order/update_order', { order_id, order_all_price: 100, price: 100 })
    expect(record()).toMatchObject({ status: 4, is_pay: 1, remaining_pay_amount: 0 })
  })
})
