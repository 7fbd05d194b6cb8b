import { expect, test, vi } from 'vitest'
import { forget } from './keptFiles'

const paths = vi.hoisted((): string[] => [])
vi.mock('@capacitor/filesystem', () => ({
  Directory: {},
  Filesystem: { deleteFile: async ({ path }: { path: string }) => void paths.push(path) },
}))

test.each([
  'acceptance/../../shared_prefs/login.xml',
  '..',
  'acceptance/%2e%2e/%2E./../login.xml',
  'acceptance\\..\\..\\login.xml',
  '/../login.xml',
])('the file %s lies in the folder, however its path is read', async name => {
  await forget([name])
  // Also an address leads out by dots, which it may hold as numbers.
  const found = paths.splice(0).map(path => new URL(path, 'https://localhost/data/').pathname)
  expect(found).toEqual([expect.stringMatching(/^\/data\/kept\/./), expect.stringMatching(/^\/data\/kept\/./)])
})
