import { describe, expect, test, vi } from 'vitest'
import type { FlowEvent, Order, Visit } from '../../src/api/endpoints/order_detail'
import { recoveries } from '../stock/recovery.ts'
import { type Params } from '../answer.ts'
import { company, today } from '../testCompany.ts'
import type { Demo } from '../server.ts'
import { stock } from '../stock/stock.ts'

const orderAt = ({ world }: Demo, step: string, type?: number) =>
  world.orders.find(order => order.step === step && (!type || order.type === type))!

const record = ({ call }: ReturnType<typeof company>, id: number) =>
  call<Order>('admin', 'repair/repair_order_show/detail', { id })

describe('order steps', () => {
  test('an order passes all steps of its type, from intake to visit', () => {
    const all = company()
    const { call, refusal, demo } = all
    const { id: order_id } = orderAt(demo, 'slgd', 1)
    const at = () => record(all, order_id).node_data?.node_data?.id
    const step = (node_id: string, more: Params = {}) => ({ order_id, node_id, ...more })
    const handle = 'repair/repair_order_node/handle_order_node_data'

    call('diaodu', 'repair/repair_order/accept_order', { id: order_id })
    expect(at()).toBe('kspd')
    call('diaodu', 'repair/repair_order/zhuanpai', { id: [order_id], repair_man_id: 3 })
    expect(refusal('liu', 'repair/repair_order/jiedan_order', { order_id })).toBeDefined()
    call('wang', 'repair/repair_order/jiedan_order', { order_id })

    expect(at()).toBe('yykh')
    expect(refusal('wang', handle, step('yykh'))).toContain('必填')
    call('wang', handle, step('yykh', { yjsm_time: `${today} 15:00:00` }))
    expect(refusal('wang', handle, step('yykh', { yjsm_time: `${today} 16:00:00` }))).toContain('已由同事办理')
    call(
      'wang',
      handle,
      step('gzjc', { gzlx_id: 101, more: [{ field: 'yuanyin', field_name: '', field_val: '缺氟' }] }),
    )
    expect(record(all, order_id)).toMatchObject({ gzlx_id: [101], gzlx_name: '漏水' })
    const lines = { spare_list: [{ spare_id: 9, num: 2, price: 25 }], p_list: [] }
    for (const price of [0, 45]) {
      call('wang', handle, step('fwbj', { ...lines, price }))
      expect(record(all, order_id)).toMatchObject({ total_price: 50, price, quote_order_status: 2 })
    }
    call('wang', 'repair/repair_order/confirm_service_quote', { order_id, sign_url: 'http://files.demo/sign/1.svg' })

    expect(at()).toBe('gdhz')
    const receipt = {
      order_id,
      repair_content: '已修好',
      complete_pic: ['http://files.demo/photo/1.svg'],
      sign_img: 'http://files.demo/sign/1.svg',
      receipt_more: [{ field: 'jieguo', field_val: '已修复' }],
    }
    const send = 'repair/repair_order/add_receipt_order'
    expect(refusal('wang', send, receipt)).toBe('请先签到')
    call('wang', 'repair/repair_order/add_sign_record', { order_id, address: '天河区', img: [] })
    call('wang', send, receipt)
    call('diaodu', 'repair/repair_order/repair_order_receipt', { order_id, receipt: 2, refund_content: '照片不清楚' })
    call('wang', send, receipt)
    call('diaodu', 'repair/repair_order/repair_order_receipt', { order_id, receipt: 0 })
    expect(refusal('admin', 'repair/repair_order/repair_order_receipt', { order_id, receipt: 0 })).toBeDefined()

    expect(at()).toBe('gdzf')
    const payment = { order_id, pay_type_val: 2, pay_type: '现金' }
    expect(refusal('wang', 'pay/pay/app_order_pay', { ...payment, price: 46 })).toContain('不得大于')
    call('wang', 'pay/pay/app_order_pay', { ...payment, price: 45 })
    call('admin', 'pay/pay/order_pay_shenhe', { order_id, pay_shenhe: 2 })
    expect(record(all, order_id)).toMatchObject({ status: 4, is_pay: 1, remaining_pay_amount: 0, is_return_visit: 2 })
    call('diaodu', 'repair/repair_order_visit/add_visit_record', { order_id, star: 5, is_complete: 1 })
    expect(record(all, order_id).is_return_visit).toBe(1)
  })

  test('a paused order refuses actions until resumed', () => {
    const all = company()
    const { call, refusal, demo } = all
    const { id: order_id, repair_man_id } = orderAt(demo, 'gzjc')
    const change = 'repair/repair_order/update_order_field_msg'
    expect(refusal('diaodu', change, { order_id, is_stop: 1, reason: ' ' })).toBe('请输入暂停原因')
    call('diaodu', change, { order_id, is_stop: 1, reason: '等客户开门' })
    expect(refusal('diaodu', 'repair/repair_order/cancel_order', { order_id })).toContain('暂停')
    call('diaodu', change, { order_id, is_stop: 0 })
    call('diaodu', 'repair/repair_order/cancel_order', { order_id, cancel_reason: '' })
    expect(record(all, order_id).status).toBe(5)
    const told = demo.world.messages.filter(({ to, type_id }) => to === repair_man_id && type_id === order_id)
    expect(told[0]?.content).toContain('取消订单')
  })

  test('archiving an order archives its reworks, which then refuse changes', () => {
    const all = company()
    const { call, refusal, demo } = all
    const { id: order_id } = demo.world.orders.find(order => order.status === 4 && !order.is_archive)!
    call('diaodu', 'repair/repair_order/add_rework_order', { order_id, rework_reason_id: 1 })
    const [again] = record(all, order_id).rework_order_list!
    expect(record(all, again!.id)).toMatchObject({ is_rework: 2, rework_order_id: order_id, status: 0 })
    call('diaodu', 'repair/repair_order/archive_order', { order_ids: [order_id], is_archive: 1 })
    expect(record(all, again!.id).is_archive).toBe(1)
    expect(refusal('diaodu', 'repair/repair_order/accept_order', { id: again!.id })).toContain('归档')
  })
})

test('a payment code is paid after a moment, and invalidates older codes', () => {
  const { call, refusal, demo } = company()
  const order = demo.world.orders.find(({ step, pay_shenhe }) => step === 'gdzf' && !pay_shenhe)!
  const make = () =>
    call<{ pay_order_sn: string }>('admin', 'pay/pay/app_order_pay', {
      order_id: order.id,
      price: order.total_price,
      pay_type_val: 1,
      pay_type: '',
    }).pay_order_sn
  const status = (pay_order_sn: string) => ({ order_id: order.id, pay_order_sn })
  const [old, code] = [make(), make()]
  expect(refusal('admin', 'pay/pay/get_order_pay_status', status(old))).toContain('失效')
  expect(call('admin', 'pay/pay/get_order_pay_status', status(code))).toEqual({ pay_status: 0 })

  vi.useFakeTimers({ now: Date.now() + 60_000 })
  expect(call('admin', 'pay/pay/get_order_pay_status', status(code))).toEqual({ pay_status: 1 })
  vi.useRealTimers()
  expect(order).toMatchObject({ status: 4, has_pay_price: order.total_price })
})

test('a new price is saved, and the costs add up parts, other items and the engineer’s pay', () => {
  const all = company()
  const { call, demo } = all
  const { id: order_id } = orderAt(demo, 'gdhz', 1)
  const spare_list = [{ spare_id: 9, num: 2, price: 25, cost_price: 10 }]
  const p_list = [{ goods_id: 1, num: 3, price: 50, cost_price: 5 }]
  const charge = (more: Params) => {
    call('admin', 'repair/repair_order/update_order', {
      order_id,
      useBy: 2,
      spare_list,
      p_list,
      staff_price: 40,
      ...more,
    })
    const { order_all_price, price, chengben_price, profit } = record(all, order_id)
    return { order_all_price, price, chengben_price, profit }
  }
  const { price } = record(all, order_id)
  const costs = { chengben_price: 75 }
  expect(charge({ order_all_price: 180, price })).toEqual({ order_all_price: 180, price: 180, profit: 105, ...costs })
  expect(charge({ order_all_price: 180, price: 160 })).toEqual({
    order_all_price: 180,
    price: 160,
    profit: 85,
    ...costs,
  })
  expect(charge({ order_all_price: '180', price: '160.00' })).toMatchObject({ order_all_price: 180, price: 160 })
})

test('an approval asks everybody in turn, and restarts after a refusal', () => {
  const all = company()
  const { call, refusal, demo } = all
  const order = orderAt(demo, 'gdhz', 3)
  const order_id = order.id
  Object.assign(order, { receipt_shenhe: -1, is_sign: 0, repair_man_id: 3, network_id: 0 })
  const receipt = {
    order_id,
    repair_content: '已修好',
    complete_pic: ['http://files.demo/photo/1.svg'],
    sign_img: 'http://files.demo/sign/1.svg',
    receipt_more: [{ field: 'jieguo', field_val: '已修复' }],
  }
  const handIn = () => {
    call('wang', 'repair/repair_order/add_receipt_order', receipt)
    return record(all, order_id).task_id!
  }
  const path = 'work_flow/work_flow_task/handle_order_work_flow'
  const agree = { status: 1, sign_img: 'x' }
  const may = (username: string) =>
    call<Order>(username, 'repair/repair_order_show/detail', { id: order_id }).has_appoval_permission

  const first = handIn()
  expect([may('diaodu'), may('admin')]).toEqual([1, 0])
  expect(refusal('admin', path, { task_id: first, ...agree })).toContain('没有轮到')
  call('diaodu', path, { task_id: first, ...agree })
  expect(refusal('diaodu', path, { task_id: first, ...agree })).toContain('不能重复')
  expect(refusal('admin', path, { task_id: first, status: 2, advice: '照片不清楚' })).toContain('请输入')
  call('admin', path, { task_id: first, status: 2, advice: '照片不清楚', sign_img: 'x' })
  expect(record(all, order_id)).toMatchObject({
    receipt_shenhe: 2,
    task_status: 2,
    node_data: { node_data: { id: 'gdhz' } },
  })

  const second = handIn()
  expect(refusal('admin', path, { task_id: first, ...agree })).toContain('林嘉仪已拒绝')
  call('diaodu', path, { task_id: second, ...agree })
  call('admin', path, { task_id: second, ...agree })
  expect(record(all, order_id).node_data?.node_data?.id).toBe('gdzf')
})

/** The values for a new order. */
const newOrder = {
  type: 1,
  custome_id: 1,
  contact: '李敏',
  mobile: '13922881044',
  address: '天河区',
  trouble_des: '不制冷',
  equip_ids: [100],
  more: [],
}

test('a new order has the values sent; an edit changes only its own fields and is logged', () => {
  const all = company()
  const { call, refusal } = all
  const sent = { ...newOrder, spare_list: [{ spare_id: 9, num: 2, price: 25 }] }
  expect(refusal('diaodu', 'repair/repair_order/add_post', { ...sent, trouble_des: '' })).toContain('必填')
  const { order_id } = call<{ order_id: number }>('diaodu', 'repair/repair_order/add_post', sent)
  const made = record(all, order_id)
  expect(made).toMatchObject({
    // Accepted, as the author may assign orders.
    status: 1,
    custome_name: '南方商业广场',
    detail: '',
    total_price: 50,
    equip_list: [{ equip_id: 100 }],
  })

  const changes = { trouble_des: '跳闸', trouble_pic: [{ url: '/files/1.png' }] }
  call('diaodu', 'repair/repair_order/edit_post', { data: { id: order_id, ...changes } })
  expect(record(all, order_id)).toEqual({ ...made, ...changes })
  const [edit] = call<{ timeline: FlowEvent[] }>('diaodu', 'repair/repair_order_show/repair_order_timeline', {
    order_id,
  }).timeline
  expect(edit).toMatchObject({
    status: { value: 36 },
    ext_content: { trouble_des: '不制冷' },
    post_content: { trouble_des: '跳闸' },
  })
})

test('an order keeps newly added fault types, tags and channels, and is found by each fault type', () => {
  const all = company()
  const { call } = all
  const name = '新增'
  call('admin', 'repair/repair_gzlx/add_post', { name, parent_id: 1 })
  call('admin', 'repair/repair_bqlx/add_post', { name })
  call('admin', 'repair/repair_channel/add_post', { name })
  const named = <Row extends { name: string }>(rows: Row[]) =>
    rows.find(row => row.name === name) as Row & { id: number }
  const { list } = call<{ list: { id: number; name: string }[] }>('admin', 'repair/repair_gzlx/index', { all_level: 1 })
  const tag = named(call<{ name: string }[]>('admin', 'repair/repair_bqlx/repair_bqlx_list'))
  const channel = named(call<{ name: string }[]>('admin', 'repair/install_order/repair_channel_list'))
  const gzlx_id = [list[1]!.id, named(list).id]

  const { order_id } = call<{ order_id: number }>('diaodu', 'repair/repair_order/add_post', {
    ...newOrder,
    gzlx_id,
    tags_list: [tag.id],
    channel: channel.id,
  })
  expect(record(all, order_id)).toMatchObject({ gzlx_id, tags_list: [{ name }], buy_channel_name: name })
  for (const id of gzlx_id) {
    const found = call<{ list: Order[] }>('diaodu', 'repair_app/order/order_list', { gzlx_id: [id] }).list
    expect(found.map(order => order.id)).toContain(order_id)
  }
})

test('the person who started an approval chooses who decides and who gets a copy, not a dispatcher', () => {
  const all = company()
  const { call, refusal, demo } = all
  const order = orderAt(demo, 'gdzf', 3)
  const order_id = order.id
  Object.assign(order, { pay_shenhe: 0, is_pay: 2, has_pay_price: 0, repair_man_id: 3, network_id: 0 })
  call('wang', 'pay/pay/app_order_pay', { order_id, price: order.total_price, pay_type_val: 2, pay_type: '现金' })
  const { task_id, add_appoval_btn } = record(all, order_id)
  expect(add_appoval_btn).toBe(1)

  const [choose, decide] = ['add_new_work_flow_user', 'handle_order_work_flow'].map(
    name => `work_flow/work_flow_task/${name}`,
  )
  expect(refusal('diaodu', choose!, { task_id, approval_users: [2] })).toContain('发起人')
  call('wang', choose!, { task_id, approval_users: [4, 2] })
  expect(refusal('wang', choose!, { task_id, approval_users: [1] })).toContain('已由同事选择')
  expect(refusal('diaodu', decide!, { task_id, status: 1 })).toContain('没有轮到')
  call('liu', decide!, { task_id, status: 1 })
  call('diaodu', decide!, { task_id, status: 1, advice: '金额无误' })
  expect(record(all, order_id)).toMatchObject({ status: 3, task_status: 3 })

  call('wang', choose!, { task_id, copy_users: [1, 4] })
  expect(record(all, order_id)).toMatchObject({ status: 4, pay_shenhe: 2 })
  const copies = { is_copy: 1, pageSize: 1000 }
  for (const username of ['admin', 'liu']) {
    const { list } = call<{ list: Order[] }>(username, 'repair/repair_order_show/index', copies)
    expect(list.map(({ id }) => id)).toContain(order_id)
    call(username, 'repair/repair_order_show/detail', { id: order_id })
  }
})

test('if two people decide in any order, the visit names the one who decided last', () => {
  vi.useFakeTimers({ now: new Date(`${today}T10:00:00`) })
  const all = company()
  const { call, demo } = all
  const order = orderAt(demo, 'gdhf', 3)
  const order_id = order.id
  Object.assign(order, { is_return_visit: 2, huifang_shenhe: 0 })
  call('diaodu', 'repair/repair_order_visit/add_visit_record', { order_id, star: 5, is_complete: 1 })
  const { task_id } = record(all, order_id)
  for (const username of ['diaodu', 'admin']) {
    vi.advanceTimersByTime(60_000)
    call(username, 'work_flow/work_flow_task/handle_order_work_flow', { task_id, status: 1, advice: username })
  }
  const [visit] = call<Visit[]>('admin', 'repair/repair_order_visit/visit_record', { order_id })
  expect(visit.shenhe_advice).toBe('admin')
  vi.useRealTimers()
})

test('a receipt takes spares from the engineer’s stock, returns unused ones and records damaged parts', () => {
  const all = company()
  const { demo, call, refusal } = all
  const { world } = demo
  const wang = world.accounts.find(({ username }) => username === 'wang')!.user
  const order = world.orders.find(one => one.step === 'gdhz' && one.type === 1 && one.repair_man_id === wang.id)!
  Object.assign(order, { is_sign: 1, is_stop: 0, cancel_order_status: 0, receipt_shenhe: 0 })
  const left = () => stock(world).ledger.held(`user:${wang.id}`, 37).good
  const before = left()
  const others = record(all, order.id).spare_detail!.map(({ spare_id, num, serial_nums }) => ({
    spare_id,
    num,
    spare_serial_arr: serial_nums,
  }))
  const using = (num: number) => ({
    order_id: order.id,
    repair_content: '已修好',
    complete_pic: ['http://files.demo/photo/1.svg'],
    useBy: 1,
    sign_img: 'http://files.demo/sign/1.svg',
    receipt_more: [{ field: 'jieguo', field_val: '已修复' }],
    spare_list: [...others, { spare_id: 37, num }, { spare_id: 1, num: 2, recycle_num: 1 }],
  })
  const path = 'repair/repair_order/add_receipt_order'

  expect(refusal('wang', path, using(before + 1))).toContain(`库存只有${before}`)
  call('wang', path, { ...using(2), is_edit: 1 })
  expect(left()).toBe(before)
  call('wang', path, using(2))
  expect(left()).toBe(before - 2)
  call('admin', path, { ...using(1), repair_content: '已更换' })
  expect(left()).toBe(before - 1)
  expect(record(all, order.id).repair_content).toBe('已更换')
  const old = recoveries(world).filter(log => log.order === order)
  expect(old).toMatchObject([{ spare_id: 1, used: 2, recycled: 1 }])
})

test('a refused visit can be repeated, and a draft keeps the work timer running', () => {
  const all = company()
  const { call, demo } = all
  const { id: visited } = demo.world.orders.find(order => order.huifang_shenhe === 3 && order.type === 2)!
  expect(record(all, visited)).toMatchObject({ status: 4, is_return_visit: 2 })
  call('diaodu', 'repair/repair_order_visit/add_visit_record', { order_id: visited, star: 5, is_complete: 1 })
  expect(record(all, visited).huifang_shenhe).toBe(1)

  const { id: order_id } = orderAt(demo, 'gzjc', 1)
  const running = () => record(all, order_id).is_repair_record_running
  call('admin', 'repair/repair_order_record/start_repair_record', { order_id })
  call('admin', 'repair/repair_order_record/add_repair_record', { order_id, content: '拆开外壳', is_edit: 1 })
  // A colleague's record doesn't stop the timer.
  call('diaodu', 'repair/repair_order_record/add_repair_record', { order_id, content: '已换电容' })
  expect(running()).toBe(1)
  call('admin', 'repair/repair_order_record/add_repair_record', { order_id, content: '已修好' })
  expect(running()).toBe(0)
  const { list } = call<{ list: object[] }>('admin', 'repair/repair_order_record/repair_record', { order_id })
  expect(list.slice(0, 2)).toMatchObject([{ content: '已换电容' }, { content: '已修好' }])
})
