import { type Message, message_read } from '@/api/endpoints/home'
import { is } from '@/api/flags'
import { hasRoute } from '@/api/rights'
import type { Route } from '@/navigation/pages'
import { open } from '@/navigation/stack'
import { ask } from '@/ui/ask'

/** Returns the kind of a message: its type and, for spare parts, also its reason. */
export const kindOf = ({ type, notice_type }: Message) => (type === 7 ? `7/${notice_type}` : `${type}`)

/** The page that a message opens, and the name of the id in its query. */
type Targets = Record<string, [route: Route, id?: string]>

/** The pages by the kind of the message. */
const targets: Targets = {
  1: ['pages/order/order_detail', 'order_id'],
  2: ['pages/application/customer/info', 'customer_id'],
  3: ['pages/application/customer/info', 'customer_id'],
  4: ['pages/application/money/info', 'id'],
  5: ['pages/application/knowledge/info', 'id'],
  6: ['pages/application/notice/info', 'id'],
  '7/4': ['pages/application/spare/apply/apply'],
  '7/6': ['pages/application/spare/spare/details', 'id'],
  8: ['pages/application/contract/contract_detail/contract_detail', 'id'],
  9: ['pages/xunjian/xunjian_detail', 'task_id'],
}

const mayReview = () => hasRoute('spare', 'SpareDefault', 'SpareApplyList')

/** Marks a message as read, and opens its subject. `otherTargets` replaces the pages of some kinds. */
export function openMessage(message: Message, otherTargets: Targets = {}) {
  if (is(message.is_read, 0)) void ask(message_read({ id: message.id }), 'silent')
  const kind = kindOf(message)
  const [route, id] = otherTargets[kind] ?? targets[kind] ?? []
  if (!route || (kind === '7/4' && !mayReview())) return
  void open(route, id ? { [id]: message.type_id } : {})
}
