import { cached } from '@/api/cached'
import { get_equip_self_fields } from '@/api/endpoints/equipment'
import type { FieldDef, SavedValue } from '@/api/fields'
import { allChildrenOf, isCustom } from '@/ui/forms/definition'

/** The company's fields for machines. */
export const machineFields = cached(get_equip_self_fields)

/** Loads the company's custom fields for machines, each name once, to filter lists by. */
export async function customMachineFields() {
  const reply = await get_equip_self_fields()
  const customFields = reply.data?.list.filter(isCustom) ?? []
  const list = customFields.filter(({ name }, index) => customFields.findIndex(field => field.name === name) === index)
  return { ...reply, data: { list } }
}

/** The types of fields whose own `fieldType` doesn't fit their values. */
const displayTypes: Record<string, string> = { more: 'pairs', fee_standard: 'pairs', imgs: 'image', img: 'image' }

/** Returns the fields of a machine, part or product, with types that fit their values. */
export const withDisplayTypes = (fields: FieldDef[] = []) =>
  fields.map(field =>
    isCustom(field) ? field : { ...field, fieldType: displayTypes[field.fieldName] ?? field.fieldType },
  )

/**
 * Returns a record's answers to fields and their child fields, if it has them under the fields' names instead of in a
 * list. In child fields, 0 becomes a text, so that it's shown: the number 0 counts as empty.
 */
export function answersUnder(fields: FieldDef[], record: object): SavedValue[] {
  function answerTo({ name, fieldName, fieldType }: FieldDef, zero: unknown = 0) {
    const answer: unknown = record[fieldName as keyof typeof record]
    return { name, fieldName, fieldType, field_value: answer === 0 ? zero : answer }
  }
  return fields.flatMap(field => [answerTo(field), ...allChildrenOf(field).map(child => answerTo(child, '0'))])
}
