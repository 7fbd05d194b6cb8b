/*
 * Checks how an order is dispatched to engineers: what the page sends, when it asks first, and
 * whom it shows. Most of the work goes through real endpoint calls, with a spy on fetch that
 * filters the dispatch requests by the end of their address. Tests that wait for the page to close
 * first open its route on the stack, since the component is mounted separately, and the promise
 * from `open` resolves once a successful save has left that route.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import { order_list, order_zhipai as dispatch } from '@/api/endpoints/order'
import { order_detail } from '@/api/endpoints/order_detail'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { takeNote } from '@/navigation/notes'
import { currentPage, open } from '@/navigation/stack'
import { confirmReassignment } from './confirmReassignment'
import order_zhipai from './order_zhipai.vue'

test('a refusal keeps the choices, and a double tap dispatches once', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const [order] = (await order_list({ page: 1, pageSize: 10, status: 2 })).data.list
  const fetch = vi.spyOn(globalThis, 'fetch')
  // Reads the recorded calls anew each time and keeps the bodies of dispatches whose first id is
  // this order.
  const sent = () =>
    fetch.mock.calls
      .filter(([url]) => String(url).endsWith('/zhuanpai'))
      .map(([, init]) => JSON.parse(init!.body as string))
      .filter(({ id }) => id[0] === String(order!.id))

  const closed = open('pages/order/order_zhipai', { order_id: order!.id })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_zhipai'))
  // Engineers 3 and 4 start as coworkers, and nobody is in charge yet.
  mount(order_zhipai, { order_id: String(order!.id), xietong_man_ids: '3,4', order_remark: '带梯子' })

  const save = page.getByRole('button', { name: '保存' })
  await userEvent.click(page.getByRole('radio', { name: '中' }))
  // No engineer is in charge, so this request is refused. The remark, the priority and the
  // coworkers must survive it.
  await userEvent.click(save)
  await expect.element(page.getByText('请选择维修人员')).toBeVisible()

  // The first engineer was a coworker and becomes the one in charge.
  const [assign, help] = ['指派', '协同'].map(name => page.getByRole('button', { name }).first())
  await userEvent.click(assign!)
  // The engineer in charge cannot be a coworker of the same order as well.
  await expect.element(help!).toBeDisabled()
  ;(save.element() as HTMLElement).click()
  ;(save.element() as HTMLElement).click()
  await closed
  const body = { id: [String(order!.id)], priority: '2', other_price: '', order_remark: '带梯子' }
  // The first body is the refused attempt. In the second, engineer 3 has moved from the coworkers
  // to `repair_man_id`, which leaves [4]. A third entry would mean that the double tap dispatched
  // twice.
  expect(sent()).toEqual([
    { ...body, repair_man_id: '', xietong_man_ids: [3, 4] },
    { ...body, repair_man_id: 3, xietong_man_ids: [4] },
  ])
  // The note left behind tells another page to reload.
  expect(takeNote('need_reload1')).toBe(true)
})

test('an order dispatched by a colleague meanwhile is reassigned only after confirmation', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const [order] = (await order_list({ page: 1, pageSize: 10, status: 2 })).data.list
  const closed = open('pages/order/order_zhipai', { order_id: order!.id })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_zhipai'))
  mount(order_zhipai, { order_id: String(order!.id) })
  await userEvent.click(page.getByRole('button', { name: '指派' }).first())
  // Sent past the page after it was mounted, so what the page knows about the order is now out of
  // date.
  await dispatch({ id: [order!.id], repair_man_id: 4 })
  // Clearing drops calls recorded earlier, including the colleague's dispatch if fetch was already
  // spied on.
  const fetch = vi.spyOn(globalThis, 'fetch').mockClear()
  const sent = () => fetch.mock.calls.filter(([url]) => String(url).endsWith('/zhuanpai'))

  await userEvent.click(page.getByRole('button', { name: '保存' }))
  await userEvent.click(page.getByRole('button', { name: '取消' }))
  // Cancelling sends nothing, yet the page stays usable for the second attempt below.
  expect(sent()).toHaveLength(0)
  await userEvent.click(page.getByRole('button', { name: '保存' }))
  await userEvent.click(page.getByRole('button', { name: '确认' }))
  await closed
  expect(sent()).toHaveLength(1)
})

test('a coworker who has left the company is shown and can be removed', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const { list } = (await order_list({ page: 1, pageSize: 200, status: 0 })).data
  const { id, repair_man_id } = list.find(({ xietong_man_list }) => xietong_man_list?.includes('谭志明'))!
  const closed = open('pages/order/order_zhipai', { order_id: id })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_zhipai'))
  // The id 90 belongs to the coworker who has left; tapping his name removes him and leaves 10.
  mount(order_zhipai, { order_id: String(id), repair_man_id: String(repair_man_id), xietong_man_ids: '10,90' })
  await userEvent.click(page.getByRole('button', { name: '谭志明' }))
  await userEvent.click(page.getByRole('button', { name: '保存' }))
  await closed
  const { coordination_data } = (await order_detail({ id })).data
  // toMatchObject also compares the length of arrays, so a second coworker would fail here.
  expect(coordination_data).toMatchObject([{ repair_man_id: 10 }])
})

test('an engineer further down the list is named', async () => {
  stored.user_token = (await login({ username: 'diaodu', password: 'demo1234' })).data.token
  const { list } = (await order_list({ page: 1, pageSize: 200, status: 0 })).data
  const { id, repair_man_id, repair_man_name } = list.find(order => Number(order.repair_man_id) > 13)!
  // Only the id is passed in, so the page has to find the name itself.
  mount(order_zhipai, { order_id: String(id), repair_man_id: String(repair_man_id) })
  const save = page.getByRole('button', { name: '保存' })
  await vi.waitFor(() => expect(save.element().parentElement).toHaveTextContent(repair_man_name!))
})

test('an order can be dispatched without the right to read it', async () => {
  // Only the next fetch gets this refusal, which stands for the attempt to read the order. Without
  // its data there is nothing to ask about, and the dispatch may go on.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({ code: 0, msg: '没有权限', data: null }))
  expect(await confirmReassignment(1, undefined, 3)).toBe(true)
})
