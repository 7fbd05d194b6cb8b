/*
 * Drives useUpdate from the server's reply to the install, with the network, the platform and the
 * toasts replaced. The signature check is not mocked: a key pair made here signs the package, and
 * the public half goes into the environment variable that the check reads. Each test first gets an
 * offer through check_update, then calls upgrade_checked, and looks at the toasts, the platform
 * calls and the state that is left.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openLink } from '@/platform/links'
import { canInstall, download, install, restart } from '@/platform/version'
import { showToast } from '@/ui/toast'
import { useUpdate } from './update'

vi.mock('@/ui/toast')
vi.mock('@/platform/links')
vi.mock('@/platform/version')

const rsa = {
  name: 'RSASSA-PKCS1-v1_5',
  hash: 'SHA-256',
  modulusLength: 2048,
  publicExponent: new Uint8Array([1, 0, 1]),
}
/**
 * The keys must be extractable, or exportKey below would reject.
 */
const { privateKey, publicKey } = await crypto.subtle.generateKey(rsa, true, ['sign', 'verify'])
const base64 = (bytes: ArrayBuffer) => Buffer.from(bytes).toString('base64')
vi.stubEnv('VITE_UPDATE_KEY', base64(await crypto.subtle.exportKey('spki', publicKey)))

const file = new Blob(['a new app'])
const signature = base64(await crypto.subtle.sign(rsa.name, privateKey, await file.arrayBuffer()))
const full = {
  update_flag: 1,
  version: '1.5.0',
  update_url: 'https://files/app',
  update_tips: '更快',
  size: 9,
  signature,
}
const partial = { wgt_flag: '1', version: '1.4.7', wgt_url: 'https://files/part', forceupdate: 1, size: 9, signature }

/**
 * Each toast gets one argument, so flattening the calls gives the texts in order.
 */
const toasts = () => vi.mocked(showToast).mock.calls.flat()
const answer = (reply: unknown, status = 200) =>
  vi.stubGlobal(
    'fetch',
    async () => new Response(typeof reply === 'string' ? reply : JSON.stringify(reply), { status }),
  )

beforeEach(() => {
  // Also drops the implementations that single tests set, so the defaults must be set again after
  // it. Without them canInstall would return undefined, and upgrades would go to openLink.
  vi.resetAllMocks()
  vi.mocked(canInstall).mockReturnValue(true)
  vi.mocked(download).mockResolvedValue(file)
})

async function offered(data: object) {
  answer({ code: 1, data })
  const update = useUpdate()
  await update.check_update(false)
  return update
}

// The unreadable reply fails to parse and becomes an empty object, so it has no code and counts as
// a refusal without a message.
test.each([
  ['nothing new', { code: 1, data: { update_flag: 0 } }, ['已经是最新版本']],
  ['no data', { code: 1 }, ['已经是最新版本']],
  ['a refusal', { code: 0, msg: '忙' }, ['请求升级出错：忙']],
  ['an unreadable reply', '<html>', ['请求升级出错：']],
])('a check that returns %s', async (_, reply, texts) => {
  answer(reply, 200)
  const { offer, check_update } = useUpdate()
  await check_update(true)
  expect(toasts()).toEqual(texts)
  expect(offer.value).toBeUndefined()
})

test('an offline check and an automatic one show no message', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))
  await useUpdate().check_update(true)
  // Passing false for the notice is what keeps this check silent, although the server did answer.
  await offered({ update_flag: 0 })
  expect(toasts()).toEqual([])
})

test('a full package is preferred, and each is installed as its own kind', async () => {
  // Both flags are set here, and update_flag is looked at first. Only the partial data has
  // forceupdate, which survives the spread and makes the offer forced.
  const update = await offered({ ...partial, ...full })
  expect(update.offer.value).toMatchObject({ version: '1.5.0', tips: '更快', forced: true })
  await update.upgrade_checked()
  expect(download).toHaveBeenCalledWith(full.update_url, expect.anything(), expect.anything())
  expect(install).toHaveBeenCalledWith(file, 'full')
  expect(restart).toHaveBeenCalled()

  await (await offered(partial)).upgrade_checked()
  expect(install).toHaveBeenLastCalledWith(file, 'partial')
})

// A missing signature is checked as an empty one. The wrong one differs in its first character
// only, so it still decodes to the same length and fails in the verification itself. The http
// address is turned down before any download.
test.each([
  ['that is not signed', { signature: undefined }],
  ['with a wrong signature', { signature: signature.replace(/^./, first => (first === 'A' ? 'B' : 'A')) }],
  ['from an insecure address', { update_url: 'http://files/app' }],
])('a package %s is not installed, and does not block the app', async (_, changes) => {
  const update = await offered({ ...full, forceupdate: 1, ...changes })
  await update.upgrade_checked()
  expect(toasts()).toEqual(['安装包未通过安全校验，未安装'])
  expect(install).not.toHaveBeenCalled()
  expect(update.offer.value).toBeUndefined()
})

// In all three cases the offer stays while the running task is cleared, so upgrade_checked can be
// called again.
test.each([
  ['fails', () => vi.mocked(download).mockRejectedValue(new Error('断开')), '下载失败:断开'],
  ['is refused', () => vi.mocked(download).mockResolvedValue(undefined), '下载失败，网络错误'],
  ['cannot be installed', () => vi.mocked(install).mockRejectedValue(new Error('full')), '升级失败'],
])('a package that %s can be retried', async (_, prepare, text) => {
  const update = await offered(full)
  prepare()
  await update.upgrade_checked()
  expect(toasts()).toEqual([text])
  expect(update.update_flag.value).toBe(false)
  expect(update.offer.value).toBeDefined()
  expect(restart).not.toHaveBeenCalled()
})

test('progress uses the offered size if the length is unknown, and stops at 100', async () => {
  const update = await offered(full)
  const seen: number[] = []
  vi.mocked(download).mockImplementation(async (_, progress) => {
    // The offer's size is 9. 3 of 12 gives 25; 3 of 9 gives 33.3, rounded down to 33; 99 of 9
    // would give 1100 and is capped at 100.
    for (const [loaded, total] of [[3, 12], [3], [99]] as [number, number?][]) {
      progress(loaded, total)
      seen.push(update.update_process.value)
    }
    return undefined
  })
  await update.upgrade_checked()
  expect(seen).toEqual([25, 33, 100])
})

test('a cancelled download installs nothing and keeps the offer', async () => {
  const update = await offered(full)
  let arrive: (file: Blob) => void = () => {}
  // This download ignores the abort signal, so the file still arrives after the cancellation and
  // the code has to check the signal itself.
  vi.mocked(download).mockReturnValue(new Promise(resolve => (arrive = resolve)))
  // Not awaited yet: the call runs up to the pending download synchronously, so the flag and the
  // recorded arguments can be checked right after it.
  const done = update.upgrade_checked()
  expect(update.update_flag.value).toBe(true)
  update.upgrade_break()
  expect(vi.mocked(download).mock.calls[0]![2]!.aborted).toBe(true)
  arrive(file)
  await done
  expect(install).not.toHaveBeenCalled()
  expect(toasts()).toEqual([])
  expect(update).toMatchObject({ update_flag: { value: false }, offer: { value: { version: '1.5.0' } } })
})

test('the system opens packages that the app cannot install', async () => {
  vi.mocked(canInstall).mockReturnValue(false)
  // The address must be https for this path, as upgrade_checked opens no other link.
  await (await offered(full)).upgrade_checked()
  expect(openLink).toHaveBeenCalledWith(full.update_url)
  expect(download).not.toHaveBeenCalled()
})
