/*
 * Runs `usePagedList` together with its component in a real scroll box, since loading depends on
 * layout and scroll position. The fake servers compute each page from its number, and several
 * change their data between requests, as happens when colleagues work on the same records. Tests
 * scroll inside `vi.waitFor`, which repeats the scrolling until enough pages have come, and then
 * compare the ids with what the server has.
 */
import { expect, test, vi } from 'vitest'
import { type Component, h, reactive } from 'vue'
import type { Reply } from '@/api/request'
import { mount } from '@/navigation/mount'
import { type PagedRows, usePagedList } from './pagedList'
import PagedList from './PagedList.vue'

interface Row {
  id: number
  state?: string
}
/**
 * Without ids this is a successful reply with no rows.
 */
const good = (...ids: number[]): Reply<Row[]> => ({ code: 1, msg: '', data: ids.map(id => ({ id })) })
const refused: Reply<Row[]> = { code: 0, msg: '服务器异常', data: [] }

/** Mounts a list in a box that shows about ten rows. */
function show(fetch: (page: number, text: string) => Promise<Reply<Row[]>>, pageSize = 10) {
  // `search` is reactive and watched by the list, so setting its value starts a new load.
  const search = reactive({ value: '' })
  let list!: PagedRows<Row>
  const { container: box } = mount({
    setup() {
      list = usePagedList({ fetch: page => fetch(page, search.value), pageSize, watch: () => search })
      const row = ({ row }: { row: Row }) => h('p', { style: 'height: 40px' }, `#${row.id}${row.state ?? ''}`)
      return () => h(PagedList as Component, { list }, { row })
    },
  })
  box.style.cssText = 'height: 400px; overflow: auto'
  // Reaches only the end of what is loaded so far, so it has to be repeated as pages arrive.
  const toEnd = () => (box.scrollTop = box.scrollHeight)
  return { box, search, toEnd, ids: () => list.rows.map(({ id }) => id), list }
}

/**
 * Page 3 gives 21 to 30.
 */
const tens = (page: number) => Array.from({ length: 10 }, (_, index) => (page - 1) * 10 + index + 1)

test('a new search replaces the running one', async () => {
  const answers: Record<string, (reply: Reply<Row[]>) => void> = {}
  const { search, ids } = show((_, text) => new Promise(resolve => (answers[text] = resolve)))
  search.value = 'new'
  // Throws until the request for the new text has started, which makes `waitFor` try again.
  await vi.waitFor(() => answers.new!(good(7)))
  // The first request, with the empty search text, is answered last.
  answers['']!(good(1, 2, 3))
  await vi.waitFor(() => expect(ids()).toEqual([7]))
  // Gives late rows a frame to appear; without it the check could pass too early.
  await new Promise(requestAnimationFrame)
  expect(ids()).toEqual([7])
})

test('rows that arrive after clearing the list are ignored', async () => {
  let answer: (reply: Reply<Row[]>) => void = () => {}
  const { box, ids, list } = show(() => new Promise(resolve => (answer = resolve)))
  box.style.display = 'none'
  list.clear()
  answer(good(1, 2))
  await new Promise(requestAnimationFrame)
  expect(ids()).toEqual([])
})

test('pages load at the end, failed ones can be retried, and no row appears twice', async () => {
  // Each page also brings the first row of the next one: page 1 gives 1 to 11 and page 2 gives 11
  // to 21, so 11 arrives twice.
  const fetch = vi.fn(async (page: number) => good(...tens(page), ...tens(page + 1).slice(0, 1)))
  const { box, toEnd, ids } = show(fetch)
  await vi.waitFor(() => (toEnd(), expect(fetch).toHaveBeenCalledWith(3, '')))
  fetch.mockResolvedValue(refused)
  await vi.waitFor(() => (toEnd(), expect(box.textContent).toContain('服务器异常')))
  const failed = fetch.mock.lastCall![0]
  fetch.mockClear()
  // The page that failed now has only 4 rows, which marks the end of the list.
  fetch.mockImplementation(async page => good(...tens(page).slice(0, page === failed ? 4 : 10)))
  box.querySelector<HTMLElement>('.last')!.click()
  await vi.waitFor(() => expect(box.textContent).toContain('没有更多数据'))
  expect(fetch.mock.calls[0]).toEqual([failed, ''])
  // All pages before the failed one are full. If page 4 failed, that makes 30 + 4 = 34 rows, and 4
  // * 10 - 6 is 34.
  expect(ids()).toEqual([...Array(failed * 10 - 6).keys()].map(index => index + 1))
})

test('an empty row does not affect the others', async () => {
  const { ids } = show(async () => ({ ...good(), data: [undefined as never, { id: 1 }] }))
  await vi.waitFor(() => expect(ids()).toEqual([1]))
})

test('a null reply means that the list is at its end', async () => {
  const nothing = null as never as { list: Row[]; total?: number }
  let list!: PagedRows<Row>
  mount({
    setup() {
      const fetch = async () => ({ code: 1, msg: '', data: nothing })
      // Would throw if it were called with the null data, because it takes `total` out of it.
      list = usePagedList({ fetch, loaded: ({ total }) => total })
      return () => null
    },
  })
  await vi.waitFor(() => expect(list.state).toBe('end'))
})

test('a reload keeps the scroll position; a failed one keeps the rows and can be repeated', async () => {
  let first = 1
  const from = () => [...Array(25).keys()].map(index => index + first)
  const fetch = vi.fn(async (page: number) => good(...from().slice(page * 10 - 10, page * 10)))
  const { box, toEnd, ids, list } = show(fetch)
  await vi.waitFor(() => (toEnd(), expect(ids()).toEqual(from())))
  box.scrollTop = 500
  // Moves every row by one, from 1–25 to 2–26, so the rows only match if all three pages were
  // loaded again.
  first = 2
  await list.reload()
  expect(ids()).toEqual(from())
  expect(box.scrollTop).toBeGreaterThan(400)

  // Refuses a single request; those after it succeed again.
  fetch.mockResolvedValueOnce(refused)
  await list.reload()
  expect(ids()).toEqual(from())
  await vi.waitFor(() => expect(document.querySelector('.van-toast')?.textContent).toBe('服务器异常'))
  first = 3
  // Repeats the failed reload instead of asking for a further page, so the rows become 3 to 27.
  await list.more()
  expect(ids()).toEqual(from())
})

test('a list that has grown after its end was reached loads the new rows', async () => {
  let count = 30
  const all = () => [...Array(count).keys()].map(index => index + 1)
  const { toEnd, ids, list } = show(async page => good(...all().slice(page * 10 - 10, page * 10)))
  await vi.waitFor(() => (toEnd(), expect(list.state).toBe('end')))
  // Assigns to the outer `count`, which the server reads. Row 31 starts a fourth page; 45 rows
  // fill that one and start a fifth.
  for (count of [31, 45]) {
    await list.reload()
    await vi.waitFor(() => (toEnd(), expect(ids()).toEqual(all())))
    await vi.waitFor(() => expect(list.state).toBe('end'))
  }
})

test('a row that moved to an earlier page is shown in its place once the list is at its end', async () => {
  let all = [...Array(24).keys()].map(index => index + 1)
  const { box, toEnd, ids, list } = show(async page => {
    const reply = good(...all.slice(page * 10 - 10, page * 10))
    // Row 4 disappears after page 1 was sent, so row 11 moves up to page 1. Page 2 then starts at
    // 12, and 11 is in none of the pages loaded on the way down.
    all = all.filter(id => id !== 4)
    return reply
  })
  await vi.waitFor(() => (toEnd(), expect(list.state).toBe('end')))
  // Back at the top, row 11 must appear between 10 and 12, and row 4 must be gone.
  box.scrollTop = 0
  await vi.waitFor(() => expect(ids()).toEqual(all))
})

test('far down, a reload updates the visible rows, and others when they are scrolled to', async () => {
  let state = '待接单'
  const fetch = vi.fn(async (page: number): Promise<Reply<Row[]>> => {
    const { data, ...reply } = good(...(page > 30 ? [] : tens(page)))
    return { ...reply, data: data.map(row => ({ ...row, state })) }
  })
  const { box, toEnd, ids, list } = show(fetch)
  await vi.waitFor(() => (toEnd(), expect(list.state).toBe('end')))
  // At 40 px a row, 200 rows lie above this position, so #205 is in view.
  box.scrollTop = 8000
  await vi.waitFor(() => expect(box.textContent).toContain('#205'))
  fetch.mockClear()
  state = '已接单'
  await list.reload()
  expect(box.textContent).toContain('#205已接单')
  expect(box.scrollTop).toBe(8000)
  expect(ids()).toHaveLength(300)
  // Loading the whole list again would take at least thirty requests.
  expect(fetch.mock.calls.length).toBeLessThan(10)

  // These rows were out of view during the reload and still have the old state until they are
  // scrolled to.
  box.scrollTop = 4000
  await vi.waitFor(() => expect(box.textContent).toContain('#105已接单'))
  expect(ids()).toEqual([...Array(300).keys()].map(index => index + 1))
})

test('a long list draws only rows near the screen, at any position', async () => {
  // The server never runs out of rows, so the list can grow as long as the test scrolls.
  const { box, list, toEnd } = show(async page => good(...tens(page)))
  await vi.waitFor(() => (toEnd(), expect(list.rows.length).toBeGreaterThan(400)))
  expect(box.querySelectorAll('p').length).toBeLessThan(120)
  const height = box.scrollHeight
  box.scrollTop = 4000
  await vi.waitFor(() => expect(box.textContent).toContain('#105'))
  // Rows that aren't drawn must still take up their space, or the scroll position would jump.
  expect(box.scrollHeight).toBeGreaterThanOrEqual(height)
})

test('a failed first load shows an error and can be retried', async () => {
  const fetch = vi.fn(async () => refused)
  const { box } = show(fetch)
  await vi.waitFor(() => expect(box.textContent).toContain('服务器异常'))
  // The retry succeeds with no rows, which must show as an empty list and not as an error.
  fetch.mockResolvedValue(good())
  box.querySelector('button')!.click()
  await vi.waitFor(() => expect(box.textContent).toContain('暂无数据'))
})
