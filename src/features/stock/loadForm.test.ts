/*
 * Loads new stock forms against mocked endpoints, to check which hidden fields become visible and
 * how a failed settings request surfaces.
 */
import { expect, test, vi } from 'vitest'
import { appField } from '@/ui/forms/definition'
import { stockForms } from './forms'
import { loadStockForm } from './loadForm'
import { loadStockRules } from './stockRules'

const hidden = ['spare_ids', 'arrival'].map(name => appField(name, name, 'text', { display: 0 }))
// Vitest hoists this call above the imports; `hidden` is only read once a test requests the
// fields, when it exists.
vi.mock('@/api/endpoints/spare', () => ({
  spare_inout_field: async () => ({ code: 1, msg: '', data: { list: hidden } }),
  store_list: async () => ({ code: 1, msg: '', data: { list: [] } }),
}))
vi.mock('./stockRules', () => ({ loadStockRules: vi.fn(async () => ({ code: 1, msg: '', data: {} })) }))

// Only `spare_ids` is forced to 1, and only for a shortage; `arrival` shows that other fields stay
// hidden.
test.each([
  ['shortage', [1, 0]],
  ['in', [0, 0]],
] as const)('the form %s shows a hidden field for spare parts: %s', async (name, shown) => {
  const form = await loadStockForm(stockForms[name])
  expect(form?.fields.map(({ display }) => display)).toEqual(shown)
})

test('a form that lacks the company settings says why they failed to load', async () => {
  // Applies to one call, which a form without an id uses up.
  vi.mocked(loadStockRules).mockResolvedValueOnce({ code: 0, msg: '没有权限', data: undefined as never })
  await expect(loadStockForm(stockForms.in)).rejects.toThrow('没有权限')
})
