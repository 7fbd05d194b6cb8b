import { ref } from 'vue'
import type { OrderTypeDetail } from '@/api/endpoints/order'
import type { Id } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef } from '@/api/fields'
import { stockRules } from '@/features/stock/options'
import { useFieldForm } from '@/ui/forms/form'
import { loadType } from '../detail/order'
import { spareFault, spareRules } from './lines'
import { encodeOrder, encodeWay, isPrepaid, type OrderAnswers, withTime } from './record'

/** Every order says where it is done: nobody has to. */
const adjusted = (field: FieldDef): FieldDef =>
  field.fieldName === 'is_remote_solve' ? { ...field, is_require: 0, require: 0 } : withTime(field)

interface Settings {
  gdlx_id: () => Id
  /** What the form begins with; undefined when that did not come. */
  saved: (type: OrderTypeDetail) => Promise<Answers | undefined>
  rule: 'create' | 'edit'
  isAsked?: (field: FieldDef) => boolean
  defaults?: 'choice'
}

/** The form of an order, as its work-order type defines it. */
export function useOrderForm({ gdlx_id, saved, rule, isAsked = () => true, defaults }: Settings) {
  const prepaid = ref(false)
  const form = useFieldForm<OrderAnswers & { is_remote_solve: string }>({
    async load() {
      const type = await loadType(gdlx_id())
      const known = type && (await saved(type))
      if (!known) return undefined
      prepaid.value = isPrepaid(type)
      return { fields: type.order_fields.filter(isAsked).map(adjusted), saved: known }
    },
    defaults,
    custom: 'more',
    unique: true,
    also: 'all',
    cutSign: 'everywhere',
    children: 'name',
    urls: ({ fieldName }) => ['trouble_pic', 'trouble_video'].includes(fieldName),
    encode: { ...encodeOrder(spareRules[rule]), is_remote_solve: encodeWay },
    checks: { spare_list: lines => spareFault(lines, spareRules[rule], stockRules()) },
  })
  return { form, prepaid }
}
