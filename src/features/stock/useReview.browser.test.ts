/*
 * Plays through a review and a step of issue in the browser, with the server's document replaced
 * between taps to imitate a colleague's changes. `serve` sets the document that the next load
 * returns, the mocked requests record what is sent, and `tap` presses buttons. The tests share
 * `type` and `stored`, and nothing resets them, so later tests run with what earlier ones have
 * set.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { documentTypes } from '@/api/endpoints/documentTypes'
import { login } from '@/api/endpoints/login'
import {
  addSpareStockOutboundLog,
  type DocumentLine,
  getSpareStockOutboundLog,
  shenhe_update_status,
  spare_shenhe_detail,
} from '@/api/endpoints/spare'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import applyinfo from './pages/application/spare/apply/applyinfo.vue'
import outboundlog from './pages/application/spare/apply/outboundlog.vue'
import detail from './pages/application/spare/inout/detail.vue'

vi.mock('@/api/endpoints/spare', async load => ({
  ...(await load<object>()),
  spare_shenhe_detail: vi.fn(),
  getSpareStockOutboundLog: vi.fn(async () => ({ code: 1, msg: '', data: { list: [] } })),
  shenhe_update_status: vi.fn(),
  addSpareStockOutboundLog: vi.fn(),
}))

beforeAll(async () => {
  const { token, user } = (await login({ username: 'diaodu', password: 'demo1234' })).data
  Object.assign(stored, { user_token: token, user, using: [{ name: 'spare', operation: 'shenhe' }] })
})

const line = (id: number, spare_id: number, more: Partial<DocumentLine>): DocumentLine => ({
  id,
  spare_id,
  spare: { id: spare_id, spare_name: `物料${spare_id}`, spare_code: `W${spare_id}` },
  store_id: 1,
  store_name: '中心仓',
  num: 5,
  huaijian_num: 0,
  stock: 8,
  ...more,
})
/**
 * Read when `serve` is called. The test about a change of store sets it to a stock-out, which then
 * holds for all tests after it.
 */
let type = 1
const serve = (...detail_data: DocumentLine[]) =>
  vi.mocked(spare_shenhe_detail).mockResolvedValue({
    code: 1,
    msg: '',
    data: { id: 9, order_sn: 'D9', type, status: 0, create_time: '', manager_name: '', detail_data },
  })

/**
 * Takes the last match, since a dialog can repeat the name of a button on the page behind it.
 */
const tap = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name, exact: true }).last())

test('changes by a colleague are shown before approval, and the reviewer keeps his own', async () => {
  serve(line(1, 1, {}), line(2, 2, { num: 1, serial_nums: 'a1' }), line(3, 3, {}))
  vi.mocked(shenhe_update_status).mockResolvedValue({ code: 1, msg: '审核通过', data: null })
  mount(applyinfo, { id: '9' })
  // Changes the first and third line from 5 to 4; the second keeps its serial number a1.
  for (const place of [0, 2]) {
    const count = page.getByRole('spinbutton', { name: '良品' }).nth(place)
    await userEvent.fill(count, '4')
    // Leaves the field, so that the typed value is committed.
    await userEvent.tab()
  }

  await tap('审核')
  serve(line(1, 1, { stock: 66 }), line(2, 2, { num: 1, serial_nums: 'a2', serial_imgs: 'a2.png?1' }), line(3, 7, {}))
  await tap('同意')
  await expect.element(page.getByText('物料已变更')).toBeVisible()
  await expect.element(page.getByText('物料7')).toBeVisible()
  await expect.element(page.getByText('66')).toBeVisible()
  await tap('同意')
  await tap('关闭')
  // As long as there are changes that the reviewer has not seen, agreeing only shows them.
  expect(shenhe_update_status).not.toHaveBeenCalled()

  // A photo that has only a new signature in its address is no change.
  await tap('审核')
  serve(line(1, 1, { stock: 3 }), line(2, 2, { num: 1, serial_nums: 'a2', serial_imgs: 'a2.png?2' }), line(3, 7, {}))
  await tap('同意')
  await vi.waitFor(() => expect(shenhe_update_status).toHaveBeenCalledOnce())
  expect(vi.mocked(shenhe_update_status).mock.lastCall![0]).toMatchObject({
    spare_ids: [1, 2, 7],
    nums: [4, 1, 5],
    spare_serial_arr: [[], ['a2'], []],
  })
})

test('the last serial number of a line can be replaced, but not removed', async () => {
  serve(line(1, 1, { num: 1, serial_nums: 'a1' }))
  mount(applyinfo, { id: '9' })
  await tap(/^1 ?序列号$/)
  await tap('删除')
  await tap('确定')
  await expect.element(page.getByText('数量不能再少了')).toBeVisible()
  await tap('添加')
  await userEvent.fill(page.getByPlaceholder('请录入物料序列号'), 'a2')
  await tap('确定')
  // The count is still 1, so a2 has taken the place of a1.
  await expect.element(page.getByRole('button', { name: /^1 ?序列号$/ })).toBeVisible()
})

test('removing the reviewer’s serial number restores the previous quantity', async () => {
  serve(line(1, 1, {}))
  mount(applyinfo, { id: '9' })
  const count = page.getByRole('spinbutton', { name: '良品' })
  await userEvent.click(page.getByRole('button', { name: '序列号' }).first())
  await tap('添加')
  await userEvent.fill(page.getByPlaceholder('请录入物料序列号'), 'a1')
  await tap('确定')
  // The quantity follows the serial numbers: one number turns 5 into 1, and without any the 5
  // returns.
  await expect.element(count).toHaveValue('1')
  await tap(/^1 ?序列号$/)
  await tap('删除')
  await tap('确定')
  await expect.element(count).toHaveValue('5')
})

test('a reviewer who may not know cost prices sees only the one that he has typed', async () => {
  serve(line(1, 1, { cost_price: 58 }), line(2, 2, { cost_price: 145 }))
  mount(applyinfo, { id: '9' })
  await userEvent.click(page.getByRole('button', { name: '修改价格' }).first())
  await expect.element(page.getByPlaceholder('请输入价格')).toHaveValue('')
  await userEvent.fill(page.getByPlaceholder('请输入价格'), '61.5')
  await tap('确认')
  // The locator must match a single element, so this also fails if the cost price of the second
  // line is shown.
  await expect.element(page.getByText('￥')).toHaveTextContent('￥61.50')
})

test('after a change of store, removing the new serial number restores the requested quantity', async () => {
  type = documentTypes.stockOut
  serve(line(1, 1, { num: 2, serial_nums: 'a1,a2' }))
  mount(applyinfo, { id: '9' })
  await tap('选择仓库')
  await tap(/^白云分仓/)
  await expect.element(page.getByRole('article').getByText('白云分仓')).toBeVisible()
  // The exact name has no count: a1 and a2 were dropped with the old store.
  await userEvent.click(page.getByRole('button', { name: '序列号', exact: true }).first())
  await tap('添加')
  await userEvent.fill(page.getByPlaceholder('请录入物料序列号'), 'b1')
  await tap('确定')
  // The first button has the requested pieces; the one below, those to issue now.
  await userEvent.click(page.getByRole('button', { name: /^1 ?序列号$/ }).first())
  await tap('删除')
  await tap('确定')
  await expect.element(page.getByRole('spinbutton', { name: '申请良品' })).toHaveValue('2')
})

test('a colleague’s step leaves the quantities that the user has chosen', async () => {
  serve(line(1, 1, {}), line(2, 2, {}))
  mount(outboundlog, { id: '9' })
  const counts = page.getByRole('spinbutton', { name: '本次良品' })
  await userEvent.fill(counts.first(), '1')
  await userEvent.tab()
  const step = [1, 2].map(spare_id => ({ spare_id, num: 2, huaijian_num: 0 }))
  // Queued once the fields are on screen, so it answers the next reading of the log, after the
  // refused request.
  vi.mocked(getSpareStockOutboundLog).mockResolvedValueOnce({
    code: 1,
    msg: '',
    data: { list: [{ action_user_name: '', date_time: '', list: step }] },
  })
  vi.mocked(addSpareStockOutboundLog).mockResolvedValue({ code: 0, msg: '待出库数量只有3', data: null })
  await tap('出库')
  // 5 requested less the colleague's 2 leaves 3. The first line's 1 still fits into that and
  // stays.
  await expect.element(counts.last()).toHaveValue('3')
  await expect.element(counts.first()).toHaveValue('1')
})

test('without the right to review, quantities to issue are read-only', async () => {
  stored.using = []
  serve(line(1, 1, {}))
  mount(outboundlog, { id: '9' })
  await expect.element(page.getByText('本次良品')).toBeVisible()
  // `query` doesn't wait, so the text above must be visible first; on a page still loading this
  // would pass for nothing.
  expect(page.getByRole('spinbutton').query()).toBeNull()
})

test('a user who may not read the log sees the document, but can’t issue it', async () => {
  serve(line(1, 1, {}))
  const refusal = { code: 0, msg: '没有权限', data: { list: [] } }
  // One refusal for each of the two pages mounted below.
  vi.mocked(getSpareStockOutboundLog).mockResolvedValueOnce(refusal).mockResolvedValueOnce(refusal)
  mount(detail, { id: '9' })
  await expect.element(page.getByText('物料1')).toBeVisible()
  mount(outboundlog, { id: '9' })
  await expect.element(page.getByText('没有权限')).toBeVisible()
})
