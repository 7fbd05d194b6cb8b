import type { useOrderForm } from '@/features/orders/form/orderForm'
import { savedAnswers } from '@/ui/forms/answers'

type OrderForm = ReturnType<typeof useOrderForm>['form']

const namesOf = (rows: { name: string }[] = []) => rows.map(({ name }) => name)

/** Sent with every order, since a customer or machine fills them in even if the form doesn't ask for them. */
const alwaysSent = ['custome_id', 'contact', 'mobile', 'address', 'detail', 'lat', 'lng']

/** Returns the new order to send. The server also reads keys that have no field. */
export function newOrder(form: OrderForm, { gdlx_id, order_id }: { gdlx_id: string; order_id?: string }) {
  const { answers } = form
  const { custome_id, depart_id = 0, network_id, gdlx_name, more } = answers
  const { product_list, ...body } = form.build()
  const defaults = { gzlx_id: [], tags_list: [], spare_list: [], p_list: answers.p_list ?? [] }
  return {
    // A copied order keeps answers that the app doesn't ask for.
    ...Object.fromEntries(Object.keys(savedAnswers(more)).map(name => [name, answers[name]])),
    ...defaults,
    ...Object.fromEntries(alwaysSent.map(name => [name, answers[name]])),
    ...body,
    type: gdlx_id,
    depart_id,
    network_id: Number(network_id) || undefined,
    gzlx_name: namesOf(answers.gzlx_id),
    tags_name_list: namesOf(answers.tags_list),
    product_list: (product_list as unknown[] | undefined)?.length ? product_list : undefined,
    // The machines are in `equip_ids`; with a customer, `equipment_id` is always 0.
    ...(Number(custome_id) && { equipment_id: 0 }),
    ...(answers.equipment_id?.length && {
      customer_ids: custome_id ? [custome_id] : [],
      check_can_create_order: 1,
      order_edit: true,
    }),
    ...(order_id && { customer_id: custome_id, gdlx_name, useBy: 1 }),
  }
}
