import type { Id } from '@/api/id'
import { loadOrder } from '@/features/orders/detail/order'
import { askFirst } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'

/** Whether an order can go to the chosen engineer: where a colleague has dispatched it since it was read, the user decides. */
export async function mayDispatch(order_id: Id, before?: Id, chosen?: Id): Promise<boolean> {
  const order = await askFirst(() => loadOrder(order_id))
  if (!order) return false
  const { repair_man_id, repair_man_name } = order
  const isExpected = [0, before, chosen].some(id => Number(id) === Number(repair_man_id ?? 0))
  return isExpected || confirm(`订单已指派给${repair_man_name}，确定要改派吗？`)
}
