import { order_detail } from '@/api/endpoints/order_detail'
import type { Id } from '@/api/id'
import { settle } from '@/api/request'
import { fetchCovered } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'

/** Whether an order can go to the chosen engineer: where a colleague has dispatched it since it was read, the user decides. */
export async function mayDispatch(order_id: Id, before?: Id, chosen?: Id): Promise<boolean> {
  const reply = await fetchCovered(() => settle(order_detail({ id: order_id })))
  if (!reply) return false
  if (reply.data === undefined) {
    showToast(reply.msg)
    return false
  }
  // Whoever may not read an order may dispatch it all the same.
  const { repair_man_id = 0, repair_man_name } = reply.data ?? {}
  const isExpected = [0, before, chosen].some(id => Number(id) === Number(repair_man_id))
  return isExpected || confirm(`订单已指派给${repair_man_name ?? '其他师傅'}，确定要重新指派吗？`)
}
