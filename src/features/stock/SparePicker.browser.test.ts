/*
 * Gives the picker two chosen lines of one spare part and checks that each has its own row with
 * its price and quantity.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { mount } from '@/navigation/mount'
import { lineFor, noLots } from './lines'
import SparePicker from './SparePicker.vue'

test('the list shows every line of a spare part, told apart by price', async () => {
  const spare = { id: 7, spare_name: '铜管', spare_code: 'W7' }
  const holder = { store_id: 1, name: '中心仓' }
  // Spare part and holder are the same for both lines. `id` follows the spread so that each line
  // keeps its own.
  const line = (id: number, sale_price: number, num: number) => ({
    ...lineFor({ ...spare, sale_price }, false, { holder, asked: { ...noLots(), good: { num, serials: [] } } }),
    id,
  })
  // The source offers the part only once, so the second row must come from the chosen lines.
  const source = () => Promise.resolve({ code: 1, msg: '', data: { list: [{ spare, holder }] } })
  mount({
    render: () =>
      h(SparePicker, {
        modelValue: [line(1, 20, 3), line(2, 0, 2)],
        source,
        scope: { conditions: ['good'] },
        priced: true,
      }),
  })
  const rows = page.getByRole('article')
  await expect.element(rows.nth(1)).toHaveTextContent('￥0.00')
  await expect.element(rows.nth(0)).toHaveTextContent('￥20.00')
  await expect.element(rows.nth(1).getByRole('spinbutton')).toHaveValue('2')
})
