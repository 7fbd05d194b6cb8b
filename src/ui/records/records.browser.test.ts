/*
 * Tests records, actions, lists and filters together, by mounting them in a browser and tapping
 * their buttons. `show` is the shared page: a record loads through `fetch`, and its data goes to
 * an `ActionBar` that works with the tools of `useActions`. Many tests play the server with a
 * `state` variable or a list of open promises: they change it, reload or tap, then wait for what
 * the user would see. Sent actions and drafts are remembered by the record's key, so a test that
 * returns to a record passes the same `number` twice; otherwise `show` picks a random one.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, test, vi } from 'vitest'
import { type Component, h, ref } from 'vue'
import type { Reply } from '@/api/request'
import { mount } from '@/navigation/mount'
import { stored } from '@/api/stored'
import { back, currentPage, markActed, open, replace } from '@/navigation/stack'
import SaveBar from '@/ui/forms/SaveBar.vue'
import { usePagedList } from '@/ui/lists/pagedList'
import { type Action, asks, confirms, sends, useActions } from './actions'
import ActionBar from './ActionBar.vue'
import ActionList from './ActionList.vue'
import type { Control, Values } from './filter'
import FilterButton from './FilterButton.vue'
import { type RecordState, useRecord } from './record'
import RecordView from './RecordView.vue'
import RowActions from './RowActions.vue'

interface Order {
  id: number
  state: string
}

/**
 * `null` is an answer without content, `undefined` is no answer: `reload` compares with
 * `undefined` to decide whether old data may stay.
 */
const good = (data: unknown = null): Reply<never> => ({ code: 1, msg: '', data: data as never })
const refused = (msg: string): Reply<never> => ({ code: 0, msg, data: null as never })
/**
 * Lacks the flag `unanswered`, which makes `submit` mark the page as acted even without success.
 * Tests that need this add the flag.
 */
const unanswered = (msg: string): Reply<never> => ({ code: 0, msg, data: undefined as never })
const button = (name: string) => page.getByRole('button', { name, exact: true })

// An empty list already counts as loaded rights, since `afterReload` only checks that
// `stored.using` is truthy. One test deletes it, so it is set again before each.
beforeEach(() => void (stored.using = []))

/** Mounts the page of a record. The phone remembers its actions by `number`. */
function show(fetch: () => Promise<Reply<Order>>, actions: Action<Order>[], number = Math.random()) {
  const id = ref(1)
  let record!: RecordState<Order>
  const { leave } = mount({
    setup() {
      // With a watched value, the first request goes out during setup, and a change of `id` sends
      // another.
      record = useRecord(fetch, () => id.value)
      const tools = useActions(['order', number], record)
      const content = ({ data }: { data: Order }) => [
        h('p', data.state),
        h(ActionBar<Order>, { subject: data, actions, tools }),
      ]
      return () => h(RecordView<Order>, { record }, { default: content })
    },
  })
  return { id, leave, record: () => record }
}

test('a record that fails to load can be reloaded, and only the latest reply counts', async () => {
  // Each request leaves its resolver here, so the test can answer them in any order.
  const answers: ((reply: Reply<Order>) => void)[] = []
  const { id, record } = show(() => new Promise(answer => answers.push(answer)), [])
  answers[0]!(unanswered('网络连接失败'))
  await userEvent.click(button('重新加载'))
  // Sends a third request while the second, from the tap, is still open.
  id.value = 2
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!(good({ id: 2, state: '待指派' }))
  await expect.element(page.getByText('待指派')).toBeVisible()
  // The second request is answered last. Its run number is 2 while the latest is 3, so `reload`
  // drops the reply.
  answers[1]!(good({ id: 1, state: '已完成' }))
  // Gives the late reply time to take effect, or else the check would pass too early.
  await new Promise(requestAnimationFrame)
  expect(record().data?.id).toBe(2)

  // Without an answer, old data stays readable; after a refusal it goes.
  void record().reload()
  // `reload` calls `fetch` before it first waits, so the resolver of the fourth request is already
  // in the list.
  answers[3]!(unanswered('服务器响应超时'))
  await expect.element(page.getByText('服务器响应超时')).toBeVisible()
  await expect.element(page.getByText('待指派')).toBeVisible()
  void record().reload()
  answers[4]!(refused('订单已删除'))
  await expect.element(page.getByText('订单已删除')).toBeVisible()
  await expect.element(page.getByText('待指派')).not.toBeInTheDocument()
  // `useActions` marked this record as the page's main one, so a refusal sets `isGone` even though
  // the record has a watched value.
  await expect.element(button('返回')).toBeVisible()
})

// Two ways to end up without data: the first function throws on missing rows, the second returns
// `undefined`, which `read` turns into an error although the code says success.
test.each<[string, (rows?: { name: string }[]) => string[] | undefined]>([
  ['fails', rows => rows!.map(({ name }) => name)],
  ['finds nothing', rows => rows?.map(({ name }) => name)],
])('if reading a reply %s, an error is shown, and the record can be reloaded', async (_, derive) => {
  // `read` logs the error, which is expected here.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let rows = undefined as { name: string }[] | undefined
  mount({
    setup() {
      const record = useRecord(async () => ({ code: 1, msg: '操作成功', data: derive(rows)! }))
      return () => h(RecordView<string[]>, { record }, { default: ({ data }: { data: string[] }) => data.join() })
    },
  })
  await expect.element(page.getByText('网络或服务器异常，请稍后重试')).toBeVisible()
  // `derive` reads `rows` at each request, so the retry finds the new value.
  rows = [{ name: '水泵' }]
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect.element(page.getByText('水泵')).toBeVisible()
})

test('a double tap sends once, and a refusal updates the buttons', async () => {
  let state = '待接单'
  // The refusal comes with a changed state, as if someone else had cancelled the order just
  // before.
  const take = vi.fn(async () => {
    state = '已取消'
    return refused('订单已被取消')
  })
  const waits = ({ state }: Order) => state === '待接单'
  show(async () => good({ id: 1, state }), [{ text: '接单', offered: waits, run: sends(take) }])
  await expect.element(button('接单')).toBeVisible()
  const element = button('接单').element() as HTMLElement
  // Two plain clicks in a row leave Vue no time to disable the button in between, so the second
  // one really arrives.
  element.click()
  element.click()
  await expect.element(page.getByText('已取消')).toBeVisible()
  // `submit` reloads after a refusal too. The new state makes `waits` return false, which removes
  // the button.
  await expect.element(button('接单')).not.toBeInTheDocument()
  await expect.element(page.getByText('订单已被取消')).toBeVisible()
  expect(take).toHaveBeenCalledOnce()
})

test('a double tap on a main button counts once, as the next page may have its own there', async () => {
  const [quote, save, add] = [vi.fn(), vi.fn(), vi.fn()]
  // `quote` never calls `submit`, so `busy` stays false and can't be what stops the second tap.
  show(async () => good({ id: 1, state: '待报价' }), [{ text: '报价', run: quote }])
  await button('报价').dblClick()
  expect(quote).toHaveBeenCalledOnce()
  mount({ render: () => h(SaveBar, { busy: false, onSave: save }, () => h('button', { onClick: add }, '添加')) })
  await button('保存').dblClick()
  expect(save).toHaveBeenCalledOnce()
  await button('添加').dblClick()
  // A button passed into the bar's slot gets both taps; only the bar's own button ignores the
  // second.
  expect(add).toHaveBeenCalledTimes(2)
})

test('a reason is kept until it is accepted', async () => {
  // `submit` closes the sheet only after a success, so the first reply leaves it open with its
  // text.
  const cancel = vi.fn().mockResolvedValueOnce(unanswered('网络连接失败')).mockResolvedValue(good())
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
  // Two calls for three taps on the confirm button: the first tap had no text and only brought up
  // the message.
  expect(cancel.mock.calls).toEqual([['客户不在家'], ['客户不在家']])
})

test('an action without a reply is repeated only after a question, even if another search found the order', async () => {
  const rework = vi
    .fn()
    .mockResolvedValueOnce({ ...unanswered('网络连接失败'), unanswered: true })
    .mockResolvedValue(good())
  const actions: Action<Order>[] = [
    { text: '返修', run: sends(rework) },
    { text: '催单', run: sends(async () => good()) },
  ]
  // This visit has search conditions in its query and the next one has none, while `number` is the
  // same for both. So the warning must depend on the record's key and not on the page's address.
  void open('pages/order/order_detail', { order_id: 1, conditions: '{"keyword":"门机"}' })
  await vi.waitFor(() => expect(currentPage.value?.query.conditions).toContain('门机'))
  const number = Math.random()
  const first = show(async () => good({ id: 1, state: '已完成' }), actions, number)
  await userEvent.click(button('返修'))
  await expect.element(page.getByText('未收到操作结果，请先核对是否成功')).toBeVisible()
  first.leave()

  // The same order, found by another search.
  await replace('pages/order/order_detail', { order_id: 1 })
  show(async () => good({ id: 1, state: '已完成' }), actions, number)
  const question = page.getByText('上次提交的结果未知，可能已经成功。确定要再次提交吗？')
  // Work starts with the action's name, so this is other work on the same record and goes out
  // without a question.
  await userEvent.click(button('催单'))
  await expect.element(page.getByText('操作成功')).toBeVisible()
  await userEvent.click(button('返修'))
  await expect.element(question).toBeVisible()
  // After a no, `sendOnce` gives no reply and `submit` stops there, without a message or a reload.
  await userEvent.click(button('取消'))
  expect(rework).toHaveBeenCalledOnce()
  await userEvent.click(button('返修'))
  await userEvent.click(button('确认'))
  await vi.waitFor(() => expect(rework).toHaveBeenCalledTimes(2))
})

/** Opens the page of an order. After `hide`, the user may no longer see the order. */
async function openOrder(refuse: (hide: () => void) => Promise<Reply>) {
  // A new number for each call, so that the wait below can't be satisfied by a page that an
  // earlier test left open. The query holds it as text.
  const order_id = Math.random()
  void open('pages/order/order_detail', { order_id })
  await vi.waitFor(() => expect(currentPage.value?.query.order_id).toBe(String(order_id)))
  let mine = true
  const hide = () => (mine = false)
  const fetch = async () => (mine ? good({ id: 1, state: '待接单' }) : refused('订单不存在或您无权查看'))
  // The action gets `hide`, so it can make the order invisible before its own reply arrives, and
  // thus before the reload that follows.
  const { record } = show(fetch, [{ text: '拒绝', run: sends(() => refuse(hide)) }])
  return { hide, record: record(), opened: currentPage.value }
}

test.each([
  ['shows the result', { ...good(), msg: '已拒绝接单' }, '已拒绝接单'],
  ['says that no reply came', { ...unanswered(''), unanswered: true }, '未收到操作结果，请先核对是否成功'],
])('an action that hides its record %s, and closes the page', async (_, reply, message) => {
  const { opened } = await openOrder(async hide => {
    hide()
    return reply
  })
  await userEvent.click(button('拒绝'))
  // Both replies mark the page as acted, the second through its flag. The reload is then refused
  // while old data is there, and `reload` leaves the page instead of showing the refusal.
  await vi.waitFor(() => expect(currentPage.value).not.toBe(opened))
  await expect.element(page.getByText(message)).toBeVisible()
})

test('a page stays open after later changes by others and refusals of other records', async () => {
  const { hide, record, opened } = await openOrder(async () => good())
  await userEvent.click(button('拒绝'))
  await expect.element(page.getByText('操作成功')).toBeVisible()
  let allowed = true
  const fetch = async () => (allowed ? good('上一单') : refused('无权查看'))
  let beside!: RecordState<never>
  mount({ setup: () => ((beside = useRecord(fetch)), () => h('p')) })
  await vi.waitFor(() => expect(beside.data).toBe('上一单'))
  // Set by hand, as if the user had just done something. `beside` isn't marked as main, so its
  // refusal must neither close the page nor use up the mark.
  opened!.acted = true
  allowed = false
  await beside.reload()
  expect(beside.loadError).toBe('无权查看')
  // The main record does use it up: any answer to it sets `acted` back to false.
  await record.reload()

  // Now the order disappears without an action by the user, so the refusal is shown and the page
  // stays.
  hide()
  await record.reload()
  await expect.element(page.getByText('订单不存在或您无权查看')).toBeVisible()
  expect(currentPage.value).toBe(opened)
})

test('a refused part of a page can be reloaded; a page without its record offers to go back', async () => {
  let isThere = true
  let record!: RecordState<string>
  const Part = {
    setup() {
      const part = useRecord<string>(async () => refused('无权查看跟进记录'))
      return () => h(RecordView<string>, { record: part }, { default: () => [] })
    },
  }
  mount({
    setup() {
      record = useRecord<string>(async () => (isThere ? good('联系人') : refused('联系人已删除')))
      return () => h(RecordView<string>, { record }, { default: () => h(Part) })
    },
  })
  await expect.element(page.getByText('无权查看跟进记录')).toBeVisible()
  // Both records get `isGone` when refused, as neither has a watched value. What differs is that
  // this view lies inside another one.
  await expect.element(button('重新加载')).toBeVisible()
  isThere = false
  await record.reload()
  await expect.element(page.getByText('联系人已删除')).toBeVisible()
  await expect.element(button('返回')).toBeVisible()
})

test('a text is kept when a colleague was faster, and a message says so', async () => {
  let state = '待接单'
  const send = vi.fn(async () => good())
  const { record } = show(
    async () => good({ id: 1, state }),
    [
      { text: '接单', offered: order => order.state === '待接单', run: sends(async () => good()) },
      { text: '预约', offered: order => order.state !== '已取消', run: asks('原因', send) },
    ],
  )
  // Accepted once, so this action has a finished request behind it when it stops being offered
  // below.
  await userEvent.click(button('接单'))
  await expect.element(page.getByText('操作成功')).toBeVisible()
  await userEvent.click(button('预约'))
  await userEvent.fill(page.getByRole('textbox', { name: '原因' }), '客户下午才在')
  state = '已接单'
  await record().reload()
  await expect.element(button('接单')).not.toBeInTheDocument()
  // Only the other action has ended. The sheet's own is still offered in this state, so the sheet
  // carries on without a notice.
  expect(page.getByRole('status').elements()).toEqual([])
  state = '已取消'
  await record().reload()
  await expect.element(page.getByRole('status')).toHaveTextContent('记录状态已变更，请关闭后重新查看')
  await expect.element(page.getByRole('textbox', { name: '原因' })).toHaveValue('客户下午才在')
  // While `isOver` is set, `submit` shows a message and returns before it calls `send`.
  await userEvent.click(button('确认'))
  expect(send).not.toHaveBeenCalled()
  // The action is offered again. `afterReload` clears `isOver` but keeps the sheet's key, so the
  // text is still there to be sent.
  state = '已接单'
  await record().reload()
  await userEvent.click(button('确认'))
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
})

const lost = { ...unanswered('网络连接失败'), unanswered: true }
/**
 * A locator searches only when it is used, so it can be created before any page is mounted.
 */
const sentBefore = page.getByText('上次提交的结果未知，可能已经成功。确定要再次提交吗？')

// An action counts as over only if the rights are loaded and `offered` returns exactly `false`. In
// the first case it returns `undefined`, in the second the rights are missing, so the sheet stays.
// In the third both hold: the lost request must have succeeded, and the sheet closes.
test.each<[string, answer: boolean | undefined, hasRights: boolean, isAsked: boolean]>([
  ['asks first while it is unknown whether it is still offered', undefined, true, true],
  ['asks first while the rights are not loaded', false, false, true],
  ['asks nothing if it was not offered meanwhile', false, true, false],
])('repeating an action without a reply %s', async (_, answer, hasRights, isAsked) => {
  let offered: boolean | undefined = true
  const rework = vi.fn().mockResolvedValueOnce(lost).mockResolvedValue(good())
  const fetch = async () => good({ id: 1, state: '已完成' })
  const { record } = show(fetch, [{ text: '返修', offered: () => offered, run: asks('原因', rework) }])
  const write = async (text: string) => {
    await userEvent.click(button('返修'))
    await userEvent.fill(page.getByRole('textbox', { name: '原因' }), text)
  }
  await write('仍然漏水')
  await userEvent.click(button('确认'))
  await vi.waitFor(() => expect(rework).toHaveBeenCalledOnce())
  offered = answer
  // Without this value `isKnown` is falsy, and a `false` from `offered` is ignored.
  if (!hasRights) delete stored.using
  await record().reload()
  if (isAsked) await expect.element(page.getByRole('textbox', { name: '原因' })).toHaveValue('仍然漏水')
  else await expect.element(page.getByRole('textbox', { name: '原因' })).not.toBeInTheDocument()

  offered = true
  stored.using = []
  await record().reload()
  // The sheet was closed in this case, so the action starts afresh with a new text.
  if (!isAsked) await write('又漏水')
  await userEvent.click(button('确认'))
  // The sheet has a button with the same label, so the search is limited to the dialog with the
  // question.
  if (isAsked) await userEvent.click(page.getByRole('dialog').filter({ has: sentBefore }).getByText('确认'))
  await vi.waitFor(() => expect(rework).toHaveBeenCalledTimes(2))
})

test('steps with the same button text are separate actions', async () => {
  const step = vi.fn().mockResolvedValueOnce(lost).mockResolvedValue(good())
  let state = '出发'
  // The work begins with '出发' before the reload and with '到达' after it, though the button reads
  // the same.
  const actions: Action<Order>[] = [{ text: '下一步', name: order => order.state, run: sends(step) }]
  const { record } = show(async () => good({ id: 1, state }), actions)
  await userEvent.click(button('下一步'))
  await vi.waitFor(() => expect(step).toHaveBeenCalledOnce())
  state = '到达'
  await record().reload()
  // If both steps shared a name, the lost first reply would bring up the question here and `step`
  // would not run again.
  await userEvent.click(button('下一步'))
  await vi.waitFor(() => expect(step).toHaveBeenCalledTimes(2))
})

test('after an action on a page that was already left, the buttons of a record wait for its reload', async () => {
  void open('pages/order/order_detail', { order_id: Math.random() })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/order_detail'))
  const answers: ((reply: Reply<Order>) => void)[] = []
  const run = vi.fn()
  let record!: RecordState<Order>
  mount({
    setup() {
      record = useRecord(() => new Promise<Reply<Order>>(answer => answers.push(answer)))
      const tools = useActions(['order', Math.random()], record)
      const actions: Action<Order>[] = [{ text: '签到', run }]
      // Draws nothing until the first answer, since the bar needs a subject.
      return () => record.data && h(ActionBar<Order>, { subject: record.data, actions, tools })
    },
  })
  answers[0]!(good({ id: 1, state: '' }))
  await userEvent.click(button('签到'))
  expect(run).toHaveBeenCalledTimes(1)

  void open('pages/order/sign', { order_id: 1 })
  await vi.waitFor(() => expect(currentPage.value?.route).toBe('pages/order/sign'))
  // Kept for later, as `currentPage` is another page after `back`.
  const sign = currentPage.value!
  await back()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  // Answers the reload caused by the return itself, so that the next one can only come from
  // `markActed`.
  answers[1]!(good({ id: 1, state: '' }))
  await vi.waitFor(() => expect(record.loading).toBe(false))
  // Now the server has answered.
  markActed(sign)
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // The page has been acted on and the record is loading, so `outdated` is true and the tap must
  // not reach `run`.
  await userEvent.click(button('签到'))
  expect(run).toHaveBeenCalledTimes(1)
  answers[2]!(good({ id: 1, state: '' }))
  await vi.waitFor(() => expect(record.loading).toBe(false))
  // The answer has cleared `acted` and `loading`, so the same button works again.
  await userEvent.click(button('签到'))
  expect(run).toHaveBeenCalledTimes(2)
})

test('the next row can be used while the list reloads', async () => {
  const rows = [1, 2].map(id => ({ id, state: `客户${id}` }))
  const remove = vi.fn(async () => good())
  let fetches = 0
  // The first call finds the counter at 0 and returns the rows. Later calls get a promise that
  // never settles, which keeps the list reloading.
  const fetch = () => (fetches++ ? new Promise<Reply<Order[]>>(() => {}) : Promise.resolve(good(rows)))
  mount({
    setup() {
      const list = usePagedList({ fetch, pageSize: 10 })
      const actions: Action<Order>[] = [{ text: '停用', run: sends(remove) }]
      const row = ({ row }: { row: Order }) =>
        h(RowActions<Order>, { subject: row, about: ['customer', row.id], actions })
      return () => h(ActionList as unknown as Component, { list }, { row })
    },
  })
  await userEvent.click(button('停用').first())
  await vi.waitFor(() => expect(fetches).toBe(2))
  // That reload is still running at this tap, and the row must work all the same.
  await userEvent.click(button('停用').last())
  await vi.waitFor(() => expect(remove).toHaveBeenCalledTimes(2))
})

test('a cancelled action shows no spinner while another one is sent', async () => {
  const never = () => new Promise<Reply>(() => {})
  show(
    async () => good({ id: 1, state: '' }),
    [
      { text: '归档', run: confirms('确认归档？', never) },
      { text: '催单', run: sends(never) },
    ],
  )
  await userEvent.click(button('归档'))
  // After a no, `confirms` never calls `submit`, so nothing is being sent yet.
  await userEvent.click(button('取消'))
  await userEvent.click(button('催单'))
  await expect.element(button('催单')).toHaveAttribute('aria-busy', 'true')
  // `busy` is shared by both actions, so it can't tell alone which button should show the spinner.
  expect(button('归档').element().getAttribute('aria-busy')).not.toBe('true')
})

test('the draft of an action is kept even if another one with the same name is not offered', async () => {
  const run = asks<Order>('审核意见', async () => good())
  // The first action has no button, but its name is among those no longer offered. `afterReload`
  // must see that the second still uses this name, and leave its work alone.
  const actions: Action<Order>[] = [
    { text: '审核', offered: () => false, run },
    { text: '审核', run },
  ]
  const number = Math.random()
  const first = show(async () => good({ id: 1, state: '待审核' }), actions, number)
  await userEvent.click(button('审核'))
  await userEvent.fill(page.getByRole('textbox', { name: '审核意见' }), '缺少照片')
  // Runs that comparison while the draft exists.
  await first.record().reload()
  first.leave()
  show(async () => good({ id: 1, state: '待审核' }), actions, number)
  await userEvent.click(button('审核'))
  await userEvent.click(button('继续填写'))
  await expect.element(page.getByRole('textbox', { name: '审核意见' })).toHaveValue('缺少照片')
})

test('a text for a row is kept when the list reloads with a new row', async () => {
  const rows = [1, 2, 3, 4].map(id => ({ id, state: `订单${id}` }))
  const send = vi.fn(async (_: Order, text: string) => ({ ...good(), msg: text }))
  const actions: Action<Order>[] = [{ text: '取消', run: asks('取消原因', send) }]
  mount({
    setup() {
      // A copy, so that the row added later appears only with the next request.
      const list = usePagedList({ fetch: async () => good([...rows]), pageSize: 10 })
      const row = ({ row }: { row: Order }) => [
        h('p', row.state),
        h(RowActions<Order>, { subject: row, about: ['order', row.id], actions }),
      ]
      return () => [
        h(ActionList as unknown as Component, { list }, { row }),
        h('button', { onClick: list.reload }, '刷新'),
      ]
    },
  })
  await expect.element(page.getByText('订单3')).toBeVisible()
  // Counted from 0, this is the row of 订单3.
  await userEvent.click(button('取消').nth(2))
  await userEvent.fill(page.getByRole('textbox', { name: '取消原因' }), '客户不在家')
  rows.unshift({ id: 9, state: '新订单' })
  ;(button('刷新').element() as HTMLElement).click()
  await vi.waitFor(() => expect(page.getByText('新订单').elements()).toHaveLength(1))
  await userEvent.click(button('确认'))
  // The list is now 9, 1, 2, 3, 4, so the third row has id 2. The sheet must send the record it
  // was opened for, not the one in its old place.
  await vi.waitFor(() => expect(send).toHaveBeenCalledWith(expect.objectContaining({ id: 3 }), '客户不在家'))
})

test('a filter looks for typed texts without the blanks around them, and for a field by its exact name', async () => {
  const asked = ref<Values>({})
  // The blank at the end belongs to the field's name and has to survive.
  const fields = async () => good({ list: [{ id: 1, name: '楼层 ' }] })
  const controls: Control[] = [
    { kind: 'text', name: 'model', title: '型号' },
    { kind: 'custom field', name: 'self_field', title: '自定义字段', fields },
  ]
  const update = (now: Values) => (asked.value = now)
  mount({
    render: () =>
      h(FilterButton<Values>, { title: '筛选', controls, modelValue: asked.value, 'onUpdate:modelValue': update }),
  })
  await userEvent.click(button('筛选'))
  const model = page.getByRole('textbox', { name: '型号' })
  await userEvent.type(model, 'KFR 35 ')
  // Blanks stay while the user types, or else the one inside 'KFR 35' could not be entered.
  await expect.element(model).toHaveValue('KFR 35 ')
  await userEvent.click(page.getByText('请选择自定义字段'))
  await userEvent.click(page.getByText('楼层'))
  await userEvent.type(page.getByPlaceholder('请输入自定义字段值'), ' 3')
  await userEvent.click(button('确定'))
  // Only the typed texts lose their outer blanks: ' 3' becomes '3', while the chosen name keeps
  // its own.
  expect(asked.value).toEqual({ model: 'KFR 35', self_field: '楼层 ', self_field_val: '3' })
})
