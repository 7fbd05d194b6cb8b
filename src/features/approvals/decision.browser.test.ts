/*
 * Opens decision sheets from an action bar in a browser and checks what they keep when they are
 * closed or when sending fails. The first test uses a record whose state changes as the decision
 * is sent. The second compares the signatures of a reviewer and a customer.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { open } from '@/navigation/stack'
import { useActions } from '@/ui/records/actions'
import ActionBar from '@/ui/records/ActionBar.vue'
import { useRecord } from '@/ui/records/record'
import RecordView from '@/ui/records/RecordView.vue'
import { decides } from './decision'

// Spying keeps the real navigation, but lets the second test replace `open`.
vi.mock('@/navigation/stack', { spy: true })

interface Order {
  state: string
}

test('a typed opinion survives a tap beside the sheet, and stays visible if a colleague was faster', async () => {
  stored.using = []
  let state = '待审核'
  // Plays the faster colleague: the decision fails with code 0, and a reload now gives a state for
  // which `waits` is false, so the action is no longer offered.
  const send = vi.fn(async () => {
    state = '已审核'
    return { code: 0, msg: '订单已被审核', data: null }
  })
  const waits = (order: Order) => order.state === '待审核'
  const run = decides<Order>(() => ({ title: '审核回执', advice: 'to refuse', send }))
  mount({
    setup() {
      const record = useRecord(async () => ({ code: 1, msg: '', data: { state } }))
      const tools = useActions(['order', 1], record)
      const actions = [{ text: '审核', offered: waits, run }]
      const bar = ({ data }: { data: Order }) => h(ActionBar<Order>, { subject: data, actions, tools })
      return () => h(RecordView<Order>, { record }, { default: bar })
    },
  })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const opinion = page.getByPlaceholder('请输入审核意见')
  await userEvent.click(button('审核'))
  await userEvent.fill(opinion, '缺少照片')
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  await userEvent.click(button('关闭'))
  await expect.element(opinion).not.toBeVisible()
  await userEvent.click(button('审核'))
  await userEvent.click(button('继续填写'))
  await expect.element(opinion).toHaveValue('缺少照片')
  // A refusal needs an opinion here, so the restored text is what lets it be sent.
  await userEvent.click(button('拒绝'))
  await expect.element(page.getByText('订单已被审核')).toBeVisible()
  await expect.element(page.getByText('记录状态已变更，请关闭后重新查看')).toBeVisible()
  await expect.element(opinion).toHaveValue('缺少照片')
  expect(send).toHaveBeenCalledOnce()
})

// `kept` is the number of signature images expected at the end. It also goes into the key for
// `useActions`, so that the two cases use different ones.
test.each([
  ["a reviewer's signature is kept", {}, 1],
  ["a customer's signature is not, as the price may change", { byCustomer: true } as const, 0],
])('when a sheet is opened again, %s', async (_, more, kept) => {
  stored.can_upload_file = 1
  // Takes the place of the signature page and returns the address of an image at once.
  vi.mocked(open).mockResolvedValue({ sign_url: 'http://files.demo/sign/1.svg' })
  const run = decides<object>(() => ({ title: '确认报价', sign: 'always', send: vi.fn(), ...more }))
  mount({
    setup() {
      const tools = useActions(['quote', kept], { reload: () => {} })
      return () => h(ActionBar<object>, { subject: {}, actions: [{ text: '确认', run }], tools })
    },
  })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await userEvent.click(button('确认'))
  await userEvent.click(button('签名'))
  await expect.element(page.getByAltText('已签名')).toBeVisible()
  await userEvent.click(button('关闭'))
  await userEvent.click(button('确认'))
  if (kept) await userEvent.click(button('继续填写'))
  // Waits for the reopened sheet first, because the count below is taken at once and would also be
  // 0 without a sheet.
  await expect.element(button('签名')).toBeVisible()
  expect(page.getByAltText('已签名').elements()).toHaveLength(kept)
})
