import { expect, test, vi } from 'vitest'
import type { WaitingFile, Work } from './work'

const phone = vi.hoisted(() => new Map<string, unknown>())
vi.mock('@/platform/files', () => {
  const within = (folder: string) => [...phone].filter(([name]) => name.startsWith(`${folder}/`))
  return {
    keepValue: async (name: string, value: unknown) => void phone.set(name, value),
    keptValue: async (name: string) => phone.get(name),
    keptValues: async (folder: string) => new Map(within(folder)),
    keptNames: async (folder: string) => within(folder).map(([name]) => name),
    forget: async (...names: string[]) => names.forEach(name => phone.delete(name)),
  }
})

async function restart() {
  vi.resetModules()
  return import('./work')
}

test('files that wait outlive the app, also as they were picked, and end with their work', async () => {
  const work: Work = ['receipt', 'order', 96]
  const photo: WaitingFile = {
    name: '照片',
    row: 'imgs',
    fieldName: 'imgs',
    kind: 'image',
    kept: 'uploads/drawn',
    raw: { kept: 'uploads/picked', taken: 1 },
  }
  const { nameOf, remember } = await restart()
  await remember(nameOf(work), { files: [photo] })
  for (const name of ['drawn', 'picked', 'forgotten']) phone.set(`uploads/${name}`, name)

  const { endWork, recall } = await restart()
  expect((await recall(nameOf(work)))?.files).toEqual([photo])
  expect([...phone.keys()]).toEqual([nameOf(work), 'uploads/drawn', 'uploads/picked'])
  await endWork(work)
  expect([...phone.keys()]).toEqual([])
})
