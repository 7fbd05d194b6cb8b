/*
 * Opens a stored document on each page, sends it without editing anything, and compares the
 * request with what was loaded. The endpoints that load and send documents are mocked, while the
 * login is not. Each row of the table names the page, the document's type, the request to expect
 * and the taps that trigger it, so one test body serves them all.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Component } from 'vue'
import { login } from '@/api/endpoints/login'
import {
  addSpareStockOutboundLog,
  type DocumentLine,
  getSpareStockOutboundLog,
  shenhe_update_status,
  spare_shenhe_detail,
  update_apply_stock_data,
} from '@/api/endpoints/spare'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import applyinfo from './pages/application/spare/apply/applyinfo.vue'
import outboundlog from './pages/application/spare/apply/outboundlog.vue'
import myback from './pages/application/spare/my/myback.vue'
import addIn from './pages/application/spare/stock/addIn.vue'

// The other exports stay real; only these five are replaced.
vi.mock('@/api/endpoints/spare', async load => ({
  ...(await load<object>()),
  spare_shenhe_detail: vi.fn(),
  getSpareStockOutboundLog: vi.fn(),
  shenhe_update_status: vi.fn(),
  addSpareStockOutboundLog: vi.fn(),
  update_apply_stock_data: vi.fn(),
}))

beforeAll(async () => {
  const { token, user } = (await login({ username: 'diaodu', password: 'demo1234' })).data
  // Gives the user the right to review, which the review and issue pages depend on.
  Object.assign(stored, { user_token: token, user, using: [{ name: 'spare', operation: 'shenhe' }] })
})

const line = (id: number, more: Partial<DocumentLine>): DocumentLine => ({
  id,
  spare_id: id,
  spare: { id, spare_name: `物料${id}`, spare_code: `W${id}`, money: 5 },
  store_id: 1,
  store_name: '中心仓',
  staff_id: 3,
  staff_name: '王海波',
  num: 0,
  huaijian_num: 0,
  stock: 8,
  huaijian_stock: 1,
  user_stock: { stock: 8, huaijian_stock: 1 },
  ...more,
})

/** Valid lines that look like mistakes: more than in stock, only damaged pieces, and serial numbers for only some. */
const detail_data = [
  line(1, { num: '20' }),
  line(2, { huaijian_num: 2, huaijian_serial_nums: 'd1,d2', huaijian_serial_imgs: 'd1.png,' }),
  line(3, { num: 3, serial_nums: 'a1,a2', remark: '急用' }),
]
/**
 * Position i in every list belongs to `detail_data[i]`. The text '20' is expected as a number, and
 * quantities above the stock of 8 must not be lowered.
 */
const counts = { nums: [20, 0, 3], huaijian_num: [0, 2, 0], store_ids: [1, 1, 1] }
/**
 * The comma-separated texts become lists, with an empty one for a line without numbers. The third
 * line keeps 3 pieces with only two numbers.
 */
const serials = { spare_serial_arr: [[], [], ['a1', 'a2']], spare_huaijian_serial_arr: [[], ['d1', 'd2'], []] }
/** All requested pieces are issued. The server checks the stock. */
const issued = {
  outbound_nums: [20, 0, 3],
  outbound_serial_arr: [[], [], ['a1', 'a2']],
  huaijian_outbound_nums: [0, 2, 0],
  huaijian_outbound_serial_arr: [[], ['d1', 'd2'], []],
}
/**
 * Needed one by one because the requests differ: a return sends the damaged quantities as
 * `huaijian_nums`, a review as `huaijian_num`.
 */
const { nums, huaijian_num, store_ids } = counts

const tap = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).last())
const agree = async () => {
  await tap('审核')
  await tap('同意')
}
const save = () => tap('保存')

// Only the reviews of types 2 and 5 also send the quantities issued; types 1 and 6 send just the
// requested ones.
test.each<[string, Component, object, number, typeof shenhe_update_status, () => unknown, object]>([
  ['a review of stock in', applyinfo, {}, 1, shenhe_update_status, agree, { ...counts, ...serials }],
  ['a review of stock out', applyinfo, {}, 2, shenhe_update_status, agree, { ...counts, ...serials, ...issued }],
  ['a review of a draw', applyinfo, {}, 5, shenhe_update_status, agree, { ...counts, ...serials, ...issued }],
  ['a review of a return', applyinfo, {}, 6, shenhe_update_status, agree, { ...counts, ...serials }],
  ['a further step', outboundlog, {}, 2, addSpareStockOutboundLog, () => tap('出库'), { store_ids, ...issued }],
  ['a draw', addIn, { type: '11' }, 5, update_apply_stock_data, save, { nums, store_ids }],
  ['a return', myback, { type: '6' }, 6, update_apply_stock_data, save, { nums, huaijian_nums: huaijian_num }],
])('%s is sent unchanged after opening', async (_, component, props, type, sends, send, expected) => {
  const is_all_outbound = sends === addSpareStockOutboundLog ? 3 : 0
  const document = { id: 9, order_sn: 'D9', type, is_all_outbound, create_time: '', manager_name: '', detail_data }
  const status = is_all_outbound ? 1 : 0
  const data = { ...document, status, store_id: 1, store_name: '中心仓', self_field_list: [] }
  vi.mocked(spare_shenhe_detail).mockResolvedValue({ code: 1, msg: '', data })
  vi.mocked(getSpareStockOutboundLog).mockResolvedValue({ code: 1, msg: '', data: { list: [] } })
  // Four rows share `shenhe_update_status`, so without the reset `calls[0]` would still be the
  // request of an earlier row.
  vi.mocked(sends).mockReset().mockResolvedValue({ code: 0, msg: '收到', data: null })
  mount(component, { id: '9', ...props })
  // The last line is visible only once the document has loaded; sending earlier would test an
  // empty page.
  await expect.element(page.getByText('物料3')).toBeVisible()
  await send()
  await vi.waitFor(() => expect(sends).toHaveBeenCalled())
  // Further fields are allowed, but each listed array must match in length and order.
  expect(vi.mocked(sends).mock.calls[0]![0]).toMatchObject(expected)
})
