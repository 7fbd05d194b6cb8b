/*
 * Draws blank photos and reads back what a maker of watermarks must keep: where each row of text
 * lands, the picture's size, name and type, and which way up it is. Most tests go through
 * `drawWatermark`, as the app does; the one on rows calls `drawPhoto` directly to watch the
 * canvas. The last test draws nothing and checks how a field's keys become lines, with the
 * position mocked.
 */
import { expect, test, vi } from 'vitest'
import { stored, type User } from '@/api/stored'
import { currentPosition } from '@/platform/position'
import { drawPhoto } from './drawPhoto'
import { drawWatermark, watermarkLines } from './watermark_photo'

// Vitest hoists this above the imports, so `watermark_photo.ts` gets the mocked position as well.
// No test asks the device where it is.
vi.mock('@/platform/position')

/** Returns a white photo. `turned`: the camera was held upright. */
async function photo(width: number, height: number, turned = false) {
  // Width and height are those of the stored pixels. With `turned`, viewers swap them: 600 by 400
  // is shown as 400 by 600.
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg' })
  // Orientation 6: to be shown a quarter turn clockwise.
  const exif = [
    0xff,
    0xe1,
    0,
    34,
    ...new TextEncoder().encode('Exif\0\0MM'),
    0,
    42,
    0,
    0,
    0,
    8,
    0,
    1,
    1,
    0x12,
    0,
    3,
    0,
    0,
    0,
    1,
    0,
    6,
    0,
    0,
    0,
    0,
    0,
    0,
  ]
  // The Exif block goes right behind the two bytes that start every JPEG. The picture itself is
  // not encoded again.
  const parts = turned ? [jpeg.slice(0, 2), new Uint8Array(exif), jpeg.slice(2)] : [jpeg]
  return new File(parts, 'IMG_1.HEIC.jpeg', { type: 'image/jpeg' })
}

/**
 * `createImageBitmap` follows the Exif orientation by default, so this is the size as displayed,
 * not as stored.
 */
async function sizeOf(file: File) {
  const { width, height } = await createImageBitmap(file)
  return [width, height]
}

test('each line has its own row, the last one 100 pixels above the edge', async () => {
  // The spy still draws. It works only because `drawPhoto` runs on the page here: a worker has
  // prototypes of its own, which a spy on the page doesn't reach.
  const written = vi.spyOn(OffscreenCanvasRenderingContext2D.prototype, 'fillText')
  // The test must not depend on the machine's fonts.
  const width = (text: string) => ({ width: text.length * 50 }) as TextMetrics
  vi.spyOn(OffscreenCanvasRenderingContext2D.prototype, 'measureText').mockImplementation(width)
  await drawPhoto(await photo(900, 1000), [
    { name: '人员：', addText: '王海波' },
    { name: '地点：', addText: '广州市天河区体育东路一百号之二' },
  ])
  // At 50 pixels a character, the first 16 characters of the address line take 800 of the 900
  // pixels, and the last two wrap. They start at 170, which is 20 plus the three characters of the
  // label, so they stand below the text and not below the label.
  expect(written.mock.calls).toEqual([
    ['人员：王海波', 20, 700],
    ['地点：广州市天河区体育东路一百号', 20, 800],
    ['之二', 170, 900],
  ])
  vi.restoreAllMocks()
})

test('the photo keeps its size, and is a JPEG', async () => {
  const drawn = await drawWatermark(await photo(900, 1000), [{ name: '人员：', addText: '王海波' }])
  // Only the last extension is replaced: `.jpeg` becomes `.jpg`, while `.HEIC` stays as part of
  // the name.
  expect(drawn).toMatchObject({ name: 'IMG_1.HEIC.jpg', type: 'image/jpeg' })
  expect(await sizeOf(drawn)).toEqual([900, 1000])
})

test('a photo taken upright stays upright', async () => {
  expect(await sizeOf(await drawWatermark(await photo(600, 400, true), []))).toEqual([400, 600])
})

test('a file that is no photo is refused', async () => {
  await expect(drawWatermark(new File(['x'], 'x.jpg'), [])).rejects.toThrow('照片无法读取')
})

test('a field sets the lines of its watermark and their order', async () => {
  stored.user = { name: '王海波' } as User
  // An unknown key such as `other` is dropped without leaving a gap, so the two results stand side
  // by side.
  const [time, name] = await watermarkLines(['cur_time', 'other', 'cur_name'])
  expect(time).toEqual({ name: '时间：', addText: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/) })
  expect(name).toEqual({ name: '人员：', addText: '王海波' })
  // The position is looked up only for a field that wants the address.
  expect(currentPosition).not.toHaveBeenCalled()

  // The text joins city, district and place name; the empty parts here play no role in it.
  const address = { province: '', city: '广州市', district: '天河区', street: '', streetNum: '', poiName: '体育中心' }
  vi.mocked(currentPosition).mockResolvedValueOnce({ lat: 23.1, lng: 113.3, address })
  expect(await watermarkLines(['cur_address'])).toEqual([{ name: '地点：', addText: '广州市天河区体育中心' }])
  // A refused position becomes the text of the line instead of an error, so the photo can still be
  // drawn.
  vi.mocked(currentPosition).mockRejectedValueOnce(new Error('denied'))
  expect(await watermarkLines(['cur_address'])).toEqual([{ name: '地点：', addText: '未开启定位权限' }])
})
