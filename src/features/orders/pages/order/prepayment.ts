import type { useOrderForm } from '@/features/orders/form/orderForm'
import { chargedItems, chargedNames, prepaidError } from '@/features/orders/form/prepaid'
import { open, usePage, whenSeen } from '@/navigation/stack'
import { put } from '@/ui/forms/answers'
import { showToast } from '@/ui/toast'

/**
 * Opens the payment that creates the order. `payment` identifies this form and its customer: coming back and paying
 * again pays for the same order, while another customer gets a new one.
 */
export function usePrepayment(form: ReturnType<typeof useOrderForm>['form'], body: () => Record<string, unknown>) {
  const page = usePage()
  return function pay() {
    const { answers } = form
    const equip_list = chargedItems(answers.equipment_id)
    const error = form.check() ?? prepaidError(equip_list)
    if (error) return showToast(error)
    const { payment = crypto.randomUUID() } = answers
    put(answers, { payment })
    const equip_name = chargedNames(answers.equipment_id)
    void open(
      'pages/order/orderAdd_pay',
      {},
      {
        post_data: { ...body(), equip_ids: undefined, equip_list, equip_name },
        work: form.work,
        payment: `${payment} ${answers.custome_id || answers.mobile}`,
        paid: () => void whenSeen(page, () => open('pages/order/index')),
      },
    )
  }
}
