/*
 * Checks which numbers a counter reports when the user types or taps its buttons, and which it
 * leaves alone. `show` stores each reported number and feeds it back as the model value, as a
 * parent with `v-model` would. Typed text is judged after the box loses focus, so the tests press
 * Tab before they compare.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import CountInput from './CountInput.vue'

/** Mounts a counter and collects the numbers that it reports. */
function show(start: number, limits: { min?: number; max?: number; loose?: boolean; fractions?: boolean } = {}) {
  const number = ref(start)
  const reported: number[] = []
  const take = (now: number) => {
    number.value = now
    reported.push(now)
  }
  mount({ render: () => h(CountInput, { ...limits, modelValue: number.value, 'onUpdate:modelValue': take }) })
  // One test mounts two counters on the same page; `last` picks the newest.
  return { box: page.getByRole('spinbutton').last(), reported, number }
}
const tap = (name: string) => userEvent.click(page.getByRole('button', { name }).last())

// The starts break a rule each: a fraction, a number above the maximum, and limits that contradict
// each other. Neither focus nor a change from outside may trigger a report.
test.each([
  [1.5, { min: 1 }],
  [20, { max: 8 }],
  [0, { min: 1, max: 0 }],
])('%j stays as it is despite %j until the user changes it', async (start, limits) => {
  const { box, reported, number } = show(start, limits)
  await expect.element(box).toHaveValue(String(start))
  await userEvent.click(box)
  await userEvent.tab()
  number.value = start + 1
  await expect.element(box).toHaveValue(String(start + 1))
  expect(reported).toEqual([])
})

// A number beyond a limit may move towards it without reaching it, but not further away: with a
// maximum of 0, 2 may become 1 but not 3.
test.each<[number, string, { min?: number; max?: number }, number[]]>([
  [2, '1', { max: 0 }, [1]],
  [2, '3', { max: 0 }, []],
  [1, '2', { min: 3 }, [2]],
  [0, '2', { max: -5 }, []],
])('%i is beyond a limit: typing %s within %j reports %j', async (start, text, limits, expected) => {
  const { box, reported } = show(start, limits)
  await userEvent.fill(box, text)
  await userEvent.tab()
  expect(reported).toEqual(expected)
})

test('buttons stop at the limits, and move a number beyond a limit only towards it', async () => {
  const { reported } = show(0, { min: 1, max: 2 })
  for (const name of ['减少', '增加', '减少', '增加', '增加']) await tap(name)
  const above = show(9.5, { max: 8 })
  for (const name of ['增加', '减少']) await tap(name)
  // Below the minimum, minus does nothing and plus gives 1. Above the maximum, plus does nothing
  // and minus takes 9.5 to 8.5, which is still too high but closer.
  expect([reported, above.reported]).toEqual([[1, 2], [8.5]])
})

test('a number given as text is counted as a number', async () => {
  // Adding 1 to the text '2' without converting it would give '21'.
  const { reported } = show('2' as unknown as number)
  for (const name of ['增加', '减少', '减少']) await tap(name)
  expect(reported).toEqual([3, 2, 1])
})

// Numbers outside the limits are moved to the limit unless `loose` is set. With fractions, 0.5 is
// kept below a minimum of 1, but 0 is raised to 1. Unusable text reports nothing.
test.each([
  ['12', {}, [12]],
  ['9', { max: 8 }, [8]],
  ['0', { min: 1 }, [1]],
  ['9', { max: 8, loose: true }, [9]],
  ['2.25', { fractions: true }, [2.25]],
  ['0.5', { min: 1, fractions: true }, [0.5]],
  ['0', { min: 1, fractions: true }, [1]],
  ['2.5', {}, []],
  ['3', {}, []],
  ['', {}, []],
  ['abc', {}, []],
])('typing %j over 3 within %j reports %j once', async (text, limits, expected) => {
  const { box, reported } = show(3, limits)
  await userEvent.fill(box, '')
  // Typing key by key shows that the 1 on the way to 12 is not reported.
  for (const key of text) await userEvent.keyboard(key)
  await userEvent.tab()
  expect(reported).toEqual(expected)
  await expect.element(box).toHaveValue(String(expected.at(-1) ?? 3))
})
