import type { MachineAnswers } from './machineForm'

interface Form {
  answers: Partial<MachineAnswers>
  build: () => Record<string, unknown>
}

/** Checks that come before those of the single fields. */
export function errorOf({ answers, build }: Form, missingDayMessage = '请选择购买日期') {
  const { xunjian_id, buy_time, tixing_time } = answers
  if (xunjian_id && !buy_time) return missingDayMessage
  // `build` leaves out the end of the warranty if its field was removed: the user couldn't correct it.
  const { sanbao_time } = build()
  if (sanbao_time && tixing_time && tixing_time > String(sanbao_time)) return '到期前提醒时间不能大于三包时间'
  return undefined
}

/** Returns the data to send: for a new machine only known values, for an existing one also emptied ones. */
export function bodyOf({ answers, build }: Form, id?: string) {
  const { lat, lng, xunjian_id, xunjian_template_id, product_id, batch_code, tixing_time, knowledge_ids = [] } = answers
  const { custome_name: customer, depart_name: department } = answers
  const always = {
    ...build(),
    lat,
    lng,
    knowledge_ids: knowledge_ids.map(article => article.id),
  }
  if (id)
    return {
      ...always,
      custome_id: customer?.id,
      department_id: department?.id ?? 0,
      depart_name: '',
      batch_code,
      tixing_time: tixing_time ?? '',
      xunjian_id: xunjian_id?.id ?? '',
      xunjian_template_id: xunjian_template_id?.id ?? '',
    }
  return {
    fee_standard: [],
    ...always,
    department_id: department?.id,
    xunjian_id: xunjian_id?.id,
    xunjian_template_id: xunjian_template_id?.id,
    product_id: product_id?.id ?? '',
    ...(batch_code && { batch_code }),
    ...(tixing_time && { tixing_time }),
  }
}
