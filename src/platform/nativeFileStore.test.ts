/*
 * Checks the paths that `deleteSaved` builds and the names that `listNames` reports, using a fake
 * of Capacitor's filesystem that records deletions and serves three entries.
 */
import { expect, test, vi } from 'vitest'
import { deleteSaved, listNames } from './nativeFileStore'

const deleted = vi.hoisted((): string[] => [])
const texts = vi.hoisted((): Record<string, string> => ({ '3-1': '{}', '3-2.new': '{}', '3-3.new': '{"rec' }))
vi.mock('@capacitor/filesystem', () => ({
  Directory: {},
  Encoding: {},
  Filesystem: {
    deleteFile: async ({ path }: { path: string }) => void deleted.push(path),
    readdir: async () => ({ files: Object.keys(texts).map(name => ({ name, type: 'file' })) }),
    readFile: async ({ path }: { path: string }) => ({ data: texts[path.split('/').at(-1)!] }),
  },
}))

test.each([
  'acceptance/../../shared_prefs/login.xml',
  '..',
  'acceptance/%2e%2e/%2E./../login.xml',
  'acceptance\\..\\..\\login.xml',
  '/../login.xml',
])('the path %s never leads out of the folder', async name => {
  // Each name leads to two deletions, for the value and its `.new`. `..` becomes `kept/_`, and
  // `%2e%2e` becomes `%252e%252e`, which no longer reads as dots.
  await deleteSaved([name])
  // Even encoded dots in a path can lead out of the folder.
  for (const path of deleted.splice(0))
    expect(new URL(path, 'https://localhost/data/').pathname).toMatch(/^\/data\/kept\/./)
})

test('an incompletely written value is not restored', async () => {
  // `3-2.new` can be parsed, so it is listed as `3-2`. `3-3.new` can't, so `readValue` gives
  // undefined and the suffix stays.
  expect(await listNames('task')).toEqual(['task/3-1', 'task/3-2', 'task/3-3.new'])
})
