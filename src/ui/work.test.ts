/*
 * Tests how the data of a piece of work is kept and deleted, with a map in place of the phone's
 * file store. The map outlives `restart`, which loads `./work` afresh, so each call acts like a
 * new start of the app on the same phone. One test follows files through a restart; the other
 * notes the stored state after each write during a save.
 */
import { expect, test, vi } from 'vitest'
import type { Kept, PendingFile, Work } from './work'

/**
 * Hoisted because `vi.mock` moves its factory above the imports, where an ordinary constant would
 * not be initialised yet.
 */
const phone = vi.hoisted(() => new Map<string, unknown>())
vi.mock('@/platform/fileStore', () => {
  const within = (folder: string) => [...phone].filter(([name]) => name.startsWith(`${folder}/`))
  return {
    saveValue: async (name: string, value: unknown) => void phone.set(name, value),
    readValue: async (name: string) => phone.get(name),
    readValues: async (folder: string) => new Map(within(folder)),
    listNames: async (folder: string) => within(folder).map(([name]) => name),
    deleteSaved: async (...names: string[]) => names.forEach(name => phone.delete(name)),
  }
})

async function restart() {
  vi.resetModules()
  return import('./work')
}

test('pending files and their originals survive a restart, and are deleted with their work', async () => {
  const work: Work = ['receipt', 'order', 96]
  const photo: PendingFile = {
    name: '照片',
    row: 'imgs',
    fieldName: 'imgs',
    kind: 'image',
    kept: 'uploads/drawn',
    raw: { kept: 'uploads/picked', taken: 1 },
  }
  const { nameOf, remember } = await restart()
  await remember(nameOf(work), { files: [photo] })
  // Added only after `remember`, whose first call tidies: no work lists these files by then, so
  // all three would be deleted.
  for (const name of ['drawn', 'picked', 'forgotten']) phone.set(`uploads/${name}`, name)

  const { endWork, recall } = await restart()
  expect((await recall(nameOf(work)))?.files).toEqual([photo])
  expect([...phone.keys()]).toEqual([nameOf(work), 'uploads/drawn', 'uploads/picked'])
  await endWork(work)
  expect([...phone.keys()]).toEqual([])
})

test('an answered save never counts as unanswered, whenever the app ends', async () => {
  const work: Work = ['receipt', 'order', 97]
  const { nameOf, remember } = await restart()
  // Imported after the reset, so that it shares this `./work` and its queue.
  const { sendOnce } = await import('./sendOnce')
  const name = nameOf(work)
  await remember(name, { values: { content: '更换皮带' } })
  const states: (boolean | undefined)[] = []
  const note = () => states.push((phone.get(name) as Kept | undefined)?.unanswered)
  const { set, delete: drop } = phone
  // Calls the original, taken before the spying, and then notes the state that an ending app would
  // leave behind.
  vi.spyOn(phone, 'set').mockImplementation((...entry) => (set.apply(phone, entry), note(), phone))
  vi.spyOn(phone, 'delete').mockImplementation(key => (drop.call(phone, key), note(), true))
  await sendOnce(work, async () => ({ code: 1, msg: '', data: null }))
  // One write sets the mark, and one deletion removes it together with the draft. Clearing the
  // mark separately would add a third entry.
  expect(states).toEqual([true, undefined])
  expect(phone.has(name)).toBe(false)
})
