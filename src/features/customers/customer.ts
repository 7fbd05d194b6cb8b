/*
 * Prepares a customer's record for display: it turns numbers and lists from the server into
 * readable texts and arranges them as rows. `customerRows` combines fixed details with the fields
 * that the company has defined, and takes the schedule of settlement reminders from `periodOf`.
 * Nothing here changes the customer.
 */
import type { Customer } from '@/api/endpoints/customer'
import type { FieldDef, SavedValue } from '@/api/fields'
import { callPhone } from '@/platform/call'
import { isNoDay } from '@/ui/forms/answers'
import { listOf } from '@/ui/forms/definition'
import { rowsOf, type ValueRow } from '@/ui/forms/rows'
import { readablePhone } from '@/ui/phone'
import { showToast } from '@/ui/toast'

export function call({ mobile }: { mobile?: string }) {
  if (mobile) callPhone(mobile)
  else showToast('没有联系方式，请先添加')
}

/** Sunday is 0. */
export const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

/** Returns the times of settlement reminders: "每年1月6月,15日". */
function periodOf({ type, month, day, week }: Customer) {
  // Puts the unit after each number: '1,6' with '月' becomes '1月6月'.
  const withUnit = (ids: string | undefined, unit: string) =>
    listOf(ids)
      .map(id => id + unit)
      .join('')
  if (type === 3) return `每年${withUnit(month, '月')},${withUnit(day, '日')}`
  if (type === 2) return `每月${withUnit(day, '日')}`
  // The ids are positions in `weekdays`, so '0,3' gives Sunday and Wednesday.
  const days = listOf(week).map(id => weekdays[Number(id)])
  return type === 1 ? `每周${days.join('')}` : ''
}

/** By the server's number, which begins at 1. */
const units = ['', '年', '月', '日']

/** Shows the fields that the company has hidden, too, since they may still have answers. */
export const withHiddenFields = (fields?: FieldDef[]) => fields?.map(field => ({ ...field, display: 1 }))

/** Returns a customer's details, except for name and address, which are shown above them. */
export function customerRows(customer: Customer, fields?: FieldDef[]): ValueRow[] {
  // The same object under a narrower type, through which `rowsOf` gets the saved answers.
  const answers: { self_field_list?: SavedValue[] } = customer
  const { contact, expire_time, follow_cycle_num, follow_cycle_unit } = customer
  // The optional third part is merged into the row, as with the number to call. A dealer id of 0,
  // '0' or '' leaves the dealer's name empty. A cycle of 3 with unit 2 reads '3月'; an unknown unit
  // leaves just the number.
  const details: [name: string, value: unknown, more?: Partial<ValueRow>][] = [
    ['联系人', [contact, readablePhone(customer.mobile)].filter(Boolean).join(' '), { call: customer.mobile }],
    ['所属经销商', Number(customer.network_id) ? customer.network_name : ''],
    ['客户规模', customer.guimo],
    ['添加时间', customer.create_time],
    ['到期时间', !expire_time || isNoDay(expire_time) ? '永久' : expire_time],
    ['订单类型', customer.repair_gdlx_list?.map(({ name }) => name).join('、')],
    ['结算提醒', periodOf(customer)],
    ['跟进周期', follow_cycle_num && `${follow_cycle_num}${units[Number(follow_cycle_unit)] ?? ''}`],
  ]
  // Fields whose values already appear in the details or, for name and address, above them.
  const elsewhere = { contact: '', name: '', expire_time: '', guimo: '', mobile: '', address: '' }
  return [
    ...details.map(([name, field_value, more]) => ({ name, field_value, ...more })),
    ...rowsOf(withHiddenFields(fields), answers, elsewhere).map(row =>
      row.fieldName === 'more' ? { ...row, fieldType: 'pairs' } : row,
    ),
    { name: '二维码', fieldType: 'image', field_value: customer.qrcode },
  ]
}
