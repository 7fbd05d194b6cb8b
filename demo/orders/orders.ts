import type { OrderItem } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { channels, firstCustomers, dealers, orderTags, trades } from '../company.ts'
import { machines } from '../machines/machines.ts'
import { jobsAt } from './jobs.ts'
import { wasWorkedOn } from './orderHistory.ts'
import { closedStates, openStates, type State } from './orderStates.ts'
import { type StepId, stepsOf, tradeOf } from './orderTypes.ts'
import { formerEngineer, isEngineer } from '../people.ts'
import { addMinutes, addWorkingMinutes, workingMinutesBetween } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** An order as stored, with all values for lists and searches. */
export interface Order extends OrderItem {
  status: number
  custome_id: number
  depart_id: number
  create_time: string
  tags: string[]
  /** The dealer that handles it; 0: the head office. */
  network_id: number
  /** The order type, and the current step; '' if cancelled or returned. */
  type: number
  step: StepId | ''
  gzlx_id: number[]
  equip_id: number
  equip_name: string
  equip_code: string
  coworkers: { id: number; name: string }[]
  is_remote_solve: number
  author_id: number
  author: string
  paidan_user_id?: number
  /** When it was assigned to its engineer. */
  paidan_time?: string
  order_remark?: string
  useBy?: number
  other_price?: number | string
  jiesuan_remark?: string
  product_name?: string
  is_archive?: number
  /** The order that this one reworks. */
  rework_of?: number
  is_fuwu_order?: number
  is_staff_settle?: number
  lastest_dengji_time?: string
  fuwu_time?: string
  total_price: number
  /** The agreed price; by default the total. */
  price?: number
  /** The total after a change of prices. */
  order_all_price?: number
  has_pay_price: number
  /** The amount to be paid in advance. */
  pre_pay_price?: number
  /** Whether the customer promised to pay the rest later. */
  is_owed?: boolean
  star?: number
  channel: string
  remark: string
  repair_content?: string
  visit_content?: string
  suggest?: string
  comment_content?: string
  /** Answers to the company's own fields. */
  more: { field: string; field_name: string; field_type: string; field_val: string; is_array: boolean }[]
}

/** Has nearly all fields, so that orders have the same shape, and thousands are fast to create and to search. */
export const emptyOrder: Order = {
  type: 0,
  gdlx_name: '',
  trouble_des: '',
  gzlx_name: '',
  network_id: 0,
  gzlx_id: [],
  equip_id: 0,
  equip_name: '',
  equip_code: '',
  custome_id: 0,
  custome_name: '',
  contact: '',
  mobile: '',
  address: '',
  detail: '',
  lat: '',
  lng: '',
  depart_id: 0,
  depart_name: '',
  id: 0,
  order_sn: '',
  status: 0,
  step: '',
  create_time: '',
  author_id: 0,
  author: '',
  total_price: 0,
  has_pay_price: 0,
  fuwu_time: '',
  channel: '',
  is_free: 0,
  more: [],
  tags: [],
  tags_list: [],
  coworkers: [],
  xj_data: undefined,
  is_accept: 0,
  add_shenhe: 0,
  zanting_shenhe: 0,
  receipt_shenhe: 0,
  cancel_order_status: 0,
  pay_shenhe: 0,
  huifang_shenhe: 0,
  quote_order_status: 0,
  is_comments: 0,
  is_return_visit: 0,
  is_sign: 0,
  is_offer: 0,
  is_check: 0,
  is_appointment: 0,
  is_recipt: 0,
  is_pay: 0,
  is_top: 0,
  is_overrun: 0,
  is_pond: 0,
  is_jiaji: 0,
  is_stop: 0,
  is_xunjian_order: 0,
  is_fuwu_order: 0,
  is_archive: 0,
  is_remote_solve: 0,
  is_staff_settle: 0,
  is_jiesuan: 0,
  jiesuan_status: 0,
  jiesuan_user_name: '',
  star: 0,
  percentage: 0,
  equipment_xjcount: 0,
  equipment_count: 0,
  priority: '',
  chong_abnormal_tags: '',
  description: '',
  repair_man_id: 0,
  repair_man_name: '',
  paidan_user_id: 0,
  paidan_time: '',
  yjsm_time: '',
  complete_time: '',
  lastest_dengji_time: '',
  staff_price: '',
  order_remark: '',
  other_price: '',
  useBy: 1,
  remark: '',
  repair_content: '',
  visit_content: '',
  suggest: '',
  comment_content: '',
  product_name: '',
}

/** Returns the current step of an order in this state. */
function stepIn(state: State): Order['step'] {
  if (state.step || state.status > orderStates.completed) return state.step ?? ''
  if (state.status === orderStates.completed) return 'gdhf'
  if (state.status === orderStates.unaccepted || state.is_accept === 2) return 'slgd'
  if (state.status === orderStates.unassigned) return state.add_shenhe ? 'xzgd' : 'kspd'
  if (state.status === orderStates.assigned) return 'ljjd'
  if (state.is_appointment === 2) return 'yykh'
  if (state.is_check === 2) return 'gzjc'
  if (state.is_offer === 2 || state.quote_order_status === 2) return 'fwbj'
  return state.is_pay === 2 || state.pay_shenhe ? 'gdzf' : 'gdhz'
}

/** Creates the orders. The recent ones are open. The others are spread over up to 380 days, at least one a day. */
export function makeOrders(world: World): Order[] {
  const { settings, random, pick, at, past, startedAt, accounts } = world
  const { orders: count } = settings
  const recent = Math.min(count, Math.max(64, count / 20))
  const pastDays = Math.min(380, count - recent)
  const engineers = accounts.filter(isEngineer).map(({ user }) => user)
  const teams = [0, ...dealers.map(({ id }) => id)].map(network => {
    const own = engineers.filter(({ network_id }) => network_id === network)
    // A dealer without engineers sends those of the head office.
    return own.length ? own : engineers.filter(({ network_id }) => !network_id)
  })
  const [admin, dispatcher] = accounts.map(({ user }) => user)
  /** The person who assigns a dealer's orders: from its office or, if it has none, the head office. */
  const deskOf = (network: number) =>
    accounts.findLast(one => !isEngineer(one) && one.user.network_id === network)?.user ?? dispatcher
  const machineOf = new Map(machines(world).map(machine => [machine.id, machine]))

  const busyHours = new Set<string>()
  /** Finds and books an engineer's free hour, from `time` onwards or backwards, so that appointments don't overlap. */
  function bookHour(engineer: number, time: string, step: 60 | -60) {
    const hour = () => `${engineer} ${time.slice(0, 13)}`
    while (busyHours.has(hour())) time = addWorkingMinutes(time, step)
    busyHours.add(hour())
    return time
  }

  function order(index: number): Order {
    const isOpen = index < recent
    const state = isOpen ? openStates[index % openStates.length] : closedStates[index % closedStates.length]
    const day = -Math.floor(isOpen ? (index / recent) * 9 : 9 + ((index - recent) / (count - recent)) * pastDays)
    const create_time = past(day, day ? 8 + random() * 10 : random() * 24)
    const step = stepIn(state)
    const wasThere = (job: { equip_id: number }) => machineOf.get(job.equip_id)!.create_time! < create_time
    const job = pick(jobsAt(step, state.type).filter(wasThere))
    const author = random() < 0.3 ? admin : dispatcher
    const total_price = 80 + Math.floor(random() * 40) * 20
    const made: Order = {
      ...emptyOrder,
      ...job,
      create_time,
      author_id: author.id,
      author: author.name,
      total_price,
      fuwu_time: `${addMinutes(create_time, 1440).slice(0, 10)} ${random() < 0.5 ? '09' : '14'}:00:00`,
      channel: pick(channels).name,
      // Every order has a price, so it isn't free of charge: 2 with a warranty, 4 without.
      is_free: create_time < machineOf.get(job.equip_id)!.sanbao_time! ? 2 : 4,
      more: [{ field: 'louceng', field_name: '楼层', field_type: 'text', field_val: pick(floors), is_array: false }],
      ...state,
      // The head office may still assign the order to a dealer, if its type has that step.
      step: step === 'kspd' && !job.network_id && stepsOf(job).includes('fpwd') ? 'fpwd' : step,
    }
    if (step === 'gdhz' && !made.receipt_shenhe) made.receipt_shenhe = -1
    if (random() < 0.3) made.tags_list = [pick(orderTags)]
    if (made.is_xunjian_order) {
      made.xj_data = { plan_name: `${job.custome_name}季度验收`, xunjian_time: at(day + 1, 9) }
      Object.assign(
        made,
        inspectionProgress(1, firstCustomers.find(({ id }) => id === job.custome_id)!.machines.length),
      )
    }
    if (made.status < orderStates.assigned || made.status === orderStates.returned || inPool(made)) return made

    const team = teams[job.network_id]
    // The first ones in a team get the most orders.
    const engineer = team[Math.floor(random() ** 2 * team.length)]
    const coworker = pick(team)
    Object.assign(made, { repair_man_id: engineer.id, repair_man_name: engineer.name })
    Object.assign(made, { paidan_user_id: deskOf(job.network_id).id, paidan_time: create_time })
    if (coworker !== engineer && random() < 0.25) made.coworkers = [{ id: coworker.id, name: coworker.name }]
    // Most appointments are within the next days.
    if (isOpen && !made.is_appointment) {
      const [days, hours] = [pick([0, 0, 0, 1, 1, 2, 4, 7]), 9 + Math.floor(random() * 17) / 2]
      // Only marked orders may be late, so appointments that have passed today are moved to later.
      const due = at(days, hours)
      const next = due > startedAt ? due : toTenMinutes(addWorkingMinutes(startedAt, hours * 10))
      // If work has begun, the appointment was within the last working day, some time after the call.
      const ago = Math.min((hours - 8) * 60, workingMinutesBetween(create_time, startedAt) / 2)
      const last = toTenMinutes(addWorkingMinutes(startedAt, -ago))
      made.yjsm_time = wasWorkedOn(made) ? bookHour(engineer.id, last, -60) : bookHour(engineer.id, next, 60)
      if (made.yjsm_time < create_time) made.yjsm_time = last
      // Late engineers were expected later that day or, if it's today, half an hour ago.
      if (made.is_overrun) made.yjsm_time = toTenMinutes(past(day, day ? 18.5 : 28))
      made.fuwu_time = made.yjsm_time
      if (made.xj_data) made.xj_data.xunjian_time = made.yjsm_time
    }
    if (made.pay_shenhe === 1) made.has_pay_price = total_price
    if (made.status !== orderStates.completed) return made

    made.yjsm_time = made.lastest_dengji_time = at(day + 1, 9.5)
    made.complete_time = at(day + 1, 10 + random() * 9)
    made.repair_content = '更换损坏配件，试运行半小时正常'
    made.staff_price = (total_price * 0.3).toFixed(2)
    // Engineers are paid monthly. Orders with coworkers are only partly settled yet.
    if (made.complete_time.slice(0, 7) < settings.today.slice(0, 7))
      made.is_staff_settle = made.coworkers.length ? 2 : 1
    made.has_pay_price = [0, total_price, 0, total_price / 2][Number(made.is_pay)]
    return made
  }

  const orders = Array.from({ length: count }, (_, index) => order(index))
  orders.sort((one, other) => Number(one.create_time < other.create_time) - Number(one.create_time > other.create_time))
  const withCoworker = orders.find(({ status, coworkers }) => status === orderStates.assigned && coworkers.length)
  withCoworker?.coworkers.push(formerEngineer)
  // One free order, whose payment still has to be closed.
  const free = orders.findLast(({ step, type, pay_shenhe }) => step === 'gdzf' && type === 3 && !pay_shenhe)
  if (free) free.price = 0
  orders.forEach((made, index) => {
    made.id = count - index
    made.order_sn = orderNumber(made.create_time, made.id)
    if (made.id % 5 === 0) made.product_name = trades[tradeOf(made)!].repair.product
    if (hasOldValues(world, made)) Object.assign(made, oldValues(made))
  })
  const first = orders.findLast(
    ({ status, equip_id, is_archive }) => status === orderStates.completed && equip_id % 4 === 0 && !is_archive,
  )
  if (first) Object.assign(first, stationOrder)
  return orders
}

/** Whether an order has values that were renamed or deleted later. */
export const hasOldValues = ({ at }: World, { id, create_time }: Order) => id % 10 === 9 && create_time < at(-6)

const answer = (field: string, field_name: string, field_type: string, field_val: string) => ({
  field,
  field_name,
  field_type,
  field_val,
  is_array: false,
})

/** A fault type that was deleted later. */
export const deletedFault = { id: 190, name: '年久老化' }

/** Adds values that no longer exist: a deleted fault type, and a renamed option with its dependent answer. */
const oldValues = ({ gzlx_id, gzlx_name, more, create_time }: Order): Partial<Order> => ({
  gzlx_id: [...gzlx_id, deletedFault.id],
  gzlx_name: `${gzlx_name}，${deletedFault.name}`,
  more: [
    ...more,
    answer('tingji', '设备是否停机', 'radio', '已停机'),
    answer('tingji_time', '停机时间', 'date', create_time),
  ],
})

/** A prepaid order for an engineer who stayed some days. */
const stationOrder: Partial<Order> = {
  type: 4,
  gdlx_name: '驻场服务',
  trouble_des: '开业期间驻场值守',
  gzlx_id: [],
  gzlx_name: '',
  more: [answer('renshu', '驻场人数', 'number', '1')],
  total_price: 900,
  pre_pay_price: 900,
  has_pay_price: 900,
}

/** Rounds an appointment down to ten minutes. */
const toTenMinutes = (time: string) => `${time.slice(0, 15)}0:00`

/** The progress of an acceptance order. */
export const inspectionProgress = (done: number, all: number) => ({
  equipment_xjcount: done,
  equipment_count: all,
  percentage: Math.round((done / all) * 100),
})

const floors = ['B1', '1楼', '2楼', '3楼', '天面']

export const orderNumber = (time: string, id: number) =>
  `WX${time.slice(0, 10).replaceAll('-', '')}${String(id % 1000).padStart(3, '0')}`

/** The orders that a member may see: all, the dealer's, or those that an engineer works on, created or can take. */
export function ordersOf({ orders }: Pick<World, 'orders'>, member: Member): Order[] {
  const { id, network_id } = member.user
  if (isEngineer(member))
    return orders.filter(
      order =>
        order.repair_man_id === id ||
        order.author_id === id ||
        order.coworkers.some(coworker => coworker.id === id) ||
        (inPool(order) && order.network_id === network_id),
    )
  return network_id ? orders.filter(order => order.network_id === network_id) : orders
}

/** The orders in lists and counts. Archived ones have their own list. */
export const listedOrders = (from: Pick<World, 'orders'>, member: Member) =>
  ordersOf(from, member).filter(({ is_archive }) => !is_archive)

/** Whether any engineer may accept the order. */
export const inPool = (order: Order) =>
  order.status === orderStates.assigned && order.is_pond === 1 && !order.repair_man_id
