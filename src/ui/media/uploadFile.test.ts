/*
 * Checks where an upload goes, what is sent along and which errors reach the caller. The token
 * request and `sendForm` are mocked, so nothing leaves the test, while choosing the way, building
 * the form and reading the reply run for real. Each test starts from a logged-in user, a cloud
 * token and a good server reply, and overrides what it needs.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { get_token } from '@/api/endpoints/setting'
import { RequestError } from '@/api/request'
import { stored, type User } from '@/api/stored'
import { sendForm } from './sendForm'
import { type FileKind, uploadFile } from './uploadFile'

vi.mock('@/api/endpoints/setting')
vi.mock('./sendForm')

const file = new File(['x'], '现场.MP4')
const answer = (text: string, status = 200) => vi.mocked(sendForm).mockResolvedValue({ status, text })
const token = (upload_token: string) => ({
  code: 1,
  msg: '',
  data: { upload_token, config: { protocol: 'https', domain: 'cdn.example.com' } },
})

beforeEach(() => {
  // Forgets earlier calls, on which `lastCall` and the check that nothing was sent depend.
  vi.mocked(sendForm).mockClear()
  Object.assign(stored, { user_token: 'secret', device_type: 'android', user: { id: 7, merchant_id: 3 } as User })
  vi.mocked(get_token).mockResolvedValue(token('t1'))
  answer('{"code":1,"msg":"上传成功","data":{"href":"https://api/a.mp4"}}')
})

// An `image` or a `file` doesn't ask for a token by default, so having one changes nothing for
// them.
test.each<[FileKind, string]>([
  ['image', 't1'],
  ['file', 't1'],
  ['video', ''],
  ['audio', ''],
])('%s with the cloud token "%s" goes to the own server, with the login', async (kind, upload_token) => {
  vi.mocked(get_token).mockResolvedValue(token(upload_token))
  expect(await uploadFile(kind, file)).toBe('https://api/a.mp4')
  const [url, form, headers] = vi.mocked(sendForm).mock.lastCall!
  expect(url).toMatch(/\/api\/merchant_user\/upload\/upload_file$/)
  expect(form).toEqual({ user_id: 7, mer_id: 3, filetype: kind, file })
  expect(headers).toEqual({ 'XX-Token': 'secret', 'XX-Device-Type': 'android' })
})

test('the cloud storage gets its own token and never the login', async () => {
  answer('{"key":"stored.mp4"}')
  expect(await uploadFile('video', file)).toBe('https://cdn.example.com/stored.mp4')
  const [, form, headers] = vi.mocked(sendForm).mock.lastCall!
  // The key is made of the time in milliseconds, which has 13 digits, a random UUID and the file's
  // own ending, with its capitals kept.
  expect(form).toEqual({ filetype: 'video', token: 't1', key: expect.stringMatching(/^\d{13}.+\.MP4$/), file })
  expect(headers).toEqual({})
})

// The last column needs to be just a part of the message: a status of 502 is found inside the
// longer text about the server.
test.each<[string, FileKind, string, number, string]>([
  ['a hotel login page', 'image', '<html>Welcome</html>', 200, '网络或服务器异常'],
  ['a refusal', 'image', '{"code":0,"msg":"格式不支持","data":null}', 200, '格式不支持'],
  ['success without an address', 'image', '{"code":1,"msg":"上传成功","data":{}}', 200, '上传失败'],
  ['a server that is down', 'image', '<html>', 502, '502'],
  ['a refusal of the cloud storage', 'video', '{"error":"expired token"}', 401, 'expired token'],
  ['a page instead of the cloud storage', 'video', '<html>Welcome</html>', 200, '请稍后重试'],
])('%s is an upload error', async (_, kind, text, status, reason) => {
  answer(text, status)
  await expect(uploadFile(kind, file)).rejects.toThrow(reason)
})

// A failed token request ends the upload; it doesn't fall back to the own server.
test('nothing is sent if the token fails to load', async () => {
  vi.mocked(get_token).mockRejectedValue(new RequestError('网络连接失败', ''))
  await expect(uploadFile('video', file)).rejects.toThrow('网络连接失败')
  expect(sendForm).not.toHaveBeenCalled()
})
