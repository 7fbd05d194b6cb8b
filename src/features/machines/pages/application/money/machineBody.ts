import type { MachineAnswers } from './machineForm'

interface Form {
  answers: Partial<MachineAnswers>
  build: () => Record<string, unknown>
}

/** What is wrong before one looks at the single fields. */
export function faultOf(
  { xunjian_id, buy_time, sanbao_time, tixing_time }: Partial<MachineAnswers>,
  noDay = '请选择购买日期',
) {
  if (xunjian_id && !buy_time) return noDay
  if (sanbao_time && tixing_time && tixing_time > sanbao_time) return '到期前提醒时间不能大于三包时间'
  return undefined
}

/** A machine as it is sent: a new one says only what is known of it, a changed one also what was taken back. */
export function bodyOf({ answers, build }: Form, id?: string) {
  const { lat, lng, xunjian_id, xunjian_template_id, product_id, batch_code, tixing_time, knowledge_ids = [] } = answers
  const always = {
    ...build(),
    lat,
    lng,
    knowledge_ids: knowledge_ids.map(article => article.id),
  }
  if (id)
    return {
      ...always,
      batch_code,
      tixing_time: tixing_time ?? '',
      xunjian_id: xunjian_id?.id ?? '',
      xunjian_template_id: xunjian_template_id?.id ?? '',
    }
  return {
    fee_standard: [],
    ...always,
    xunjian_id: xunjian_id?.id,
    xunjian_template_id: xunjian_template_id?.id,
    product_id: product_id?.id ?? '',
    ...(batch_code && { batch_code }),
    ...(tixing_time && { tixing_time }),
  }
}
