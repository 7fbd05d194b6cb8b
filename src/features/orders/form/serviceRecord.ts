/*
 * Prepares the form of a service record: it fetches the field definitions and, if an id is given,
 * the record, then adapts both to what the form shows.
 */
import { get_node_field } from '@/api/endpoints/order'
import { type Order, repair_record_detail } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef, StoredFile } from '@/api/fields'
import type { Id } from '@/api/id'
import { count } from '@/features/stock/lines'
import { askRequired } from '@/ui/ask'
import { savedAnswers } from '@/ui/forms/answers'
import { machineLines, spareLines } from './lines'
import { type OrderAnswers, withTime } from './record'

/** Fields that the form leaves out: they are about the order, not about the work done. */
const hiddenFields = ['custome_id', 'select_goods_list', 'depart_id', 'equipment_id']

/**
 * The type is set to date before withTime runs, since that reads the type to decide whether a time
 * is included.
 */
const recordField = (field: FieldDef): FieldDef => {
  const placeholder = field.placeholder || '请输入文字描述（800字以内）'
  if (field.fieldName === 'content') return { ...field, fieldType: 'textarea', byte_limit: 800, placeholder }
  return withTime(field.fieldName === 'next_repair_time' ? { ...field, fieldType: 'date' } : field)
}

const attachments = (files: StoredFile[] = []) => files.map(file => ({ ...file, name: file.name || '附件' }))

/** Loads the fields of a service record, and the draft or record to edit. */
export async function loadRecordForm(order: Order, record_id?: Id) {
  // Both requests run at once; without an id, the record is simply undefined.
  const [fields, record] = await Promise.all([
    askRequired(get_node_field({ gdlx_id: order.type, true_id: 'fuwu', node_id: 'fuwu' }), []),
    record_id ? askRequired(repair_record_detail({ record_id })) : undefined,
  ])
  // The order of the keys matters: the converted lists come after the record's raw values and
  // replace them.
  const saved: Answers & Partial<OrderAnswers> = {
    ...(record && { ...record, ...savedAnswers(record.more), record_files: attachments(record.record_files) }),
    spare_list: spareLines(record?.spare_detail),
    p_list: (record?.p_list ?? []).map(cost => ({ ...cost, num: count(cost.num) })),
    // Spare parts are linked to these machines.
    equipment_id: machineLines(order.equip_list, order.custome_id),
  }
  // equipment_id is hidden here but stays among the saved answers.
  const shownFields = fields.filter(field => !hiddenFields.includes(field.fieldName)).map(recordField)
  // A new record counts as a draft, as does a saved one whose is_edit isn't 0.
  return { fields: shownFields, saved, isDraft: !record || !!Number(record.is_edit) }
}
