/*
 * Runs `forget` and `keptNames` against a fake of Capacitor's filesystem, which records the paths
 * of deletions and serves three small files. Names that try to climb out must still give paths
 * below `kept/`, and values must be listed by their proper names.
 */
import { expect, test, vi } from 'vitest'
import { forget, keptNames } from './keptFiles'

const deleted = vi.hoisted((): string[] => [])
/**
 * `3-2.new` holds whole JSON with no `3-2` beside it, so it counts as `3-2`. `3-3.new` breaks off
 * and keeps its suffix.
 */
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
])('the file %s lies in the folder, however its path is read', async name => {
  await forget([name])
  // Addresses lead out of a folder too, also by dots that they hold as numbers.
  for (const path of deleted.splice(0))
    expect(new URL(path, 'https://localhost/data/').pathname).toMatch(/^\/data\/kept\/./)
})

test('a value that the app did not write to its end is not there', async () => {
  expect(await keptNames('task')).toEqual(['task/3-1', 'task/3-2', 'task/3-3.new'])
})
