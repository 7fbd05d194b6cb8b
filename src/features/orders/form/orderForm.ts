import { ref, shallowRef } from 'vue'
import type { OrderTypeDetail } from '@/api/endpoints/order'
import { orderStates } from '@/api/endpoints/orderStates'
import type { Answers, FieldDef, SavedValue } from '@/api/fields'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { stockRules } from '@/features/stock/stockRules'
import { askRequired } from '@/ui/ask'
import { useFieldForm } from '@/ui/forms/form'
import type { Work } from '@/ui/work'
import { loadType } from '../detail/order'
import { spareError, spareRules } from './lines'
import { encodeOrder, encodeServiceMode, isPrepaid, type OrderAnswers, withTime } from './record'

const optional = (field: FieldDef): FieldDef => ({ ...field, is_require: 0, require: 0 })
/** Adapts a field for orders. The service mode always has an answer, so it needn't be required. */
const adjustField = (field: FieldDef) => (field.fieldName === 'is_remote_solve' ? optional(field) : withTime(field))

/** The read-only fields of completed or prepaid orders: neither required nor sent. */
function fixedFields({ status }: Answers, prepaid: boolean) {
  if (is(status, orderStates.completed)) return ['equipment_id', 'spare_list', 'p_list']
  return prepaid ? ['equipment_id'] : []
}

/** The answers of an order's own form, and values of the order that is edited or copied. */
interface OwnAnswers extends OrderAnswers {
  is_remote_solve: string
  repair_man_id: number
  more: SavedValue[]
  /** Identifies the payment of a prepaid order. */
  payment: string
}

interface Settings {
  gdlx_id: () => Id
  /** Loads the first answers. */
  saved: (type: OrderTypeDetail) => Promise<Answers>
  rule: 'create' | 'edit'
  isAsked?: (field: FieldDef) => boolean
  defaults?: 'choice'
  updateDraft?: (answers: Answers, replaced: Answers) => Promise<Answers | undefined>
}

/** The form of an order, as its order type defines it. */
export function useOrderForm(
  work: Work,
  { gdlx_id, saved, rule, isAsked = () => true, defaults, updateDraft }: Settings,
) {
  const prepaid = ref(false)
  const fixed = shallowRef<string[]>([])
  const isFixed = ({ fieldName }: FieldDef) => fixed.value.includes(fieldName)
  const form = useFieldForm<OwnAnswers>(work, {
    async load() {
      const type = await askRequired(loadType(gdlx_id()))
      const answers = await saved(type)
      prepaid.value = isPrepaid(type)
      fixed.value = rule === 'edit' ? fixedFields(answers, prepaid.value) : []
      const fields = (type.order_fields ?? []).filter(isAsked).map(adjustField)
      return {
        fields: fields.map(field => (isFixed(field) ? optional(field) : field)),
        saved: answers,
        isNew: rule === 'create',
      }
    },
    defaults,
    updateDraft,
    custom: 'more',
    unique: true,
    also: 'all',
    cutSign: 'everywhere',
    children: 'name',
    urls: ({ fieldName }) => ['trouble_pic', 'trouble_video'].includes(fieldName),
    encode: { ...encodeOrder(spareRules[rule]), is_remote_solve: encodeServiceMode },
    checks: {
      spare_list: (lines, field) => (isFixed(field) ? undefined : spareError(lines, spareRules[rule], stockRules())),
    },
  })
  return { form, prepaid, fixed }
}
