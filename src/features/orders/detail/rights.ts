import type { Order } from '@/api/endpoints/order_detail'
import { can, isAdmin } from '@/api/rights'
import { stored } from '@/api/stored'

/** Whether the user is the engineer in charge. */
export const isMine = ({ repair_man_id }: Order) => !!repair_man_id && Number(repair_man_id) === stored.user?.id

/** Whether the user belongs to the head office and not to a dealer. */
export const atHeadOffice = () => !Number(stored.user?.network_id)

/** Whether the user is an administrator, or manages the order's dealer from the head office. */
export const isManagerOf = ({ network_id }: Order) =>
  isAdmin() ||
  (Number(network_id) > 0 && atHeadOffice() && !!stored.user?.repair_network_scope?.some(id => +id === +network_id))

/** Whether the user was granted one of these operations on orders. */
export const hasOrderRight = (...codes: string[]) => can('repair_order', ...codes)

/** Whether the user was granted one of these operations on orders, or is a manager of this one. */
export const may = (order: Order, ...codes: string[]) => hasOrderRight(...codes) || isManagerOf(order)

/** Whether the user may change prices of this kind; each has its own right. */
export const mayChangePrices = (kind: 'price' | 'cost_price') =>
  hasOrderRight(kind === 'price' ? 'edit_receipt_order_price' : 'edit_order_cost_price')

/** Whether the user may see most prices. Some are for everybody, such as the total under 订单信息. */
export const maySeePrices = () => isAdmin() || hasOrderRight('see_price')
