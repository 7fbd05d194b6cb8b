import type { OrderItem } from '@/api/endpoints/order'
import { orderStates } from '@/api/endpoints/orderStates'
import { isMatch } from '@/api/flags'
import { orderStatus } from './status'

const { unassigned, completed } = orderStates

/** A label in a colour. Cards keep its text readable. */
interface Badge {
  text: string
  color: string
}

/** The flags that an order must have. For `is_sign` and other steps, 1 means done and 2 due. */
type Flags = { [Name in keyof OrderItem]?: number }
type Rule = [flags: Flags, text: string, color: string]

const ratingRules: Rule[] = [
  [{ is_comments: 2 }, '待评价', '#c87d2f'],
  [{ is_comments: 1 }, '已评价', '#1485ee'],
]

/** Reviews and steps of open orders, the most urgent first. */
const stepRules: Rule[] = [
  [{ zanting_shenhe: 1 }, '暂停审核', '#fa5151'],
  [{ receipt_shenhe: 1 }, '待回执审核', '#e8692c'],
  [{ receipt_shenhe: 2 }, '回执审核拒绝', '#e8692c'],
  [{ cancel_order_status: 3 }, '取消审核拒绝', '#e8692c'],
  [{ quote_order_status: 2 }, '报价待确认', '#e8692c'],
  [{ pay_shenhe: 1 }, '待支付审核', '#e8692c'],
  [{ pay_shenhe: 3 }, '支付审核拒绝', '#e8692c'],
  [{ is_sign: 2 }, '待签到', '#fa5151'],
  [{ is_offer: 2 }, '待报价', '#fa5151'],
  [{ is_check: 2 }, '待检测', '#fa5151'],
  [{ is_appointment: 2 }, '待预约', '#fa5151'],
  [{ is_recipt: 2 }, '待回执', '#fa5151'],
  [{ is_pay: 2 }, '待支付', '#fa5151'],
  [{ cancel_order_status: 1 }, '待取消审核', '#fa5151'],
]

const statusColors = ['#ffc300', '#10aeff', '#1485ee', '#07c160', '#576b95', '#c87d2f', '#576b95']

const statusRules: Rule[] = [
  [{ status: completed, huifang_shenhe: 1 }, '回访审核中', '#e8692c'],
  [{ status: completed, huifang_shenhe: 3 }, '回访审核拒绝', '#e8692c'],
  [{ status: unassigned, add_shenhe: 1 }, '待审核', '#e8692c'],
  [{ status: unassigned, add_shenhe: 3 }, '审核拒绝', '#e8692c'],
  [{ status: unassigned, is_accept: 2 }, '待受理', '#ffc300'],
  ...orderStatus.map((text, status): Rule => [{ status }, text, statusColors[status]!]),
]

/** Returns the first badge that applies to an order: a rating, a review or a due step, then the status. */
export function stateOf(order: OrderItem): Badge | undefined {
  const rules =
    order.status < completed ? [...ratingRules, ...stepRules, ...statusRules] : [...ratingRules, ...statusRules]
  const rule = rules.find(([flags]) => isMatch(order, flags))
  return rule && { text: rule[1], color: rule[2] }
}

/** Without a text, the label shows the order's priority. Those with a `mark` are shown only if the company uses it. */
const chips: [...Rule, mark?: string][] = [
  [{ is_overrun: 1 }, '订单超时', '#e8692c', '已超时'],
  [{ is_comments: 1 }, '已评价', '#1485ee'],
  [{ is_comments: 2 }, '待评价', '#c87d2f'],
  [{ is_return_visit: 2 }, '待回访', '#e8692c'],
  [{ is_return_visit: 1 }, '已回访', '#1485ee'],
  [{}, '', '#ffc301'],
  [{ is_xietong: 1 }, '协', '#1485ee'],
  [{ is_pond: 1 }, '池', '#07c160'],
  [{ is_jiaji: 1 }, '急', '#fa5151', '紧急'],
  [{ is_stop: 1 }, '停', '#f98115', '暂停'],
]

/** The marks for abnormal orders that the server lists in the order's `tags`. */
const taggedMarks: [name: string, color: string][] = [
  ['曾转单', '#6467f0'],
  ['曾暂停', '#666666'],
  ['曾超时', '#ffc300'],
  ['已超时', '#fa5151'],
  ['未签字', '#95ec69'],
  ['重', '#ffc300'],
  ['返修订单', '#14c9c9'],
  ['已返修', '#14c9c9'],
]

/** Returns an order's small labels. `marks`: the marks for abnormal orders that the company uses. */
export function chipsOf(order: OrderItem, marks: string[] = []): Badge[] {
  const tags = Array.isArray(order.tags) ? order.tags : (order.tags ?? '').split(',')
  const flagged = chips
    .filter(([flags, , , mark]) => isMatch(order, flags) && (!mark || marks.includes(mark)))
    .map(([, text, color]) => ({ text: text || (order.priority ?? ''), color }))
    .filter(({ text }) => text)
  const marked = taggedMarks.filter(([name]) => tags.includes(name) && marks.includes(name))
  return [...flagged, ...marked.map(([text, color]) => ({ text, color }))]
}
