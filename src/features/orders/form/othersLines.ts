import type { Ref } from 'vue'
import type { Order } from '@/api/endpoints/order_detail'
import type { Answers } from '@/api/fields'
import { askFirst } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { put } from '@/ui/forms/answers'
import { showToast } from '@/ui/toast'
import { rebaseDrafts, type Work } from '@/ui/work'
import { loadOrder } from '../detail/order'
import { type OrderAnswers, orderAnswers } from './record'

const kinds = ['spare_list', 'p_list', 'select_goods_list', 'equipment_id'] as const
type Kind = (typeof kinds)[number]
type Held = Answers & Partial<Pick<OrderAnswers, Kind>>

/** What tells two lines apart; the rest of them is there to be read. */
const facts = [
  'id',
  'spare_id',
  'num',
  'price',
  'cost_price',
  'store_id',
  'equip_id',
  'recycle_num',
  'serial_arr',
  'huaijian_serial_arr',
  'product_code',
  'part_code',
]
/** What lines say, whether numbers are written as texts or not. */
function said(lines?: object[] | null) {
  return JSON.stringify(
    (lines ?? []).map(line => facts.map(fact => Number(line[fact as never]) || line[fact as never] || 0)),
  )
}

/**
 * Which lines of an order take the place of those on a form, now that others have changed them. Where the user has changed
 * the same ones, he says whose hold. Undefined when there is no news for him.
 */
async function settle(mine: Held, before: Held, now: Held): Promise<Held | undefined> {
  const differ = (name: Kind, one: Held, other: Held) => said(one[name]) !== said(other[name])
  // Machines are those of the customer whom the form names.
  const fits = (name: Kind) => name !== 'equipment_id' || mine.custome_id === now.custome_id
  const news = kinds.filter(name => differ(name, before, now) && differ(name, mine, now) && fits(name))
  if (!news.length) return undefined
  const disputed = news.filter(name => differ(name, mine, before))
  const yields =
    disputed.length > 0 &&
    (await confirm('订单的物料或费用有变化，与您填写的不同。', {
      confirmButtonText: '采用订单现有的',
      cancelButtonText: '保留我填写的',
    }))
  const taken = yields ? news : news.filter(name => !disputed.includes(name))
  return Object.fromEntries(taken.map(name => [name, now[name]]))
}

/** What was typed some time ago, with the lines of the order as it is today. `read` makes answers of an order. */
export async function renewLines(
  order: Order,
  entered: Answers,
  replaced: Answers,
  read: (order: Order) => Held = orderAnswers,
) {
  const now = read(order)
  return { ...entered, ...(await settle({ ...now, ...entered }, { ...now, ...replaced }, now)) }
}

/**
 * Whether a form can be sent with its lines as they are. Others work on the same `order`: what they have changed since the
 * form has read it comes into the form, and the user looks at it first.
 */
export async function areCurrent(
  order: Ref<Order | undefined>,
  { work, answers }: { work: Work; answers: Held },
  read: (order: Order) => Held = orderAnswers,
) {
  const { id } = order.value!
  const before = read(order.value!)
  const fresh = await askFirst(() => loadOrder(id))
  if (!fresh) return false
  order.value = fresh
  const now = read(fresh)
  const taken = await settle(answers, before, now)
  rebaseDrafts(work, Object.fromEntries(kinds.map(name => [name, now[name]])))
  if (!taken) {
    // After a lost answer, new costs have got ids of their own.
    if (said(answers.p_list) === said(now.p_list)) put(answers, { p_list: now.p_list })
    return true
  }
  put(answers, taken)
  showToast('订单的物料或费用有变化，请核对后再提交')
  return false
}
