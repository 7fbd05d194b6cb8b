import { expect, test, vi } from 'vitest'
import { appField } from '@/ui/forms/definition'
import { stockForms } from './forms'
import { loadStockForm } from './loadForm'

const hidden = ['spare_ids', 'arrival'].map(name => appField(name, name, 'text', { display: 0 }))
vi.mock('@/api/endpoints/spare', () => ({
  spare_inout_field: async () => ({ code: 1, msg: '', data: { list: hidden } }),
  store_list: async () => ({ code: 1, msg: '', data: { list: [] } }),
}))
vi.mock('./stockRules', () => ({ loadStockRules: async () => ({}) }))

test.each([
  ['shortage', [1, 0]],
  ['in', [0, 0]],
] as const)('the form %s shows a hidden field for spare parts: %s', async (name, shown) => {
  const form = await loadStockForm(stockForms[name])
  expect(form?.fields.map(({ display }) => display)).toEqual(shown)
})
