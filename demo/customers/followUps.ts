/*
 * Generates follow-up notes for each customer, works out when the next one is due and provides the
 * handlers for them. Notes are kept newest first, and `daysLeft` takes the first one of a customer
 * as the latest, so that order must be preserved. The customer handlers use `daysLeft` for their
 * status and reminder filters. Notes store ids, while `nameOf` looks up the names for both replies
 * and filters.
 */
import type { FollowUp } from '../../src/api/endpoints/follow_log'
import { customerOf, customers, maySeeCustomer, type StoredCustomer } from './customers.ts'
import { followFields } from './customerFields.ts'
import { machines } from '../machines/machines.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { includesText, onDay, table } from '../tables.ts'
import { perWorld, same } from '../tools.ts'
import type { World } from '../world.ts'

/**
 * The names are left out of the stored row, so renaming a customer, machine or user shows in old
 * notes as well.
 */
type StoredFollowUp = Omit<FollowUp, 'cus_name' | 'equip_name' | 'user_name'> & {
  customer_id: number
  equip_id: number
  user_id: number
}

const notes = [
  '电话沟通续约事宜，客户表示下周答复',
  '上门回访，设备运行正常，提醒清洗滤网',
  '客户反馈响应时间偏长，已协调就近工程师',
  '发送明年维保报价，等待采购审批',
  '节前巡检确认，约定周三上午进场',
]

/**
 * Rows are first made with the id 0, then sorted by time and numbered from the end, so the newest
 * note has the highest id.
 */
const followUps = perWorld((world): StoredFollowUp[] =>
  customers(world)
    .flatMap(({ id }) =>
      Array.from({ length: 1 + (id % 3) }, (_, index) => {
        // Places notes 34 days apart, going back in time. Customer 5 gets three of them, 65, 99
        // and 133 days ago, at hour 14.
        const create_time = world.past(-((id * 13) % 70) - index * 34, 9 + (id % 8))
        // Only machines that already existed at the time of the note may be mentioned. The first
        // note never names one, and the others fall back to 0 when there are too few.
        const own = machines(world).filter(one => one.custome_id === id && one.create_time! < create_time)
        const fangshi = ['电话', '上门', '微信'][(id + index) % 3]!
        return {
          id: 0,
          customer_id: id,
          equip_id: index ? (own[index]?.id ?? 0) : 0,
          user_id: index % 2 ? 2 : 3,
          create_time,
          content: notes[(id + index) % 5]!,
          self_field_list: [
            { fieldName: 'fangshi', name: '跟进方式', fieldType: 'radio', field_value: fangshi, is_array: false },
          ],
        }
      }),
    )
    .sort((one, other) => (one.create_time < other.create_time ? 1 : -1))
    .map((row, index, { length }) => ({ ...row, id: length - index })),
)

const DAY = 86_400_000

/** The days until a customer's next follow-up is due; below 0: overdue. */
export function daysLeft(world: World, { id, follow_cycle_num, create_time }: StoredCustomer) {
  // A customer without notes counts from the day it was created.
  const last = followUps(world).find(({ customer_id }) => customer_id === id)?.create_time ?? create_time
  // Cuts the last note to its date, so the hour it was written does not matter.
  const passed = (Date.parse(world.at(0)) - Date.parse(last.slice(0, 10))) / DAY
  // With a cycle of 30 and the last note 40 days ago the result is -10, which is overdue; 20 days
  // ago leaves 10. The cycle may be stored as text.
  return Number(follow_cycle_num) - Math.floor(passed)
}

/** Notes on customers and their machines. */
export function followUpHandlers(world: World): Handlers {
  // Each lookup gives an empty text if the record no longer exists, so a deleted machine does not
  // break the list.
  const nameOf = {
    cus_name: ({ customer_id }: StoredFollowUp) => customerOf(world, customer_id)?.name ?? '',
    equip_name: ({ equip_id }: StoredFollowUp) => machines(world).find(({ id }) => id === equip_id)?.name ?? '',
    user_name: ({ user_id }: StoredFollowUp) => world.accounts.find(({ user }) => user.id === user_id)?.user.name ?? '',
  }
  // Makes a filter for one of the names. It searches the same text that the reply shows.
  const nameIncludes =
    (name: keyof typeof nameOf) =>
    (_: never, text: string, row: StoredFollowUp): boolean =>
      includesText(nameOf[name](row), text)

  return table(world, 'api/repair/repair_customer_follow_log', {
    rows: followUps(world),
    fields: followFields,
    search: ['content'],
    // Dealers see notes through the customer, not by who wrote them.
    isVisible: ({ customer_id }, member) => maySeeCustomer(world, member, customer_id),
    filters: {
      cus_name: nameIncludes('cus_name'),
      equip_name: nameIncludes('equip_name'),
      user_name: nameIncludes('user_name'),
      create_time: onDay,
      customer_id: same,
      equip_id: same,
    },
    more: row => ({
      cus_name: nameOf.cus_name(row),
      equip_name: nameOf.equip_name(row),
      user_name: nameOf.user_name(row),
    }),
    defaults: { equip_id: 0 },
    // The customer must be sent on edits too, as there is no fallback to the stored row.
    check(sent, { user }) {
      const customer = customerOf(world, sent.customer_id)
      if (!customer) throw new Refusal('客户不存在')
      const machine = sent.equip_id && machines(world).find(({ id }) => same(id, sent.equip_id))
      // Keeps a note from linking a customer with another customer's machine.
      if (machine && machine.custome_id !== customer.id) throw new Refusal('该维修项目不属于所选客户')
      // Ids are stored as numbers because `nameOf` and `daysLeft` compare them strictly. The
      // author is the member who saves, whatever was sent, so an edit also changes the author.
      Object.assign(sent, { customer_id: customer.id, equip_id: Number(sent.equip_id ?? 0), user_id: user.id })
    },
  })
}
