/*
 * Mounts `slefItem` with saved values of different field types and checks the text it shows and
 * what tapping it does. The platform calls for album, phone and documents are replaced by mocks,
 * so the tests see which value reaches them while nothing leaves the browser.
 */
import { type Locator, page } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import type { SavedValue } from '@/api/fields'
import { mount } from '@/navigation/mount'
import { saveToAlbum } from '@/platform/album'
import { callPhone } from '@/platform/call'
import { openDocument } from '@/platform/documents'
import slefItem from './slefItem.vue'

vi.mock('@/platform/album', () => ({ saveToAlbum: vi.fn(async () => 'saved') }))
vi.mock('@/platform/call', () => ({ callPhone: vi.fn() }))
// Only `openDocument` is replaced; the module's other exports stay real for the code that imports
// them.
vi.mock('@/platform/documents', async original => ({
  ...(await original<object>()),
  openDocument: vi.fn(async () => true),
}))

const show = (...fields: SavedValue[]) =>
  mount({ render: () => fields.map(self_field => h(slefItem, { self_field })) }).container

/**
 * Dispatches the click directly on the element, without the waiting and visibility checks of a
 * simulated user click, so the element must already exist.
 */
const click = (target: Locator) => (target.element() as HTMLElement).click()

const FILE = `${location.origin}/files/`

// The rows cover both namings of a saved value. Where `field_value` and `field_val` are both
// present, 'x' is expected and not 'old'. A file without a name is shown by the end of its address
// without the query, here 'b.zip'.
test.each<[string, SavedValue]>([
  ['选项B', { field_name: '选项', field: 'a', field_type: 'radio', field_val: 'B' }],
  ['新值x', { name: '新值', fieldType: 'text', field_value: 'x', field_val: 'old' }],
  ['多选甲、乙', { name: '多选', fieldType: 'checkbox', field_value: '甲,乙' }],
  ['多选甲、乙', { name: '多选', fieldType: 'checkbox', field_value: ['甲', '乙'], is_array: true }],
  ['时段1 ~ 2', { name: '时段', fieldType: 'datetimerange', field_value: ['1', '2'] }],
  ['时段', { name: '时段', fieldType: 'datetimerange', field_value: [] }],
  ['文本', { name: '文本', fieldType: 'text', field_value: ['x'], is_array: 1 }],
  [
    '附件合同.pdfb.zip',
    { name: '附件', fieldType: 'file', field_value: [{ url: 'a', name: '合同.pdf' }, `${FILE}b.zip?w=1`] },
  ],
])('%s', (text, field) => {
  // The comparison is exact, so an empty range must show its name and nothing else, not even a
  // separator.
  expect(show(field).textContent).toBe(text)
})

test('tapping calls numbers, opens files and photos, and saves videos', async () => {
  show(
    { name: '电话', fieldType: 'mobile', field_value: '13800138000' },
    { name: '附件', fieldType: 'file', field_value: `${FILE}a.pdf` },
    { name: '视频', fieldType: 'video', field_value: [{ url: `${FILE}a.mp4` }] },
    { name: '照片', fieldType: 'image', field_value: `${FILE}1.jpg,${FILE}2.jpg` },
  )
  click(page.getByRole('button', { name: '拨打电话' }))
  expect(callPhone).toHaveBeenCalledExactlyOnceWith('13800138000')
  click(page.getByText('a.pdf'))
  // The call may come after the click has returned, so it is polled for. The second argument may
  // be anything but null or undefined.
  await vi.waitFor(() => expect(openDocument).toHaveBeenCalledExactlyOnceWith(`${FILE}a.pdf`, expect.anything()))
  // `nth` counts from 0, so this taps the second photo, and the viewer has to open at '2 / 2'
  // rather than at the first.
  click(page.getByRole('button', { name: '查看照片' }).nth(1))
  await expect.element(page.getByText('2 / 2')).toBeVisible()
  click(page.getByText('2 / 2'))
  click(page.getByText('保存到本地'))
  // Checked without waiting, so the tap itself has to start the save. The success message depends
  // on the mock's 'saved' and appears later.
  expect(saveToAlbum).toHaveBeenCalledExactlyOnceWith(`${FILE}a.mp4`)
  await expect.element(page.getByText('保存成功')).toBeVisible()
})
