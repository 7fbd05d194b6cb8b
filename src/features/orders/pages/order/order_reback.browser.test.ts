/*
 * Runs the receipt page in a signed-in session and checks that it asks before overwriting a
 * receipt that arrived after the page was opened. The test submits the competing receipt itself
 * through the same endpoint, then saves on the page twice and expects a different question each
 * time.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { login } from '@/api/endpoints/login'
import { order_huizhi } from '@/api/endpoints/order_detail'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { nameOf, remember } from '@/ui/work'
import OrderReback from './order_reback.vue'

// The spy keeps the real endpoint working and only records its calls.
vi.mock('@/api/endpoints/order_detail', { spy: true })

test('a receipt that a colleague has submitted meanwhile is replaced only after confirmation', async () => {
  const order_id = '126'
  const { token, user } = (await login({ username: 'wang', password: 'demo1234' })).data
  Object.assign(stored, { user_token: token, user })
  mount(OrderReback, { order_id, huizhi: '1' })
  await userEvent.fill(page.getByRole('textbox', { name: '处理说明' }), '已换电容')
  const others = await order_huizhi({
    order_id,
    repair_content: '已清洗',
    complete_pic: ['http://files.demo/photo/1.svg'],
    sign_img: 'http://files.demo/sign/1.svg',
    receipt_more: [{ field: 'jieguo', field_val: '已修复' }],
  })
  expect(others.msg).toBe('提交回执成功')

  const save = () => userEvent.click(page.getByRole('button', { name: '施工存档' }))
  const question = page.getByText('订单已有回执，确定要替换吗？')
  await save()
  await expect.element(question).toBeVisible()
  await userEvent.click(page.getByRole('button', { name: '取消' }))
  await expect.element(question).not.toBeInTheDocument()

  // It may be the user's own, of which he is asked anyway.
  await remember(nameOf(['receipt', 'order', order_id]), { unanswered: true })
  await save()
  await expect.element(page.getByText(/上次提交的结果未知/)).toBeVisible()
  // The single call is the colleague's above, so neither attempt to save on the page has sent
  // anything.
  expect(order_huizhi).toHaveBeenCalledOnce()
})
