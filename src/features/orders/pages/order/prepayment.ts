import type { Answers } from '@/api/fields'
import type { useOrderForm } from '@/features/orders/form/orderForm'
import { chargedItems, chargedNames, prepaidFault } from '@/features/orders/form/prepaid'
import type { PaymentCode } from '@/features/orders/payment/payment'
import { open, usePage } from '@/navigation/stack'
import { confirm } from '@/ui/dialogs'
import { put } from '@/ui/forms/answers'
import { forgetUnsaved } from '@/ui/forms/unsaved'
import { showToast } from '@/ui/toast'

type Kept = PaymentCode | 'unheard'
const UNHEARD = '上次支付没有收到服务器的答复，订单可能已经生成，请先到订单列表核对。确定要再次支付吗？'

/**
 * Lets the customer pay for an order, which makes it. The code that was shown stays with the form's answers: whoever
 * comes back and pays again pays for the same order.
 */
export function usePrepayment(form: ReturnType<typeof useOrderForm>['form'], body: () => Record<string, unknown>) {
  const page = usePage()
  return async function pay() {
    const answers = form.answers as typeof form.answers & Answers & { pay_code?: Kept }
    const equip_list = chargedItems(answers.equipment_id)
    const fault = form.check() ?? prepaidFault(equip_list)
    if (fault) return showToast(fault)
    const { pay_code } = answers
    if (pay_code === 'unheard' && !(await confirm(UNHEARD))) return
    const equip_name = chargedNames(answers.equipment_id)
    const { paid } = await open(
      'pages/order/orderAdd_pay',
      {},
      {
        post_data: { ...body(), equip_ids: undefined, equip_list, equip_name },
        pay_code: pay_code === 'unheard' ? undefined : pay_code,
        keep_code: (pay_code: Kept) => put(answers, { pay_code }),
      },
    )
    if (!paid) return
    forgetUnsaved(page)
    await open('pages/order/index')
  }
}
