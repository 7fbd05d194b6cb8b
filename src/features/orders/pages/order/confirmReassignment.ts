import { order_detail } from '@/api/endpoints/order_detail'
import type { Id } from '@/api/id'
import { settle } from '@/api/request'
import { fetchWithLoading } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'

/**
 * Whether the order can be assigned to the chosen engineer. If a colleague has assigned it meanwhile, the user is asked.
 * `previous` is the order's engineer when the page opened.
 */
export async function confirmReassignment(order_id: Id, previous?: Id, chosen?: Id): Promise<boolean> {
  const reply = await fetchWithLoading(() => settle(order_detail({ id: order_id })))
  if (!reply) return false
  if (reply.data === undefined) {
    showToast(reply.msg)
    return false
  }
  // A refusal has no data. The user may lack the right to read orders, and can still assign them.
  const { repair_man_id = 0, repair_man_name } = reply.data ?? {}
  const isExpected = [0, previous, chosen].some(id => Number(id) === Number(repair_man_id))
  return isExpected || confirm(`订单已指派给${repair_man_name ?? '其他师傅'}，确定要重新指派吗？`)
}
