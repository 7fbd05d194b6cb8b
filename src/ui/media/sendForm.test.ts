/*
 * Tests uploads against fake requests: their timeout, cancelling, file names and choice of client.
 * Each request that is sent lands in `FakeRequest.sent`, and the test then plays the server by
 * calling its handlers. Time is faked too, so minutes pass at once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sendForm } from './sendForm'

/** A fake request, which knows the client that made it. */
class FakeRequest {
  static sent: FakeRequest[] = []
  upload: { onprogress?: (event: object) => void } = {}
  status = 200
  responseText = 'stored'
  onload = () => {}
  onerror = () => {}
  onabort = () => {}
  form = new FormData()
  /**
   * `sendForm` creates the phone's client without arguments, while the mocked `webViewRequest`
   * names its own.
   */
  constructor(readonly by = 'phone') {}
  open() {}
  setRequestHeader() {}
  send(form: FormData) {
    this.form = form
    FakeRequest.sent.push(this)
  }
  abort() {
    this.onabort()
  }
  leaves(loaded: number) {
    this.upload.onprogress!({ loaded, total: 8 })
  }
}

/**
 * Mock factories run before the imports, so the object they share must be hoisted as well.
 */
const system = vi.hoisted(() => ({ isNative: true, platform: 'android' }))
vi.mock('@/platform/system', () => system)
vi.mock('@/platform/http', () => ({ TIMEOUT: 60_000, webViewRequest: () => new FakeRequest('web view') }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', FakeRequest)
  vi.stubGlobal('navigator', { onLine: true })
  FakeRequest.sent = []
})

function upload(megabytes: number, signal?: AbortSignal) {
  // Only claims the size, so no test has to allocate 90 megabytes.
  const file = Object.defineProperty(new File(['x'], '上海.MP4'), 'size', { value: megabytes * 2 ** 20 })
  const onProgress = vi.fn()
  // Turns a failure into its message, so tests compare texts in either case.
  const answer = sendForm('https://files/x', { file }, {}, { onProgress, signal }).then(
    ({ text }) => text,
    (error: Error) => error.message,
  )
  return { answer, onProgress, request: FakeRequest.sent[0]! }
}

test('an upload times out only without progress', async () => {
  const { answer, onProgress, request } = upload(1)
  // Almost five minutes pass in total, but each step stays below the 60 seconds allowed without
  // progress. One of 8 is 12.5%, reported as 12.
  for (let loaded = 0; loaded < 5; loaded++) {
    request.leaves(loaded)
    await vi.advanceTimersByTimeAsync(59_000)
  }
  expect(onProgress.mock.calls.flat()).toEqual([0, 12, 25, 37, 50])
  // Completes 60 seconds since the last progress.
  await vi.advanceTimersByTimeAsync(1000)
  expect(await answer).toContain('上传超时')
})

test('a cancelled upload is not sent', async () => {
  expect(await upload(1, AbortSignal.abort()).answer).toBe('已取消上传')
  expect(FakeRequest.sent).toEqual([])
})

test.each([
  ['android', '__.MP4'],
  ['ios', '上海.MP4'],
])('a file name has only characters that %s can send', (platform, name) => {
  // The platform stays set for the tests below.
  system.platform = platform
  expect((upload(1).request.form.get('file') as File).name).toBe(name)
})

function breakOff(request: FakeRequest) {
  // Progress before the error shows that the web view could send, so the phone's client must not
  // try again.
  request.leaves(1)
  request.onerror()
}

/** The file's size, how its first request ends, and which clients send. */
test.each<[string, megabytes: number, (request: FakeRequest) => void, by: string[], string]>([
  ['that is small', 9, request => request.onload(), ['phone'], 'stored'],
  ['that the server accepts from the web view', 90, request => request.onload(), ['web view'], 'stored'],
  ['that the web view cannot send', 20, request => request.onerror(), ['web view', 'phone'], 'stored'],
  ['too large without the web view', 90, request => request.onerror(), ['web view'], '文件过大'],
  ['whose connection breaks on the way', 20, breakOff, ['web view'], '网络连接失败，请检查网络后重试'],
])('a phone sends a file %s', async (_, megabytes, happens, by, result) => {
  const { answer, request } = upload(megabytes)
  happens(request)
  // Lets the failure reach `sendForm`, which may then send a second request.
  await vi.advanceTimersByTimeAsync(0)
  FakeRequest.sent[1]?.onload()
  expect(await answer).toBe(result)
  expect(FakeRequest.sent.map(sent => sent.by)).toEqual(by)
})
