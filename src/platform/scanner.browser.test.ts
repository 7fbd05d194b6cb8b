/*
 * Opens the scanner and uses it as a user would, through its buttons and messages. One test feeds
 * generated pictures to its file input, the other refuses the camera once. Both then await the
 * promise of `scan`, which stays pending until a code is read or the scanner is closed.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import writer from 'zxing-wasm/writer/zxing_writer.wasm?url'
import { scan } from './scanner'

// Loads the writer's WebAssembly from the URL that the bundler provides, not from the library's
// default address.
prepareZXingModule({ overrides: { locateFile: () => writer } })

async function picture(text: string, format: 'QRCode' | 'Code128') {
  const { image } = await writeBarcode(text, { format, scale: 4, addQuietZones: true })
  return new File([image!], 'code.png', { type: 'image/png' })
}

async function choose(file: File) {
  // The browser's own file dialog would be in the way.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {})
  await page.getByRole('button', { name: '从相册选择' }).click()
  await userEvent.upload(document.querySelector('input[type=file]')!, file)
}

test.for([
  ['QRCode', 'https://example.com/customer/index/index/c3BhcmVfaWQ9NQ=='],
  ['Code128', 'SN-2024/0815'],
] as const)('reads a %s from a picture, after a picture without a code', async ([format, text]) => {
  const result = scan()
  // Text with a PNG name can't be decoded. The scanner must show its message and stay open, since
  // the next picture answers the same `result`.
  await choose(new File(['no picture'], 'notes.png', { type: 'image/png' }))
  await expect.element(page.getByText('未识别到二维码，请重试')).toBeVisible()
  await choose(await picture(text, format))
  expect(await result).toBe(text)
  expect(document.querySelector('video')).toBeNull()
})

test('a refused camera shows a message, works after returning from the settings, and can be closed', async () => {
  // Only the first request is refused; later ones reach the browser's own camera.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  const result = scan()
  const problem = page.getByText('没有相机权限，请在系统设置中开启')
  await expect.element(problem).toBeVisible()
  for (const hidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    // `appVisible` turns false, then true. Without a tick between them, Vue would merge both
    // changes, and a default watcher would notice neither.
    await nextTick()
  }
  await expect.element(problem).not.toBeInTheDocument()
  await page.getByRole('button', { name: '关闭' }).click()
  expect(await result).toBeUndefined()
})
