import { get_equip_self_fields } from '@/api/endpoints/equipment'
import type { FieldDef, SavedValue } from '@/api/fields'
import { lasting } from '@/api/lasting'
import { allChildrenOf, isCustom } from '@/ui/forms/definition'

/** What the company asks for of a machine. */
export const machineFields = lasting(get_equip_self_fields)

/** The company's own of these, each name once, for lists to look in. */
export async function ownFields() {
  const reply = await get_equip_self_fields()
  const own = reply.data?.list.filter(isCustom) ?? []
  const list = own.filter(({ name }, place) => own.findIndex(field => field.name === name) === place)
  return { ...reply, data: { list } }
}

/** What fields hold that have a type which says something else. */
const kinds: Record<string, string> = { more: 'pairs', fee_standard: 'pairs', imgs: 'image', img: 'image' }

/** The fields of a machine, a part or a product, ready to show what they hold. */
export const readable = (fields: FieldDef[] = []) =>
  fields.map(field => (isCustom(field) ? field : { ...field, fieldType: kinds[field.fieldName] ?? field.fieldType }))

/**
 * An entry for each field that a record may answer under the field's own name, with those that options bring in. To these
 * the number 0 is an answer, too.
 */
export function answersUnder(fields: FieldDef[], record: object): SavedValue[] {
  function answerTo({ name, fieldName, fieldType }: FieldDef, zero: unknown = 0) {
    const answer: unknown = record[fieldName as keyof typeof record]
    return { name, fieldName, fieldType, field_value: answer === 0 ? zero : answer }
  }
  return fields.flatMap(field => [answerTo(field), ...allChildrenOf(field).map(child => answerTo(child, '0'))])
}
