import type { Order } from '@/api/endpoints/order_detail'
import { machineEntries, productEntries, spareEntries, spareRules } from '@/features/orders/form/lines'
import type { useOrderForm } from '@/features/orders/form/orderForm'
import { encodeChannel, encodeServiceMode } from '@/features/orders/form/record'
import { stockRules } from '@/features/stock/stockRules'

/** Fields sent with every edit, even if the form doesn't ask for them. */
const alwaysSent = [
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
]
/** Fields that are sent under other names. */
const sentKeys: Record<string, string[]> = { equipment_id: ['equip_ids', 'equip_part_ids'] }

/** Returns the edited order to send, without read-only fields. */
export function editedOrder(
  form: ReturnType<typeof useOrderForm>['form'],
  { id, order_all_price }: Order,
  readOnly: string[],
) {
  const { answers } = form
  const { gzlx_id = [], tags_list = [], channel, p_list = [], spare_list, equipment_id, select_goods_list } = answers
  const body: Record<string, unknown> = {
    ...Object.fromEntries(alwaysSent.map(name => [name, answers[name]])),
    order_all_price,
    // Empty if a new address has no position: otherwise the server would keep the old one.
    lat: answers.lat ?? '',
    lng: answers.lng ?? '',
    ...encodeChannel(channel),
    ...machineEntries(equipment_id),
    p_list,
    spare_list: spareEntries(spare_list, spareRules.edit, stockRules()),
    product_list: select_goods_list?.length ? productEntries(select_goods_list) : undefined,
    ...encodeServiceMode(answers.is_remote_solve),
    gzlx_id: gzlx_id.map(({ id }) => id),
    tags_list: tags_list.map(({ id }) => String(id)),
    ...form.build(),
    id,
  }
  for (const key of readOnly.flatMap(name => sentKeys[name] ?? name)) delete body[key]
  return body
}
