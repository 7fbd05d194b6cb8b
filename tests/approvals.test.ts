/*
 * Takes approvals of orders through the real pages, with each user on a separate page from
 * `signedIn`. `openApproval` and `tap` do what the approver sees, while `call` posts straight to
 * the demo server with the token of the page's user. The tests use `call` to find a suitable
 * order, to change data behind an open sheet and to read the outcome. The first test is one chain:
 * the refusal must precede the engineer's new receipt, and that receipt the second round of
 * approvals.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import type { Order } from '../src/api/endpoints/order_detail'
import { is } from '../src/api/flags'
import { useApp } from './app'

const app = useApp()

async function signedIn(username: string) {
  const page = await app.signedIn(username)
  await page.locator('nav').waitFor()
  return page
}

/** Calls the demo server as the user who is signed in on this page. */
const call = <Data>(page: Page, path: string, body: object): Promise<Data> =>
  page.evaluate(
    async ([path, body]) => {
      // The token is stored as JSON text, so it has to be parsed; sent as it stands, it would
      // still carry its quotation marks.
      const headers = { 'XX-Token': JSON.parse(localStorage.user_token), 'Content-Type': 'application/json' }
      const reply = await (await fetch(`/api/${path}`, { method: 'POST', headers, body })).json()
      // The reply has a result code of its own besides the HTTP status. `Number` accepts both 1
      // and '1'; any other code rejects the promise in the test, with the path in the message.
      if (Number(reply.code) !== 1) throw new Error(`${path}: ${reply.msg}`)
      return reply.data
    },
    [path, JSON.stringify(body)] as const,
  )

/**
 * Buttons of the same name can be on the page and on a sheet above it. `last` takes the visible
 * one that comes latest in the document, and `exact` keeps longer names out.
 */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().click()

/** Opens an order from the list of approvals, and from there its approval. */
async function openApproval(page: Page, order: Order) {
  await page.goto('/#/pages/application/examine/list')
  await page.locator('article:visible', { hasText: order.order_sn }).getByRole('button', { name: '查看' }).click()
  await tap(page, '审核')
  await page.getByRole('tab', { name: '审核节点' }).waitFor()
}

test('a receipt goes from one approver to the next, and starts again after a refusal', async () => {
  const dispatcher = await signedIn('diaodu')
  const waiting = await call<{ list: Order[] }>(dispatcher, 'repair/repair_order_show/index', { task_state: 10 })
  const { id } = waiting.list.find(({ receipt_shenhe }) => is(receipt_shenhe, 1))!
  const order = await call<Order>(dispatcher, 'repair/repair_order_show/detail', { id })

  // The typed comment survives a network failure, and is sent once.
  await openApproval(dispatcher, order)
  // The first attempt has no comment and must be turned down by the form itself, before the test
  // types one.
  await tap(dispatcher, '拒绝')
  await tap(dispatcher, '确定')
  await dispatcher.getByText('请输入拒绝审核意见').waitFor()
  await dispatcher.getByPlaceholder('请输入审核意见').fill('完工照片看不清铭牌')
  await dispatcher.context().setOffline(true)
  await tap(dispatcher, '确定')
  await dispatcher.getByText('网络连接失败').first().waitFor()
  await dispatcher.context().setOffline(false)
  // The comment is not typed again. Success here shows that it is still in the field, as an empty
  // one would bring back the request for a comment.
  await tap(dispatcher, '确定')
  await dispatcher.getByText('审核成功').waitFor()

  const engineer = await signedIn(order.repair_man_mobile!)
  await call(engineer, 'repair/repair_order/add_receipt_order', {
    order_id: id,
    repair_content: '已重拍铭牌',
    complete_pic: ['http://files.demo/photo/1.svg'],
    sign_img: 'http://files.demo/sign/1.svg',
    receipt_more: [{ field: 'jieguo', field_val: '已修复' }],
  })

  await openApproval(dispatcher, order)
  await tap(dispatcher, '同意')
  await tap(dispatcher, '确定')
  await dispatcher.getByText('审核成功').waitFor()

  const admin = await signedIn('admin')
  await openApproval(admin, order)
  await admin.getByRole('tab', { name: '审核节点' }).click()
  await admin.getByText('陈思远').filter({ visible: true }).waitFor()
  await tap(admin, '同意')
  // The approver must see changes made while the sheet was open.
  await call(dispatcher, 'repair/repair_order/update_order', { order_id: id, price: 4321 })
  await tap(admin, '确定')
  await admin.getByText('物料或费用已变更').waitFor()
  await tap(admin, '关闭')
  await tap(admin, '同意')
  await tap(admin, '确定')
  await admin.getByText('审核成功').waitFor()
  const { node_data } = await call<Order>(admin, 'repair/repair_order_show/detail', { id })
  expect(node_data?.node_data?.id).toBe('gdzf')

  // The refused approval is read-only.
  await admin.goto(`/#/pages/order/order_detail?order_id=${id}`)
  await admin.getByRole('tab', { name: '订单审核' }).click()
  await admin.locator('.card:visible', { hasText: '未通过' }).getByRole('button').last().click()
  await admin.getByText('审核未通过', { exact: true }).waitFor()
  // `count` does not wait, so the refused approval must be on screen first; otherwise 0 would also
  // be the result of a page that is still loading.
  expect(await admin.getByRole('button', { name: '同意' }).filter({ visible: true }).count()).toBe(0)
})

test('the slower of two approvers is told what the other has decided', async () => {
  const [admin, dispatcher] = await Promise.all([signedIn('admin'), signedIn('diaodu')])
  const { list } = await call<{ list: Order[] }>(admin, 'repair/repair_order_show/index', { task_state: 10 })
  const order = list.find(({ add_shenhe }) => is(add_shenhe, 1))!
  // Both sheets are open before either user confirms. The admin thus decides on a state that the
  // dispatcher's confirmation has made obsolete.
  for (const page of [admin, dispatcher]) {
    await openApproval(page, order)
    await tap(page, '同意')
  }
  await tap(dispatcher, '确定')
  await dispatcher.getByText('审核成功').waitFor()
  await tap(admin, '确定')
  await admin.getByText('该审核已结束：陈思远已同意').waitFor()
})
