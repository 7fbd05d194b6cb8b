import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import type { Reply } from '@/api/request'
import { mount } from '@/navigation/mount'
import { currentPage, open } from '@/navigation/stack'
import { type Action, asks, sends, useActions } from './actions'
import ActionBar from './ActionBar.vue'
import { type Shown, useRecord } from './record'
import RecordView from './RecordView.vue'

interface Order {
  id: number
  state: string
}

const good = (data: unknown = null): Reply<never> => ({ code: 1, msg: '', data: data as never })
const refused = (msg: string): Reply<never> => ({ code: 0, msg, data: null as never })
const unheard = (msg: string): Reply<never> => ({ code: 0, msg, data: undefined as never })
const button = (name: string) => page.getByRole('button', { name, exact: true })

/** The page of one record. */
function show(fetch: () => Promise<Reply<Order>>, actions: Action<Order>[]) {
  const id = ref(1)
  let record!: Shown<Order>
  const { leave } = mount({
    setup() {
      record = useRecord(fetch, () => id.value)
      const tools = useActions(['order', 1], record)
      const content = ({ data }: { data: Order }) => [
        h('p', data.state),
        h(ActionBar<Order>, { subject: data, actions, tools }),
      ]
      return () => h(RecordView<Order>, { record }, { default: content })
    },
  })
  return { id, leave, record: () => record }
}

test('a record is asked for again when it did not come, and only the latest answer counts', async () => {
  const answers: ((reply: Reply<Order>) => void)[] = []
  const { id, record } = show(() => new Promise(answer => answers.push(answer)), [])
  answers[0]!(unheard('网络连接失败'))
  await userEvent.click(button('重新加载'))
  id.value = 2
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!(good({ id: 2, state: '待指派' }))
  await expect.element(page.getByText('待指派')).toBeVisible()
  answers[1]!(good({ id: 1, state: '已完成' }))
  await new Promise(requestAnimationFrame)
  expect(record().data?.id).toBe(2)

  // Who is not heard can still read; who is refused must not go on.
  void record().reload()
  answers[3]!(unheard('服务器响应超时'))
  await expect.element(page.getByText('服务器响应超时')).toBeVisible()
  await expect.element(page.getByText('待指派')).toBeVisible()
  void record().reload()
  answers[4]!(refused('订单已删除'))
  await expect.element(page.getByText('订单已删除')).toBeVisible()
  await expect.element(page.getByText('待指派')).not.toBeInTheDocument()
})

test('two taps send once, and after a refusal the buttons follow the record', async () => {
  let state = '待接单'
  const take = vi.fn(async () => {
    state = '已取消'
    return refused('订单已被取消')
  })
  const waits = ({ state }: Order) => state === '待接单'
  show(async () => good({ id: 1, state }), [{ text: '接单', offered: waits, run: sends(take) }])
  await expect.element(button('接单')).toBeVisible()
  const element = button('接单').element() as HTMLElement
  element.click()
  element.click()
  await expect.element(page.getByText('已取消')).toBeVisible()
  await expect.element(button('接单')).not.toBeInTheDocument()
  await expect.element(page.getByText('订单已被取消')).toBeVisible()
  expect(take).toHaveBeenCalledOnce()
})

test('a reason stays until the server took it', async () => {
  const cancel = vi.fn().mockResolvedValueOnce(unheard('网络连接失败')).mockResolvedValue(good())
  const run = asks<Order>('取消原因', (_, reason) => cancel(reason), '请输入取消原因')
  show(async () => good({ id: 1, state: '待接单' }), [{ text: '取消订单', run }])
  await userEvent.click(button('取消订单'))
  await userEvent.click(button('确认'))
  await expect.element(page.getByText('请输入取消原因')).toBeVisible()
  await userEvent.fill(page.getByRole('textbox'), '客户不在家')
  await userEvent.click(button('确认'))
  await expect.element(page.getByText('网络连接失败')).toBeVisible()
  await userEvent.click(button('确认'))
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
  expect(cancel.mock.calls).toEqual([['客户不在家'], ['客户不在家']])
})

test('what was sent without an answer is asked about before it is sent again, also after the app has ended', async () => {
  indexedDB.deleteDatabase('files')
  const rework = vi
    .fn()
    .mockResolvedValueOnce({ ...unheard('网络连接失败'), unheard: true })
    .mockResolvedValue(good())
  const actions: Action<Order>[] = [
    { text: '返修', run: sends(rework) },
    { text: '催单', run: sends(async () => good()) },
  ]
  const first = show(async () => good({ id: 1, state: '已完成' }), actions)
  await userEvent.click(button('返修'))
  await expect.element(page.getByText('没有收到服务器的答复，可能已经提交成功，请先核对')).toBeVisible()
  first.leave()

  show(async () => good({ id: 1, state: '已完成' }), actions)
  const question = page.getByText('上次提交没有收到服务器的答复，可能已经成功。确定要再次提交吗？')
  await userEvent.click(button('催单'))
  await expect.element(page.getByText('操作成功')).toBeVisible()
  await userEvent.click(button('返修'))
  await expect.element(question).toBeVisible()
  await userEvent.click(button('取消'))
  expect(rework).toHaveBeenCalledOnce()
  await userEvent.click(button('返修'))
  await userEvent.click(button('确认'))
  await vi.waitFor(() => expect(rework).toHaveBeenCalledTimes(2))
})

test('who has put a record out of his own sight reads how that ended, and the page closes', async () => {
  void open('pages/order/order_detail', { order_id: 1 })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_detail'))
  let mine = true
  async function refuse() {
    mine = false
    return { ...good(), msg: '已拒绝接单' }
  }
  const fetch = async () => (mine ? good({ id: 1, state: '待接单' }) : refused('订单不存在或您无权查看'))
  show(fetch, [{ text: '拒绝', run: sends(refuse) }])
  await userEvent.click(button('拒绝'))
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/index/index'))
  await expect.element(page.getByText('已拒绝接单')).toBeVisible()
})
