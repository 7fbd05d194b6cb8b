/*
 * Checks that linking spares starts from the server's current list and not from the one on the
 * screen. `spare_list` is replaced so that its reply can change between showing the list and
 * opening the picker.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { spare_list } from '@/api/endpoints/spare'
import { mount } from '@/navigation/mount'
import { back, currentPage, type Page } from '@/navigation/stack'
import LinkedSpares from './LinkedSpares.vue'

vi.mock('@/api/endpoints/spare', async load => ({ ...(await load<object>()), spare_list: vi.fn() }))

const serve = (...ids: number[]) => {
  const list = ids.map(id => ({ id, spare_name: `物料${id}`, spare_code: `W${id}` }))
  vi.mocked(spare_list).mockResolvedValue({ code: 1, msg: '', data: { list } })
}

test('spares that a colleague has linked meanwhile are kept', async () => {
  serve(1)
  const link = vi.fn(async () => ({ code: 1, msg: '', data: null }))
  mount(LinkedSpares, { owner: { equip_id: '5' }, limit: 100, link })
  await expect.element(page.getByText('物料1')).toBeVisible()
  // From here on the server also has spare 2, which the page hasn't shown yet.
  serve(1, 2)
  await userEvent.click(page.getByRole('button', { name: '关联物料' }))
  await vi.waitFor(() => expect(currentPage.value!.route).toBe('pages/application/spare/select_spare'))
  const picker = currentPage.value as Page<{ linked_spares: { id: number }[] }, { linked_spares: { id: number }[] }>
  // Hands back the given list unchanged, so [1, 2] can reach `link` only if the list was loaded
  // again before the picker opened.
  picker.result.linked_spares = picker.given.linked_spares
  await back()
  await vi.waitFor(() => expect(link).toHaveBeenCalledWith([1, 2]))
})
