import { get_channel_list } from '@/api/endpoints/install'
import { type FaultType, get_gzlx_list, getBqlxList } from '@/api/endpoints/order'
import type { FieldDef, FieldOption } from '@/api/fields'
import type { Id } from '@/api/id'
import { can } from '@/api/rights'
import { open } from '@/navigation/stack'
import { isRequired, listOf } from '@/ui/forms/definition'
import type { Source } from '@/ui/pickers/pick'
import { serviceModes } from '../detail/order'

export const faultTypes = (gdlx_id: Id): Source<FaultType> => ({
  title: '维修问题类型',
  placeholder: '请选择维修问题类型',
  all: () => get_gzlx_list({ gdlx_id }),
  ...(can('set', 'gzlx_set') && { add: () => open('pages/application/gzlx/add', { gdlx_id }) }),
})

export const tags = (): Source => ({
  title: '订单标签',
  all: () => getBqlxList(),
  ...(can('repair_order', 'select_tags') && { add: () => open('pages/application/tags/addTags') }),
})

export const channels = (): Source => ({
  title: '购买渠道',
  placeholder: '请选择购买渠道',
  all: () => get_channel_list(),
  ...(can('set', 'follow_record') && { add: () => open('pages/application/channel/add') }),
})

/** Numbers the options from `firstValue`. Without it, the texts are also the values. */
const toOptions = (texts: string[], firstValue?: number): FieldOption[] =>
  texts.map((text, index) => ({ text, value: firstValue === undefined ? text : String(index + firstValue) }))

/** Options defined by the app, not by the company. */
export const fixedChoices: Record<string, FieldOption[]> = {
  priority: toOptions(['高', '中', '低']),
  is_free: toOptions(['在保免费', '在保收费', '保外免费', '保外收费'], 1),
  is_remote_solve: toOptions(serviceModes, 0),
}

/** A field's options. The company can limit the service modes in the field's `value`. */
export function choicesOf({ fieldName, value }: FieldDef): FieldOption[] {
  const all = fixedChoices[fieldName] ?? []
  const offered = fieldName === 'is_remote_solve' ? all.filter(({ text }) => listOf(value).includes(text)) : []
  return offered.length ? offered : all
}

/** Whether a choice can be cleared: priority and warranty can be empty, the service mode can't. */
export const isClearable = (field: FieldDef) => field.fieldName !== 'is_remote_solve' && !isRequired(field)
