import { type Product, product_detail } from '@/api/endpoints/product'
import type { FieldDef } from '@/api/fields'
import { dayOf, warrantyEnd } from '@/features/machines/warranty'
import { askFirst } from '@/ui/ask'
import { filesOf, isEmpty, prepare, put, savedAnswers } from '@/ui/forms/answers'
import type { useMachineForm } from './machineForm'

type FormToFill = Pick<ReturnType<typeof useMachineForm>, 'answers' | 'fields'>

/** Returns the values that a machine takes from its product. Its warranty starts today. */
export function takeFromProduct(fields: FieldDef[], product: Product, today: Date) {
  const { id, name, e_cate_id, e_cate_name, img, fujian } = product
  const files = fujian?.length ? filesOf(fujian).map(({ url }) => ({ url, name: '附件' })) : undefined
  const values = { ...product, ...savedAnswers(product.self_field_list), imgs: filesOf(img), fujian: files }
  const entries = fields.map(({ fieldName }) => [fieldName, values[fieldName as keyof typeof values]] as const)
  return {
    ...prepare(fields, Object.fromEntries(entries.filter(([, value]) => !isEmpty(value)))),
    ...(e_cate_id ? { e_cate_id: { id: e_cate_id, name: e_cate_name } } : {}),
    product_id: { id, name },
    buy_time: dayOf(today),
    sanbao_time: warrantyEnd(today, product),
    tixing_time: '',
  }
}

/**
 * Fills the form with a product's values. Values that came from an earlier product are removed first, unless the user
 * has changed them. The page is blocked while the product loads.
 */
export async function fillFromProduct({ answers, fields = [] }: FormToFill, id: number) {
  // Another printed code may belong to the same product: the user's changes stay.
  if (id === answers.product_id?.id) return
  const product = await askFirst(() => product_detail({ id }))
  if (!product) return
  const { filled = {} } = answers
  const isUnchanged = (name: string) => JSON.stringify(answers[name]) === JSON.stringify(filled[name])
  for (const name of Object.keys(filled).filter(isUnchanged)) put(answers, { [name]: undefined })
  const newValues = takeFromProduct(fields, product, new Date())
  put(answers, { ...newValues, filled: newValues })
}
