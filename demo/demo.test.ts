/*
 * Checks the demo server by calling its `answer` directly, without a network. `signIn` logs an
 * account in and returns helpers that send requests with its token; `list`, `counts` and `home`
 * then read the same orders in three ways, so that the tests can compare them. Sessions made from
 * one demo share its world, which is how an action by one account becomes visible to another. The
 * tests on time set a fake clock before they create the demo, then read timestamps from its world
 * instead of from replies. A test makes its own demo, so orders and logins changed in one don't
 * reach the next.
 */
import { expect, test, vi } from 'vitest'
import type { HomeData, Messages } from '../src/api/endpoints/home'
import type { OrderItem, OrderTab } from '../src/api/endpoints/order'
import { approvals } from './approvals/workFlow.ts'
import { codes, tag } from './codes.ts'
import { customers } from './customers/customers.ts'
import { detailsOf } from './orders/orderDetails.ts'
import { stock } from './stock/stock.ts'
import { trackOf } from './team/tracks.ts'
import { type Params } from './answer.ts'
import { createDemo, type Demo } from './server.ts'

/**
 * Passed to `createDemo` and also used to build the fake start times, so the day of the data and
 * the day of the clock agree.
 */
const today = '2026-12-22'

/** Signs in. `call` returns the data of a good reply, `refusal` the message of a refusal. */
function signIn(demo: Demo, username: string) {
  // `token` is read when a request is sent, not when this function is made, so requests after the
  // login carry the token assigned below. The first call has to stay below the `let`, or reading
  // `token` would throw.
  const answer = (path: string, params: Params = {}) => demo.answer({ path: `api/${path}`, params, token })
  let token = ''
  const login = answer('repair_app/login/login', { username, password: 'demo1234' })
  token = (login.data as { token: string }).token
  return {
    call<Data>(path: string, params?: Params) {
      const reply = answer(path, params)
      // The second argument is printed on failure, so a refused request shows its path and the
      // server's message.
      expect(reply.code, `${path}: ${reply.msg}`).toBe(1)
      return reply.data as Data
    },
    refusal: (path: string, params?: Params) => {
      const { code, msg } = answer(path, params)
      // `undefined` stands for an accepted request; a test expects it where an action has to
      // succeed.
      return code === 1 ? undefined : msg
    },
    code: (path: string) => answer(path).code,
    token: () => token,
  }
}

type Caller = ReturnType<typeof signIn>

/**
 * 1000 rows put the whole list on one page. `query` is spread last, so the paging test can still
 * ask for `pageSize: 10`.
 */
const list = ({ call }: Caller, query: Params) =>
  call<{ list: OrderItem[] }>('repair_app/order/order_list', { pageSize: 1000, ...query }).list
/**
 * The values keep the order of the tabs, because the first test uses their index as the `status`
 * of a list.
 */
const counts = ({ call }: Caller, query?: Params) =>
  call<{ order_count: OrderTab[] }>('repair_app/order/get_order_count', query).order_count.map(({ val }) => val)
const home = ({ call }: Caller) => call<HomeData>('repair_app/index/get_new_index').order_count

test.each(['admin', 'diaodu', 'wang', 'liu', 'jingxiao', 'zhou'])('for %s, order counts match the lists', username => {
  const member = signIn(createDemo({ today }), username)
  // The index of a count is the `status` of its list: the count at index 2 has to equal the length
  // of the list with `status: 2`. `counts(member)` without the query only supplies the number of
  // tabs; its values are ignored.
  for (const query of [{}, { keyword: '空调' }, { is_pay: 1 }, { tags: '曾转单' }, { create_time: [today, today] }])
    expect(counts(member, query)).toEqual(counts(member).map((_, status) => list(member, { ...query, status }).length))

  const { total_count, total_dzp_count, total_chaoshi_count, total_my_count } = home(member)
  // The filters stand in the order of the four counters that the next line expects, so the two
  // arrays change together.
  const lengths = [{}, { status: 2 }, { is_overrun: 1 }, { my_order: 1 }].map(query => list(member, query).length)
  expect(lengths).toEqual([total_count, total_dzp_count, total_chaoshi_count, total_my_count])
  // Without this, an account that sees no orders would pass, with 0 equal to 0 throughout.
  expect(total_count).toBeGreaterThan(0)
})

test('pages follow each other without gaps, in the requested order', () => {
  const admin = signIn(createDemo({ today }), 'admin')
  const sorting = { order_type: 'complete_time asc', status: 6 }
  const whole = list(admin, sorting)
  // Page 1 gives rows 0 to 9 and page 3 rows 20 to 29, so the joined pages equal the first 30 rows
  // of the whole list. A repeated or skipped row at a page border breaks the equality.
  const pages = [1, 2, 3].flatMap(page => list(admin, { ...sorting, page, pageSize: 10 }))
  expect(pages).toEqual(whole.slice(0, 30))
  const times = whole.map(({ complete_time }) => complete_time)
  // Without a comparator, `toSorted` compares strings, which is also the order in time for dates
  // written from year to second.
  expect(times).toEqual(times.toSorted())
})

test('a dispatched order leaves the pool and reaches its engineer', () => {
  const demo = createDemo({ today })
  const [dispatcher, wang] = [signIn(demo, 'diaodu'), signIn(demo, 'wang')]
  const [order] = list(dispatcher, { status: 1 })
  const messages = () => wang.call<Messages>('repair/index/notice_list', { notice_type: '1', pageSize: '1' })
  // Read before the order is sent, because the checks below compare differences. `messages` is a
  // function so that it can be asked again afterwards.
  const before = { all: home(dispatcher), own: home(wang), unread: messages().order_count }

  // Engineer 3 is named both as the engineer and as a helper. The result below lists only 刘志强 as
  // helper, so the main engineer has to be dropped from the helpers.
  const sent = { id: [order.id], repair_man_id: 3, xietong_man_ids: [3, 4], priority: '3' }
  // The refused attempt must leave the order untouched: the same order is sent right after it, and
  // the counters may move by one only.
  expect(dispatcher.refusal('repair/repair_order/zhuanpai', { ...sent, repair_man_id: '' })).toBe('请选择维修人员')
  dispatcher.call('repair/repair_order/zhuanpai', sent)

  const { total_pond_count, total_dzp_count, total_djd_count } = before.all
  // An order in the pool counts in both `total_pond_count` and `total_dzp_count`, so one dispatch
  // lowers two counters and raises one.
  expect(home(dispatcher)).toMatchObject({
    total_pond_count: total_pond_count - 1,
    total_dzp_count: total_dzp_count - 1,
    total_djd_count: total_djd_count + 1,
  })
  expect(home(wang).total_djd_count).toBe(before.own.total_djd_count + 1)
  // The tab number is one above the order's own status here: the list with `status: 3` holds
  // orders whose `status` is 2.
  expect(list(wang, { status: 3 }).find(({ id }) => id === order.id)).toMatchObject({
    status: 2,
    repair_man_name: '王海波',
    xietong_man_list: '刘志强',
    priority: '高',
  })
  // `order_count` is the number of unread messages, while the list is cut to one row by
  // `pageSize`. The new message therefore has to come first.
  expect(messages()).toMatchObject({ order_count: before.unread + 1, list: [{ type_id: order.id, is_read: 0 }] })
})

test('actions are refused without rights or at the wrong step', () => {
  const demo = createDemo({ today })
  const [dispatcher, dealer, wang] = ['diaodu', 'jingxiao', 'wang'].map(name => signIn(demo, name))
  const send = (member: Caller, order: OrderItem) =>
    member.refusal('repair/repair_order/zhuanpai', { id: [order.id], repair_man_id: 3 })
  const [finished] = list(dispatcher, { status: 6 })
  const [waiting] = list(wang, { status: 1 })
  // An order that the dispatcher sees but the dealer has no rights to. The `!` makes the test
  // depend on 康宁医院 having an order in this tab.
  const foreign = list(dispatcher, { status: 2 }).find(({ custome_name }) => custome_name === '康宁医院')!
  expect(send(dispatcher, finished)).toContain('不能指派')
  expect(send(wang, waiting)).toContain('没有指派订单的权限')
  // The dealer is told that engineer 3 doesn't exist, not that a right is missing. The next
  // request names no engineer, so it tests the rights to the order itself.
  expect(send(dealer, foreign)).toBe('维修人员不存在')
  expect(dealer.refusal('repair/repair_order/set_cancel_top_order', { order_id: foreign.id, is_top: 1 })).toContain(
    '无权',
  )
})

test('logging out invalidates the token', () => {
  const member = signIn(createDemo({ today }), 'liu')
  member.call('repair_app/login/logout')
  // The helper still holds the old token after the logout, so this request sends the ended one and
  // gets 10001.
  expect(member.code('repair_app/user/index')).toBe(10001)
})

test('a password reset needs a verified code, valid once', () => {
  const demo = createDemo({ today })
  // The reset itself is for visitors, but this session is needed at the end: its token must stop
  // working once the password has changed.
  const visitor = signIn(demo, 'wang')
  const mobile = '13800138003'
  const reset = (code?: string) =>
    visitor.refusal('repair_app/public/pass_reset', { mobile, password: 'new-secret', code })
  expect(reset('123456')).toContain('验证码')
  visitor.call('repair_app/public/send', { mobile })
  // The code has been sent but not yet verified, so even the right one is refused.
  expect(reset('123456')).toContain('验证码')
  expect(visitor.refusal('repair_app/public/is_right_code', { mobile, code: '000000' })).toBe('验证码错误')
  visitor.call('repair_app/public/is_right_code', { mobile, code: '123456' })
  // Verifying isn't enough either: the reset has to repeat the code. The first complete reset
  // succeeds, and the second finds the code used up.
  expect(reset()).toContain('验证码')
  expect(reset('123456')).toBeUndefined()
  expect(reset('123456')).toContain('验证码')
  expect(visitor.code('repair_app/user/index')).toBe(10001)
})

test('scanning any label returns the type of its record', () => {
  const { call, refusal } = signIn(createDemo({ today }), 'wang')
  const type = (params: Params) => call<{ type: string }>('repair_app/index/get_qrcode_data', params).type
  // `Object.values` follows the order in which `codes` declares its entries, so the types expected
  // below have to stand in that order.
  const found = Object.values(codes).map(qrcode_param => type({ type: 'scan', qrcode_param }))
  expect(found).toEqual(['custome', 'depart', 'equipment', 'spare', 'equip_part', 'xj_location'])
  expect(type({ type: 'nfc', nfc_id: tag })).toBe('xj_location')
  expect(refusal('repair_app/index/get_qrcode_data', { type: 'scan', qrcode_param: '6901234567892' })).toBeDefined()
})

test.each(['00:20', '07:10', '13:00', '23:50'])('a demo started at %s has no events in the future', time => {
  // The clock is set before `createDemo`, because the world derives its events from the time at
  // which it starts.
  vi.useFakeTimers({ now: new Date(`${today}T${time}:00`) })
  const { world } = createDemo({ today })
  const papers = world.orders.map(order => {
    const { events, receipts, records, payments, comments } = detailsOf(world, order)
    return [order.create_time, order.complete_time, events, receipts, records, payments, comments]
  })
  const tracks = world.accounts.map(account => trackOf(account, world.now(), today).node_list)
  const all = [
    papers,
    world.messages,
    stock(world).documents,
    approvals(world),
    customers(world).map(one => one.login_time),
  ]
  // Serialising everything finds timestamps at any depth, including in properties added later.
  // They have a fixed width, so comparing them as strings compares them in time.
  const times = JSON.stringify(all).match(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d/g)!
  expect(times.filter(one => one > world.now())).toEqual([])
  // Tracks hold times without a date, so they are compared with the start time itself. Soon after
  // midnight there may be none; `match` then gives null, which counts as no errors.
  expect(
    JSON.stringify(tracks)
      .match(/\d\d:\d\d(?=")/g)
      ?.filter(one => one > time) ?? [],
  ).toEqual([])
  vi.useRealTimers()
})

test.each(['01:20', '08:10', '13:00', '21:40'])(
  'a demo started at %s has work only by day, from appointment to completion',
  time => {
    vi.useFakeTimers({ now: new Date(`${today}T${time}:00`) })
    const { world } = createDemo({ today })
    // String comparison decides the borders: 08:00:00 is longer than 08:00 and so not below it,
    // but 19:00:00 is above 19:00. With seconds, day runs from 08:00:00 to 18:59:59.
    const isAtNight = (at: string) => at.slice(11) < '08:00' || at.slice(11) > '19:00'
    // Steps done at the customer's. They have to lie between appointment and completion; the other
    // steps only have to be by day.
    const onSite = ['签到', '填写检测结果', '提交报价', '完成试运行', '提交回执', '登记支付']
    const errors = world.orders.flatMap(order => {
      const { events, receipts, records, payments } = detailsOf(world, order)
      // Without an appointment the start is '9', which sorts after any year beginning with 2, so
      // work on site is then reported as an error. An order that isn't completed is bounded by the
      // start of the demo.
      const [start, end] = [order.yjsm_time || '9', order.complete_time || world.startedAt]
      const desk = events.filter(({ status }) => !onSite.includes(status.msg!)).map(({ update_time }) => update_time)
      const there = [
        ...events.filter(({ status }) => onSite.includes(status.msg!)).map(({ update_time }) => update_time),
        ...receipts.map(({ receipt_time }) => receipt_time),
        ...records.flatMap(({ create_time, update_time }) => [create_time, update_time]),
        ...payments.map(({ pay_time }) => pay_time!),
      ]
      const atNight = [...desk, ...there].filter(isAtNight)
      return [...atNight, ...there.filter(at => at < start || at > end)].map(at => `${order.id}: ${at}`)
    })
    expect(errors).toEqual([])

    const messages = world.messages.filter(({ type, type_id, create_time }) => {
      // Only messages of type 1 refer to an order. For others `order` is false, and just the hour
      // is checked.
      const order = type === 1 && world.orders.find(({ id }) => id === type_id)
      return isAtNight(create_time) || (order && create_time < order.create_time)
    })
    expect(messages).toEqual([])
    vi.useRealTimers()
  },
)

test('the same settings give the same company', () => {
  // Stops the clock, so that both demos start at the same moment.
  vi.useFakeTimers({ now: Date.now() })
  const made = () => {
    const { orders, messages, accounts } = createDemo({ today, orders: 300 }).world
    // Only data is compared. The world also has functions such as `now`, which `toEqual` would
    // compare by reference.
    return { orders, messages, accounts }
  }
  expect(made()).toEqual(made())
  vi.useRealTimers()
})

test('order ids do not depend on the start time of the demo', () => {
  const orders = ['00:10', '08:30', '14:00', '23:50'].map(time => {
    vi.useFakeTimers({ now: new Date(`${today}T${time}:00`) })
    return createDemo({ today }).world.orders.map(({ id, custome_name, status }) => [id, custome_name, status])
  })
  vi.useRealTimers()
  for (const later of orders.slice(1)) expect(later).toEqual(orders[0])
})

test('a newly registered company sees no data of others, creates its first order and logs out', () => {
  const demo = createDemo({ today })
  const visitor = signIn(demo, 'wang')
  const [mobile, password] = ['13900139000', 'demo1234']
  visitor.call('repair_app/public/send', { mobile })
  visitor.call('repair_app/public/is_right_code', { mobile, code: '123456' })
  const company = { mobile, name: '新公司', contact: '新人', password, code: '123456' }
  visitor.call('repair_app/register/register', company)
  const founder = signIn(demo, mobile)
  // Settings and dictionaries, which a new company may find filled. A new endpoint for such data
  // has to match this pattern, or the test reports it.
  const shared =
    /field|categ|gdlx|gzlx|bqlx|channel|tags|tpl|template|role|reason|question|merchant_user|xunjian_list|store/i
  const filled = demo.endpoints
    .filter(path => /(index|list)$/i.test(path) && !shared.test(path))
    .filter(path => {
      const { data } = demo.answer({ path, params: { page: 1, pageSize: 99 }, token: founder.token() })
      // A reply holds its rows in `list` or is itself the array; the default covers the second
      // case. A null reply becomes an empty object and counts as no rows.
      const { list = data } = (data ?? {}) as { list?: unknown }
      return Array.isArray(list) && list.length
    })
  expect(filled).toEqual([])

  founder.call('repair/repair_customer/add_post', { name: '首个客户', contact: '甲', mobile: '13900000000' })
  // The order is read back with the name 首个客户, so customer 1 has to be looked up among the
  // founder's own customers.
  const call = { type: 1, custome_id: 1, contact: '甲', mobile: '13900000000', address: '天河区', trouble_des: '漏水' }
  const { order_id } = founder.call<{ order_id: number }>('repair/repair_order/add_post', call)
  expect(list(founder, {})).toMatchObject([{ id: order_id, custome_name: '首个客户' }])
  founder.call('repair_app/login/logout')
  expect(founder.code('repair_app/user/index')).toBe(10001)
})
