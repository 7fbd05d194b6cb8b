/*
 * Checks how addresses become file names, and how a download gets its type from its extension, the
 * served type or its first bytes, in that order. Only `fetch` and `location` are replaced.
 */
import { expect, test, vi } from 'vitest'
import { fileName, loadFile } from './documents'

// Relative addresses such as /files/7/photo are resolved against this.
vi.stubGlobal('location', { href: 'https://localhost/#/pages/index/index' })

test.each([
  ['https://cdn.example.com/a/%E6%8A%A5%E5%91%8A%20100%25.docx?e=1', '', '报告_100_.docx'],
  ['https://cdn.example.com/a/%E6%8A%A5%', 'application/pdf', '报_.pdf'],
  ['https://cdn.example.com/a/3#锅炉.pdf?e=1', '', '3_锅炉.pdf'],
  ['/files/7/photo', 'image/svg+xml', 'photo.svg'],
  ['https://cdn.example.com/a/..%2F..%2Fetc', 'text/plain', '.._.._etc'],
])('%s of type "%s" is saved as %s', (url, type, name) => expect(fileName(url, type)).toBe(name))

test('a picture in a data URL gets a name with an extension', () => {
  expect(fileName('data:image/png;base64,AAAA', 'image/png')).toMatch(/^\d+\.png$/)
})

/**
 * Makes one byte per character; UTF-8 would turn \xFF into two.
 */
const bytes = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))

// The body "?" matches no signature, so those types come from the extension.
test.each([
  ['https://cdn.example.com/7/photo', '', bytes('\xFF\xD8\xFF\xE0'), 'photo.jpg', 'image/jpeg'],
  [
    'https://cdn.example.com/7/clip',
    'application/octet-stream',
    bytes('\0\0\0 ftypqt  '),
    'clip.mov',
    'video/quicktime',
  ],
  ['https://cdn.example.com/7/clip.mp4', 'application/octet-stream', bytes('?'), 'clip.mp4', 'video/mp4'],
  ['https://cdn.example.com/7/guide.pdf', '*/*', bytes('?'), 'guide.pdf', 'application/pdf'],
  ['https://cdn.example.com/7/notes', '', bytes('Dear all'), 'notes', ''],
])('%s, served as "%s", is identified by extension or first bytes', async (url, served, body, name, type) => {
  vi.stubGlobal('fetch', async () => new Response(body, { headers: { 'Content-Type': served } }))
  expect(await loadFile(url)).toMatchObject({ name, type })
})
