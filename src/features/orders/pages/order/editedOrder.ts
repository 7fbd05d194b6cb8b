import type { Answers } from '@/api/fields'
import { machineEntries } from '@/features/orders/form/lines'
import type { useOrderForm } from '@/features/orders/form/orderForm'
import { encodeWay } from '@/features/orders/form/record'

/** Sent with every edit, also where the form does not ask for them. */
const always = [
  'custome_id',
  'depart_id',
  'address',
  'detail',
  'lat',
  'lng',
  'contact',
  'mobile',
  'trouble_des',
  'priority',
  'is_free',
  'remark',
  'fuwu_time',
  'order_all_price',
]
const lines = ['spare_list', 'p_list'] as const
const machines = ['equip_ids', 'equip_part_ids'] as const

/** An order as it is changed. What was paid for or completed stays as it is. */
export function editedOrder(
  form: ReturnType<typeof useOrderForm>['form'],
  id: string,
  { prepaid, completed }: { prepaid: boolean; completed: boolean },
) {
  const answers = form.answers as typeof form.answers & Answers
  const { gzlx_id = [], tags_list = [], channel, p_list = [], equipment_id } = answers
  const body: Record<string, unknown> = {
    ...Object.fromEntries(always.map(name => [name, answers[name]])),
    channel: channel?.id,
    buy_channel_id: channel?.id,
    ...machineEntries(equipment_id),
    p_list,
    spare_list: [],
    ...encodeWay(answers.is_remote_solve),
    gzlx_id: gzlx_id.map(({ id }) => id),
    tags_list: tags_list.map(({ id }) => String(id)),
    ...form.build(),
    id,
  }
  for (const name of [...(completed ? lines : []), ...(completed || prepaid ? machines : [])]) delete body[name]
  return body
}
