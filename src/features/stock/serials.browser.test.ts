/*
 * Checks the entry of serial numbers in a real browser, by tapping and typing as a user does.
 * `editSerialsInSheet` opens a sheet and its promise resolves with the final list, so the tests
 * start it, operate the sheet and await the result last. Two tests mount the components directly
 * to watch what they emit. The scanner and the server's list of serial numbers are mocked.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { get_spare_serial_list } from '@/api/endpoints/spare'
import { mount } from '@/navigation/mount'
import { scan } from '@/platform/scanner'
import LotInput from './LotInput.vue'
import SerialEntry from './SerialEntry.vue'
import { editSerialsInSheet, type SerialAsk } from './serials'

vi.mock('@/platform/scanner')
vi.mock('@/api/endpoints/spare')

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Layers open on top of each other and may have buttons with the same name, such as 确定. The last
 * one belongs to the layer opened last.
 */
const tap = (name: string | RegExp) => userEvent.click(button(name).last())

const ask: SerialAsk = {
  spare: { id: 7, spare_name: '驱动板', spare_code: 'W7' },
  condition: 'good',
  serials: [{ number: 'A1', photo: 'a.png' }],
  from: { store_id: 1, name: '中心仓' },
  taken: ['T9'],
}
/** The store's serial numbers, in pages of ten. The last ones end with a space. */
const there = ['T9', ...Array.from({ length: 11 }, (_, index) => `S${index + 1}`), 'S12 ', 'S13 '].map(serial_num => ({
  serial_num,
  img: '',
}))
// Filters before it cuts out the page, so a keyword also finds numbers from later pages. Without
// one, `S13 ` is on the second page.
vi.mocked(get_spare_serial_list).mockImplementation(async ({ page, keyword = '' }) => {
  const found = there.filter(({ serial_num }) => serial_num.includes(keyword))
  return { code: 1, msg: '', data: { list: found.slice((page - 1) * 10, page * 10) } }
})

test('serial numbers are typed, scanned or chosen, each only once and in one line', async () => {
  const edited = editSerialsInSheet(ask)
  // The first scan is cancelled and adds nothing. `B2 ` is unknown to the store and gets trimmed,
  // but `S12` must take the store's own spelling, `S12 ` with its space.
  vi.mocked(scan).mockResolvedValueOnce(undefined).mockResolvedValueOnce('B2 ').mockResolvedValueOnce('S12')
  await tap('扫码')
  await tap('扫码')
  await tap('扫码')
  await tap('选择')
  // T9 is in the store but already used in another line, so it isn't offered.
  await expect.element(button('T9')).not.toBeInTheDocument()
  await tap('S13')
  await tap('确定')
  await tap('添加')
  // A1 is in the list from the start, so typing it again is refused and the entry stays open for
  // another number.
  await userEvent.fill(page.getByRole('textbox').last(), 'A1')
  await tap('确定')
  await expect.element(page.getByText('序列号A1重复')).toBeVisible()
  await expect.element(page.getByText('序列号A1重复')).not.toBeVisible()
  await userEvent.fill(page.getByRole('textbox').last(), ' C3')
  await tap('确定')
  // New numbers follow in the order of their entry, and A1 keeps its photo.
  expect(await edited).toEqual([
    { number: 'A1', photo: 'a.png' },
    { number: 'B2' },
    { number: 'S12 ' },
    { number: 'S13 ' },
    { number: 'C3' },
  ])
})

test('given serial numbers can only be chosen and removed', async () => {
  // A list in `from` limits the choice to these numbers, so there is no button to add others.
  const edited = editSerialsInSheet({ ...ask, from: [{ number: 'A1' }, { number: 'A2' }] })
  await tap('删除')
  await expect.element(button('添加')).not.toBeInTheDocument()
  await tap('选择')
  await tap('A2')
  await tap('确定')
  await expect.element(button('重置')).not.toBeInTheDocument()
  await tap('确定')
  expect(await edited).toEqual([{ number: 'A2' }])
})

test('opening the serial numbers does not change the quantity', async () => {
  const changes = vi.fn()
  const { spare, condition, from } = ask
  // Twenty pieces without serial numbers: if confirming the empty list emitted a change, the
  // quantity could be lost.
  const props = { modelValue: { num: 20, serials: [] }, ask: { spare, condition, from }, byHand: true, inSheet: true }
  mount({ render: () => h(LotInput, { ...props, 'onUpdate:modelValue': changes }) })
  await tap('序列号')
  await tap('确定')
  // Waits until the sheet has closed, since a change emitted on closing would otherwise come after
  // the check.
  await expect.element(button('确定')).not.toBeInTheDocument()
  expect(changes).not.toHaveBeenCalled()
})

test('a serial number is found by a part of it, and corrected in its place', async () => {
  const done = vi.fn()
  const serials = ['K100', 'K207', 'K300'].map(number => ({ number }))
  mount(SerialEntry, { ask: { ...ask, serials, from: 'new' }, onDone: done })
  const search = page.getByPlaceholder('请输入序列号').first()
  // The search ignores case and finds only K207. It is second of three but is now labelled as the
  // first, so the correction must reach its original place and leave K100 and K300 alone.
  await userEvent.fill(search, 'k2')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByLabelText('序列号2')).not.toBeInTheDocument()
  await userEvent.fill(page.getByLabelText('序列号1'), 'K170')
  await tap('确定')
  expect(done).toHaveBeenCalledWith([{ number: 'K100' }, { number: 'K170' }, { number: 'K300' }])
})
