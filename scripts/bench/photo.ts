import type { BrowserContext } from 'playwright'
import { compare } from './bench.ts'
import { signIn } from './orders.ts'

/** A photo of 12 megapixels gets its watermark, beside the same calls by hand. */
export async function benchPhoto(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.route('**/get_leave_message_field', route => route.fulfill({ json: { code: 1, data: [field] } }))
  await context.addInitScript(watch)
  const buffer = await photo(context)

  const subjects = { app: '#/pages/order/order_leave_message?order_id=1', bare: 'bare/photo#' }
  return compare(7, subjects, async (path, run) => {
    // Nothing was chosen yet at an address of its own, so that the form asks nothing.
    const { time, longest } = await draw(context, `${base}${path}&run=${run}`, buffer)
    return { 'photo: ms for a watermark on 12 megapixels': time, 'photo: ms of the longest frame meanwhile': longest }
  })
}

const field = {
  id: 1,
  name: '照片',
  fieldName: 'photo',
  fieldType: 'image',
  defType: 'self',
  display: 1,
  imgStatus: 2,
  watermark: ['cur_name', 'cur_time'],
}

interface Drawn {
  time: number
  longest: number
}

declare global {
  var drawn: Drawn | undefined
}

/** Runs in both pages: measures from the chosen photo to the moment when another one can be shown. */
function watch() {
  let chosen: File | undefined
  let start = 0
  let longest = 0
  addEventListener(
    'change',
    async ({ target }) => {
      chosen = (target as HTMLInputElement).files![0]
      let last = (start = performance.now())
      while (!globalThis.drawn) {
        const now = await new Promise<number>(requestAnimationFrame)
        longest = Math.max(longest, now - last)
        last = now
      }
    },
    true,
  )
  const { createObjectURL } = URL
  URL.createObjectURL = picture => {
    if (chosen && picture !== chosen) globalThis.drawn = { time: performance.now() - start, longest }
    return createObjectURL(picture)
  }
}

/** As full of detail as a street, so that it weighs what a phone's photo does. */
async function photo(context: BrowserContext) {
  const page = await context.newPage()
  const bytes = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4000, 3000)
    const pen = canvas.getContext('2d')!
    for (let spot = 0; spot < 60_000; spot++) {
      pen.fillStyle = `hsl(${(spot * 137) % 360} 60% ${30 + (spot % 50)}%)`
      pen.fillRect((spot * 7919) % 4000, (spot * 104_729) % 3000, 10 + (spot % 60), 10 + (spot % 40))
    }
    const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 })
    return Array.from(new Uint8Array(await jpeg.arrayBuffer()))
  })
  await page.close()
  return Buffer.from(bytes)
}

async function draw(context: BrowserContext, address: string, buffer: Buffer): Promise<Drawn> {
  const page = await context.newPage()
  await page.goto(address)
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加照片' }).click()
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
  const drawn = await page.waitForFunction(() => globalThis.drawn)
  const result = (await drawn.jsonValue())!
  await page.close()
  return result
}
