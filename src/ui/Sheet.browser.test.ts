/*
 * Tests sheets, pickers and dialogs together with the real page stack, browser history and
 * keyboard. The tests follow an overlay as its page is covered, as "back" is pressed and as the
 * focus moves. The page stack and the history outlive each test, so the second one opens its own
 * first page.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import { back, currentPage, open } from '@/navigation/stack'
import '@/platform/keyboard'
import { confirm } from './dialogs'
import { pick } from './pickers/pick'
import Sheet from './Sheet.vue'

const shows = (route: string) => vi.waitFor(() => expect(currentPage.value?.route).toBe(route))

test('a sheet is hidden and shown with its page', async () => {
  // `show` stays true throughout, so only the change of page can hide the sheet.
  mount({ render: () => h(Sheet, { show: true }, () => '选择标签') })
  const sheet = page.getByText('选择标签')
  await expect.element(sheet).toBeVisible()
  void open('pages/user/set')
  await shows('pages/user/set')
  await expect.element(sheet).not.toBeVisible()
  await back()
  await expect.element(sheet).toBeVisible()
})

test('the browser’s back button closes overlays one by one, and then the page', async () => {
  // The first tap adds a history entry below the first page.
  document.body.click()
  /** Goes back, once the page is the current history entry again. */
  async function press() {
    await vi.waitFor(() => expect(history.state.id).toBe(currentPage.value!.id))
    history.back()
  }
  // Runs once on the first page and once on a page above it, as "back" must spare both while an
  // overlay is open.
  for (const route of ['pages/index/index', 'pages/user/set'] as const) {
    void open(route)
    await shows(route)
    const shown = ref(true)
    const { leave } = mount({
      render: () => h(Sheet, { show: shown.value, 'onUpdate:show': now => (shown.value = now) }, () => '审核意见'),
    })
    // Neither promise is awaited yet: `chosen` and `sure` settle only when "back" closes their
    // overlays, the dialog first and the picker second.
    const chosen = pick({ title: '选择客户', all: [{ id: 1, name: '新悦茶楼' }] })
    await expect.element(page.getByText('新悦茶楼')).toBeVisible()
    const sure = confirm('确认吗？')
    await expect.element(page.getByText('确认吗？')).toBeVisible()

    await press()
    expect(await sure).toBe(false)
    // One press may close only one overlay, so the picker must still be there.
    await expect.element(page.getByText('新悦茶楼')).toBeVisible()
    await press()
    expect(await chosen).toBeUndefined()
    await expect.element(page.getByText('审核意见')).toBeVisible()
    await press()
    await vi.waitFor(() => expect(shown.value).toBe(false))
    expect(currentPage.value?.route).toBe(route)
    leave()
  }
  // No overlay is left, so this press leaves the settings page.
  await press()
  await shows('pages/index/index')
})

test('sheets and dialogs take and return the focus, and input from a scanner confirms nothing', async () => {
  const shown = ref(false)
  const removed = vi.fn()
  // `removed` gets the answer only once the dialog closes, so no call means that the question is
  // still open.
  const remove = async () => removed(await confirm('确定要删除吗'))
  mount({
    render: () => [
      h('button', { onClick: () => (shown.value = true) }, '明细'),
      h(Sheet, { title: '费用', show: shown.value, 'onUpdate:show': now => (shown.value = now) }, () => [
        h('button', { onClick: remove }, '删除'),
        h('input', { 'aria-label': '金额' }),
      ]),
    ],
  })
  const [details, deletion] = ['明细', '删除'].map(name => page.getByRole('button', { name }))
  await userEvent.click(details!)
  await expect.element(page.getByRole('dialog', { name: '费用' })).toHaveFocus()
  await userEvent.click(deletion!)
  await expect.element(page.getByRole('dialog', { name: '确定要删除吗' })).toHaveFocus()
  // A scanner types like a keyboard and ends with Enter. The focus is on the dialog itself and not
  // on a button, so Enter must not confirm.
  await userEvent.keyboard('6901234567892{Enter}')
  expect(removed).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(removed).toHaveBeenCalledExactlyOnceWith(false))
  await expect.element(deletion!).toHaveFocus()
  // The focus is back on the delete button, where Enter would normally click. The scanned code
  // must not open the question again.
  await userEvent.keyboard('6901234567892{Enter}')
  await expect.element(page.getByRole('dialog', { name: '确定要删除吗' })).not.toBeInTheDocument()

  // In a text box, Escape belongs to the browser and to input methods.
  await userEvent.type(page.getByRole('textbox', { name: '金额' }), '12{Escape}')
  expect(shown.value).toBe(true)
  // Shift and Tab move the focus from the text box back to the delete button, where Escape closes
  // the sheet.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Escape}')
  await vi.waitFor(() => expect(shown.value).toBe(false))
  await expect.element(details!).toHaveFocus()

  await userEvent.click(details!)
  await expect.element(page.getByRole('dialog', { name: '费用' })).toHaveFocus()
  // Taps near the corner of the backdrop, beside the sheet. This too must return the focus to the
  // button that opened it.
  await userEvent.click(document.querySelector('.van-overlay')!, { position: { x: 20, y: 20 } })
  await vi.waitFor(() => expect(shown.value).toBe(false))
  await expect.element(details!).toHaveFocus()
})
