/*
 * Checks that the signature page uploads a drawing once as an upright image, keeps it when the
 * upload fails, and can store it on the phone instead. The app is started once, and each test
 * opens the page, draws with synthetic pointer events, then confirms or goes back. The address or
 * file name arrives through the promise of the opened page, while a spy on XMLHttpRequest counts
 * the uploads.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import App from '@/App.vue'
import { back, currentPage, open, startStack } from '@/navigation/stack'
import { listNames, readFile } from '@/platform/fileStore'

beforeAll(async () => {
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
  location.hash = '#/pages/login/login'
  await startStack()
  createApp(App).mount(document.body.appendChild(Object.assign(document.createElement('div'), { id: 'app' })))
})

const sent = vi.spyOn(XMLHttpRequest.prototype, 'send')
// Vitest runs a function returned by beforeEach as a cleanup, and mockClear returns the mock,
// which is a function. `void` prevents that call.
beforeEach(() => void sent.mockClear())

const confirm = () => userEvent.click(page.getByText('确定'))

/** Draws with a finger. Points are fractions of the pad, whose top is the screen's right edge. */
async function draw(...points: [along: number, down: number][]) {
  const canvas = document.querySelector('canvas')!
  const { left, top } = canvas.getBoundingClientRect()
  const { clientWidth: width, clientHeight: height } = canvas
  // The pad is turned by a quarter: `along` runs down the screen, `down` from right to left. The
  // point [0.1, 0.3] lies at 70 % of the width and 10 % of the height.
  const touch = (type: string, [along, down]: [number, number]) =>
    canvas.dispatchEvent(
      new PointerEvent(type, { pointerId: 1, clientX: left + width * (1 - down), clientY: top + height * along }),
    )
  // The browser knows no active pointer for these synthetic events, so the real method would
  // throw.
  canvas.setPointerCapture = () => {}
  touch('pointerdown', points[0]!)
  for (const point of points) touch('pointermove', point)
  touch('pointerup', points.at(-1)!)
  return { width, height }
}

/** The bounds of the drawn lines, as fractions of the image. */
async function inkOf(file: Blob) {
  const image = await createImageBitmap(file)
  const { width, height } = image
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.drawImage(image, 0, 0)
  const { data } = context.getImageData(0, 0, width, height)
  // A pixel takes four bytes, the fourth being alpha, so this keeps the pixels that are not fully
  // transparent.
  const inked = Array.from({ length: width * height }, (_, at) => at).filter(at => data[at * 4 + 3])
  const across = inked.map(at => (at % width) / width)
  const down = inked.map(at => Math.floor(at / width) / height)
  // Spreading a list this long into Math.min could exceed the limit for arguments.
  const range = (parts: number[]) => [parts.reduce((a, b) => Math.min(a, b)), parts.reduce((a, b) => Math.max(a, b))]
  return { width, height, across: range(across), down: range(down) }
}

/** Returns a function, since a returned promise would be awaited here. */
async function openPage(query = {}) {
  const closed = open('pages/order/order_sign', query)
  await expect.element(page.getByText('请在此处签名')).toBeVisible()
  return async () => (await closed).sign_url
}

test('a signature is uploaded once, upright, and only if there is one', async () => {
  const answer = await openPage()
  await draw([0.5, 0.5])
  await confirm()
  await expect.element(page.getByText('请先签名')).toBeVisible()
  await draw([0.2, 0.2], [0.5, 0.2])
  await userEvent.click(page.getByText('清除'))
  const size = await draw([0.1, 0.1], [0.3, 0.3], [0.4, 0.1])
  await confirm()
  const address = await answer()
  expect(sent).toHaveBeenCalledOnce()
  const ink = await inkOf(await (await fetch(address!)).blob())
  // The image is turned upright, so the pad's height becomes its width, counted in device pixels.
  expect([ink.width, ink.height]).toEqual([size.height, size.width].map(side => side * devicePixelRatio))
  expect(ink.across[0]).toBeCloseTo(0.1, 1)
  // A remnant of the cleared stroke would reach 0.5.
  expect(ink.across[1]).toBeCloseTo(0.4, 1)
  expect(ink.down[0]).toBeCloseTo(0.1, 1)
  expect(ink.down[1]).toBeLessThan(0.32)
})

test('a signature whose upload fails is kept; leaving the page returns nothing', async () => {
  const answer = await openPage()
  await draw([0.1, 0.1], [0.3, 0.3])
  // Replaces one call only: the request fails at once and nothing leaves the browser.
  sent.mockImplementationOnce(function (this: XMLHttpRequest) {
    this.dispatchEvent(new ProgressEvent('error'))
  })
  await confirm()
  await expect.element(page.getByText('网络连接失败')).toBeVisible()
  // Leaves time for a delayed closing, so that the next check means the page really stayed.
  await new Promise(done => setTimeout(done, 1700))
  expect(currentPage.value?.route).toBe('pages/order/order_sign')
  await back()
  expect(await answer()).toBeUndefined()
})

test('a signature made offline is saved on the phone and not sent', async () => {
  const answer = await openPage({ kept_for: 'a/record', xunjian: 1 })
  await draw([0.1, 0.1], [0.3, 0.3])
  await confirm()
  const name = await answer()
  expect(await listNames('a')).toEqual([name])
  const file = await readFile(name!)
  expect(file?.type).toBe('image/png')
  expect(sent).not.toHaveBeenCalled()
})
