import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { type Component, createApp, h, nextTick, reactive } from 'vue'
import ApprovalPopup from '@/features/approvals/ApprovalPopup.vue'
import orderSequenceLiang from '@/features/stock/orderSequenceLiang.vue'
import { currentPage, pageKey, startStack } from '@/navigation/stack'
import { scan } from '@/platform/scanner'
import { askText, confirm } from '@/ui/dialogs'
import morePopup from './morePopup.vue'
import { pickMany } from './pick'
import singlePopup from './singlePopup.vue'

vi.mock('@/platform/scanner')

startStack()
const { onBack } = currentPage.value!

let leave = () => {}
beforeEach(() => leave())

/** Places a picker on the page; what it emits is noted in `told`. */
function place<Exposed>(picker: unknown, given: Record<string, unknown> = {}, events: string[] = []) {
  const told: unknown[] = []
  const props = reactive(given)
  const listeners = Object.fromEntries(events.map(name => [`on${name}`, (...sent: unknown[]) => told.push(...sent)]))
  let exposed: unknown
  const render = () => h(picker as Component, { ...props, ...listeners, ref: (found: unknown) => (exposed = found) })
  const app = createApp({ render }).provide(pageKey, currentPage.value!)
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
  return { picker: exposed as Exposed, props, told }
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const tap = (name: string | RegExp) => userEvent.click(button(name))
const marked = () => [...document.querySelectorAll('[aria-pressed=true]')].map(row => row.textContent?.trim())

interface Picker {
  open(): void
  close(): void
  PageProcesslist(rows: object[]): void
  UPdefaultIndex(): void
}

const pumps = [
  { id: 1, name: '水泵' },
  { id: 2, name: '风机' },
  { id: 3, name: '水箱', is_disabled: 1 },
]

test('marks outlive a search and a closed sheet, until the page replaces them', async () => {
  const { picker, props, told } = place<Picker>(
    morePopup,
    { title: '设备', search: true, list: pumps, defaultList: [2, 3] },
    ['ClickYes'],
  )
  picker.open()
  await tap('水泵')
  await userEvent.fill(page.getByRole('searchbox'), '水')
  expect(marked()).toEqual(['水泵', '风机', '水箱'])
  await tap('搜索')
  expect(marked()).toEqual(['水泵', '水箱'])

  onBack.at(-1)!()
  await expect.element(button('确定')).not.toBeInTheDocument()
  expect(onBack).toEqual([])
  picker.open()
  await tap('确定')
  expect(told).toMatchObject([[{ id: 1 }, { id: 2 }, { id: 3 }]])
  props.defaultList = [2]
  await nextTick()
  expect(marked()).toEqual(['风机'])
})

test('a tree hands over ids and names in its order', async () => {
  const list = [{ id: 1, name: '制冷', is_disabled: 0, children: [{ id: 5, name: '漏氟', is_disabled: 0 }] }]
  const { picker, told } = place<Picker>(morePopup, { list, childrenShow: true, defaultList: [1] }, ['ClickYes'])
  picker.open()
  await tap('展开')
  await tap('漏氟')
  await tap('确定')
  expect(told).toEqual([{ idList: [1, 5], nameList: ['制冷', '漏氟'] }])
})

test('of 5000 rows only those near the screen are drawn; the last one asks for more', async () => {
  const list = Array.from({ length: 5000 }, (_, id) => ({ id, name: `客户${id}` }))
  const onScrolltolower = vi.fn()
  const { picker } = place<Picker>(singlePopup, { list, search: true, onScrolltolower })
  picker.open()
  await expect.element(button('客户0')).toBeVisible()
  expect(document.querySelectorAll('.choice').length).toBeLessThan(200)
  expect(onScrolltolower).not.toHaveBeenCalled()
  await userEvent.fill(page.getByRole('searchbox'), '客户4999')
  await tap('搜索')
  await expect.element(button('客户4999')).toBeVisible()
  await vi.waitFor(() => expect(onScrolltolower).toHaveBeenCalledOnce())
})

test('one choice: marked by place or id at first, and by place alone when told anew', async () => {
  const list = [{ id: '2' }, { id: 7 }, { id: 8 }].map(row => ({ ...row, name: `渠道${row.id}` }))
  const { picker, told } = place<Picker>(singlePopup, { list, defaultIndex: 2 }, ['ClickItem'])
  picker.open()
  await expect.element(button('渠道7')).toBeVisible()
  expect(marked()).toEqual(['渠道2', '渠道8'])
  picker.PageProcesslist([{ id: 2, name: '后来' }])
  picker.UPdefaultIndex()
  await nextTick()
  expect(marked()).toEqual(['渠道8'])
  await tap('后来')
  expect(marked()).toEqual(['后来'])
  expect(told).toEqual([{ id: 2, name: '后来' }])
})

test('chosen approvers stay chosen while others are searched for; a step for one takes one', async () => {
  const wang = { id: 1, name: '王海波' }
  const liu = { id: 2, name: '刘志强' }
  const onKeyword = () => (props.list = [liu])
  const { picker, props, told } = place<Picker>(ApprovalPopup, { list: [wang], onKeyword }, ['Update'])
  picker.open()
  await userEvent.fill(page.getByRole('searchbox'), '刘')
  await tap(/王海波/)
  await tap(/刘志强/)
  await tap('确定')
  expect(told).toEqual([[wang, liu]])

  props.present_node = { approval_multiple: '2' }
  props.list = [wang, liu]
  picker.open()
  await tap(/王海波/)
  await tap(/王海波/)
  await tap('确定')
  expect(told[1]).toEqual([wang])
})

interface Serials {
  xlhShow(line: { liangArr?: string[] }): void
  xlhShow_Select(stock: { liangArr_Select: { serial_num: string }[]; type: boolean }): void
}

test('serial numbers are typed, scanned and chosen; none may be blank', async () => {
  const { picker, told } = place<Serials>(orderSequenceLiang, {}, ['YesSerialEmit'])
  picker.xlhShow({ liangArr: ['A1'] })
  vi.mocked(scan).mockResolvedValueOnce(undefined).mockResolvedValueOnce('B2')
  await tap('扫码')
  await tap('扫码')
  picker.xlhShow_Select({ liangArr_Select: [{ serial_num: 'A1' }, { serial_num: 'C3' }], type: true })
  picker.xlhShow_Select({ liangArr_Select: [{ serial_num: 'D4' }], type: false })
  await tap('D4')
  expect(marked()).toEqual(['D4'])
  await userEvent.click(button('确定').last())
  await tap('添加')
  await userEvent.keyboard('  ')
  await tap('确定')
  expect(told).toEqual([])
  await userEvent.fill(page.getByRole('textbox').last(), ' E5')
  await tap('确定')
  expect(told).toEqual([{ serial_arr: ['A1', 'B2', 'D4', ' E5'] }])
})

test('rows chosen on other pages of the server stay chosen', async () => {
  const fetch = async (pageNumber: number, text: string) => ({
    ...{ code: 1, msg: '' },
    data: pageNumber === 1 ? pumps.filter(({ name }) => name.includes(text)) : [],
  })
  const chosen = pickMany([{ id: 9, name: '锅炉' }], { title: '设备', fetch })
  await userEvent.fill(page.getByRole('searchbox'), '风')
  await tap('搜索')
  await expect.element(button('水泵')).not.toBeInTheDocument()
  await tap('风机')
  await tap('确定')
  expect(await chosen).toEqual([{ id: 9, name: '锅炉' }, pumps[1]])
})

test('a question left open is a no, and a text stays until it is accepted', async () => {
  const answer = confirm('确认吗？')
  await expect.element(page.getByText('确认吗？')).toBeVisible()
  dispatchEvent(new PopStateEvent('popstate'))
  expect(await answer).toBe(false)

  const send = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  const check = (text: string) => (text.length < 2 ? '太短' : undefined)
  const text = askText({ title: '原因', check, send })
  await userEvent.fill(page.getByRole('textbox'), '缺')
  await tap('确认')
  await expect.element(page.getByText('太短')).toBeVisible()
  await userEvent.type(page.getByRole('textbox'), '件')
  await tap('确认')
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
  await tap('确认')
  expect(await text).toBe('缺件')
  expect(send.mock.calls).toEqual([['缺件'], ['缺件']])
})
