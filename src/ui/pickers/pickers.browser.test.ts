/*
 * Opens the real pickers and dialogs in a browser and uses them as a user would, by accessible
 * names. Each test starts a question without awaiting it, taps and types, and only then awaits the
 * answer; awaiting it earlier would block, since the answer depends on those taps. The pickers get
 * their rows from a paged source, a plain array or a function, and the last test turns to the
 * dialogs.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { startStack } from '@/navigation/stack'
import { askText, confirm } from '@/ui/dialogs'
import { pick, pickMany } from './pick'

startStack()

/**
 * With `exact`, a string must match the whole name: a chosen row that is called 水泵 移除 is no longer
 * found as 水泵.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const searchbox = page.getByRole('searchbox')
const tap = (name: string | RegExp) => userEvent.click(button(name))

test('chosen rows survive a search, even on pages that were never loaded', async () => {
  const pumps = ['水泵', '风机', '水箱'].map((name, index) => ({ id: index + 1, name, is_disabled: index > 1 ? 1 : 0 }))
  // This source states no page size, so only an empty page ends its list. That is why page 2 and
  // later return no rows.
  const page = async (page: number, text: string) => ({
    code: 1,
    msg: '',
    data: page === 1 ? pumps.filter(({ name }) => name.includes(text)) : [],
  })
  const chosen = pickMany({ title: '设备', page }, [{ id: 9, name: '锅炉', is_disabled: 0 }])
  await tap('水泵')
  await expect.element(button('水箱')).toBeDisabled()
  await userEvent.fill(searchbox, '风')
  // Typing alone doesn't search yet: the old rows stay until the search button is tapped.
  await expect.element(button('水泵')).toBeVisible()
  await tap('搜索')
  await expect.element(button(/^水泵/)).toHaveAccessibleName('水泵 移除')
  await tap('风机')
  await tap('确定')
  // Row 9 was on no page and 水泵 was not among the last results, yet both come back with the newly
  // tapped 风机.
  expect(await chosen).toEqual([{ id: 9, name: '锅炉', is_disabled: 0 }, ...pumps.slice(0, 2)])
})

test('chosen rows get their names from the list', async () => {
  const [pump, fan] = [
    { id: 1, name: '水泵' },
    { id: 2, name: '风机' },
  ]
  // The ids match the list, but the names are swapped, as if they had changed since the choice.
  // Tapping 水泵 therefore removes id 1, and id 2 comes back under the list's name, 风机.
  const mixedUp = [
    { id: 1, name: '风机' },
    { id: 2, name: '水泵' },
  ]
  const chosen = pickMany({ title: '设备', all: [pump, fan] }, mixedUp)
  await tap('水泵')
  await tap('确定')
  expect(await chosen).toEqual([fan])
})

test('a tree shows the chosen row, and searches collapsed branches', async () => {
  const leaf = { id: 111, name: '压缩机漏氟' }
  const all = [
    { id: 1, name: '制冷', children: [{ id: 11, name: '漏氟', children: [leaf] }] },
    { id: 2, name: '供水', children: [{ id: 21, name: '漏水' }] },
    ...Array.from({ length: 10 }, (_, index) => ({ id: index + 3, name: `其他${index}` })),
  ]
  const again = pick({ title: '问题类型', all: async () => ({ code: 1, msg: '', data: all }) }, leaf)
  await expect.element(button('压缩机漏氟')).toHaveAttribute('aria-pressed', 'true')
  await expect.element(button('漏水')).not.toBeInTheDocument()
  await userEvent.fill(searchbox, '漏水')
  await tap('搜索')
  // A search result also bears the name of its parent, which tells equal names in different
  // branches apart.
  await tap('漏水 供水')
  expect(await again).toEqual({ id: 21, name: '漏水' })
})

test('tapping the chosen row changes nothing', async () => {
  const all = ['一号仓', '二号仓'].map((name, index) => ({ id: index + 1, name }))
  const choose = async (name: string) => {
    const chosen = pick({ title: '仓库', all }, all[0])
    await tap(name)
    return chosen
  }
  expect([await choose('一号仓'), await choose('二号仓')]).toEqual([undefined, all[1]])

  // Only ids and their number are compared, so the empty name is no change. The two taps on 一号仓
  // mark it and take the mark away again.
  const several = pickMany({ title: '仓库', all }, [{ id: 2, name: '' }])
  await tap('一号仓')
  await tap('一号仓')
  await tap('确定')
  expect(await several).toBeUndefined()
})

test('a list of 5000 rows draws only those near the screen, also after a jump', async () => {
  const all = Array.from({ length: 5000 }, (_, id) => ({ id, name: `客户${id}` }))
  // Each letter covers 1000 rows in sorted order, so D starts at id 3000.
  const letter = ({ id }: { id: number }) => 'ABCDE'[Math.floor(id / 1000)]!
  const chosen = pick({ title: '客户', all, letter })
  await tap('D')
  await expect.element(button('客户3000')).toBeInViewport()
  expect(document.querySelectorAll('.choice').length).toBeLessThan(200)
  await tap('客户3000')
  expect(await chosen).toEqual(all[3000])
})

test('each letter scrolls to its first customer, even without scroll anchoring', async () => {
  const style = document.head.appendChild(document.createElement('style'))
  // Scroll anchoring would correct the position when rows of another height are drawn above.
  // Without it, the list has to land on the heading by itself.
  style.textContent = '* { overflow-anchor: none }'
  onTestFinished(() => style.remove())
  const all = Array.from({ length: 2000 }, (_, id) => ({ id, name: `客户${id}` }))
  // The starts must descend, because `find` takes the first one that is not above the id: 1600 is
  // below 1900 but not below 1500, so its letter is S.
  const first = { Z: 1900, S: 1500, M: 924, C: 2, B: 1, A: 0 }
  const letter = ({ id }: { id: number }) => Object.entries(first).find(([, from]) => from <= id)![0]
  const chosen = pick({ title: '客户', all, letter })
  // The order jumps both down and up the list, and ends at sections of few rows.
  for (const name of ['S', 'M', 'Z', 'C', 'B'] as const) {
    await tap(name)
    // The rows near the screen are drawn a moment later.
    await new Promise(done => setTimeout(done, 100))
    const heading = page.getByRole('heading', { name, exact: true }).element()
    const list = heading.closest('.body')!
    // A precision of -1 allows a difference of less than 5 pixels.
    expect(heading.getBoundingClientRect().top - list.getBoundingClientRect().top, name).toBeCloseTo(0, -1)
  }
  await tap('客户1')
  expect(await chosen).toEqual(all[1])
})

test('closing a question means no, and a typed text stays until it is accepted', async () => {
  const answer = confirm('确认吗？')
  await expect.element(page.getByText('确认吗？')).toBeVisible()
  // This is the event of the user going back. It closes the question and leaves the page.
  dispatchEvent(new PopStateEvent('popstate'))
  expect(await answer).toBe(false)

  // The first sending is turned down and the next accepted, so the dialog has to stay open with
  // its text in between.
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
  // The same text went out twice, and the one that was too short was never sent.
  expect(send.mock.calls).toEqual([['缺件'], ['缺件']])
})
