import { expect, test, vi } from 'vitest'
import { fileName } from './documents'

vi.stubGlobal('location', { href: 'https://localhost/#/pages/index/index' })

test.each([
  ['https://cdn.example.com/a/%E6%8A%A5%E5%91%8A%20100%25.docx?e=1', '', '报告_100_.docx'],
  ['https://cdn.example.com/a/%E6%8A%A5%', 'application/pdf', '_E6_8A_A5_.pdf'],
  ['/files/7/photo', 'image/svg+xml', 'photo.svg'],
  ['https://cdn.example.com/a/..%2F..%2Fetc', 'text/plain', '.._.._etc'],
])('%s is kept as %s', (url, type, name) => expect(fileName(url, type)).toBe(name))

test('a picture without an address gets a name with an ending', () => {
  expect(fileName('data:image/png;base64,AAAA', 'image/png')).toMatch(/^\d+\.png$/)
})
