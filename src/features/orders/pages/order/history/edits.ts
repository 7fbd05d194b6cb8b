import type { SavedValue } from '@/api/fields'
import type { FlowEvent, Lines } from '@/api/endpoints/order_detail'

/** A cost as a form sends it. */
interface SentCost {
  name: string
  num?: number
  price?: number | string
}

/** An order or a service record, before or after an edit. */
export interface EditedRecord extends Lines {
  more?: SavedValue[]
  [fieldName: string]: unknown
}

interface Side {
  title: string
  record: EditedRecord
}

/** A record as it was before or after an edit, with costs in the format of saved ones. */
const sideOf = (title: string, record: object = {}, costs: SentCost[] = []): Side => ({
  title,
  record: {
    ...record,
    order_detail: costs.map(({ name, num = 0, price = '' }, id) => ({
      id,
      goods_id: 0,
      goods_name: name,
      num,
      price,
      cost_price: '',
    })),
  },
})

/** The record after an edit, then before it. */
export function sidesOf({ post_content, ext_content, post_data }: FlowEvent): Side[] {
  // The record before the edit contains its costs. Those after the edit are in `post_data`.
  const costsOf = (data?: object) => (data as { p_list?: SentCost[] } | undefined)?.p_list
  return [
    sideOf('编辑后信息展示', post_content, costsOf(post_data)),
    sideOf('编辑前信息展示', ext_content, costsOf(ext_content)),
  ]
}
