/*
 * Checks which line a scan adds, from the scanned text to the holder's stock and the first piece.
 * The scanner, the server calls, the picker and the toasts are mocked, while the forms and the
 * search are real. A plain code is looked up in a list; a label's address is first resolved to a
 * spare part's id. A refused scan returns `undefined` and shows a toast.
 */
import { expect, test, vi } from 'vitest'
import { get_qr_data } from '@/api/endpoints/home'
import { my_stock, spare_all, spare_detail, store_list } from '@/api/endpoints/spare'
import { scan } from '@/platform/scanner'
import { pick } from '@/ui/pickers/pick'
import { showToast } from '@/ui/toast'
import { type StockFormName, stockForms } from './forms'
import { scanLine } from './scanLine'

vi.mock('@/api/endpoints/home')
vi.mock('@/api/endpoints/spare')
vi.mock('@/platform/scanner')
vi.mock('@/ui/pickers/pick')
vi.mock('@/ui/toast', () => ({ showToast: vi.fn(), withLoadingToast: (_: string, work: Promise<unknown>) => work }))
// Without serialized stock, the user isn't asked how to count, so a scan adds one piece right
// away.
vi.mock('./stockRules', () => ({ loadStockRules: async () => ({ code: 1, msg: '', data: { serialized: false } }) }))

const reply = (data: object) => ({ code: 1, msg: '', data }) as never
const north = { store_id: 1, name: '城北仓' }
const scanned = (name: StockFormName, stock: number, huaijian_stock: number) => {
  const spare = { id: 7, spare_name: '皮带', spare_code: 'P7', stock, huaijian_stock }
  vi.mocked(scan).mockResolvedValue('P7')
  vi.mocked(spare_all).mockResolvedValue(reply({ list: [spare] }))
  return scanLine(stockForms[name], north, [])
}

// `taken` has the good and damaged pieces of the new line. `out` falls back to a damaged piece
// when no good one is left, whereas `allot` refuses damaged stock and `repair` good stock. A
// negative stock counts as none.
test.each<[StockFormName, good: number, damaged: number, taken: number[] | undefined]>([
  ['out', 2, 2, [1, 0]],
  ['out', 0, 2, [0, 1]],
  ['out', 0, 0, undefined],
  ['out', -5, 0, undefined],
  ['allot', 0, 2, undefined],
  ['repair', 2, 0, undefined],
])('%s: scanning a spare with %i good and %i damaged pieces adds %o', async (name, good, damaged, taken) => {
  const line = await scanned(name, good, damaged)
  expect(line && [line.asked.good.num, line.asked.damaged.num]).toEqual(taken)
  expect(vi.mocked(showToast).mock.calls.length > 0).toBe(!taken)
  // Otherwise a toast from one case could satisfy the check of the next.
  vi.mocked(showToast).mockClear()
})

test.each([
  [3, 1],
  [0, undefined],
])('if an engineer has %i of a labelled spare, scanning it adds %j', async (stock, taken) => {
  vi.mocked(scan).mockResolvedValue('https://vantrelo.example/customer/index/index/abc')
  vi.mocked(get_qr_data).mockResolvedValue(reply({ type: 'spare', id: 7 }))
  // Only a request for engineer 3 gets his own stock; without `user_id`, the answer is the 40 of
  // the whole company. With a stock of 0, the scan must therefore add nothing.
  vi.mocked(spare_detail).mockImplementation(async ({ user_id }) =>
    reply({ id: 7, spare_name: '皮带', spare_code: 'P7', stock: user_id === 3 ? stock : 40 }),
  )
  // These ten rows fill a page without spare part 7, so this list doesn't tell how many the
  // engineer has.
  const others = Array.from({ length: 10 }, (_, index) => ({ spare_id: 70 + index, user_id: 3, stock: 9 }))
  vi.mocked(my_stock).mockResolvedValue(reply({ list: others }))
  const line = await scanLine(stockForms.transfer, { user_id: 3, name: '王海波' }, [])
  expect(line?.asked.good.num).toBe(taken)
})

test('a draw asks for the store of a scanned spare, which can be changed later', async () => {
  vi.mocked(scan).mockResolvedValue('https://vantrelo.example/customer/index/index/abc')
  vi.mocked(get_qr_data).mockResolvedValue(reply({ type: 'spare', id: 7 }))
  vi.mocked(spare_detail).mockResolvedValue(reply({ id: 7, spare_name: '皮带', spare_code: 'P7', stock: 40 }))
  // Two stores are needed for the question, since a single one is taken without asking.
  vi.mocked(store_list).mockResolvedValue(reply({ list: [{ id: 1 }, { id: 2 }] }))
  vi.mocked(pick).mockResolvedValue({ id: 2, name: '城南仓' })
  const line = await scanLine(stockForms.draw, { name: '' }, [])
  // The company has 40, but the stock of this store is unknown.
  expect(line).toMatchObject({ holder: { store_id: 2 }, placed: true, stockUnknown: true })
  // Here the store is given beforehand and the user isn't asked, but the line is still marked as
  // placed.
  expect((await scanned('redraw', 4, 0))?.placed).toBe(true)
})
