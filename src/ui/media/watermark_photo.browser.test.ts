import { expect, test, vi } from 'vitest'
import { stored, type User } from '@/api/stored'
import { currentPosition } from '@/platform/position'
import { watermarked, watermarkLines } from './watermark_photo'

vi.mock('@/platform/position')

/** A white photo whose camera may have been held upright. */
async function photo(width: number, height: number, turned = false) {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg' })
  // Orientation 6: to be shown a quarter turn clockwise.
  const exif = [
    ...[0xff, 0xe1, 0, 34, ...new TextEncoder().encode('Exif\0\0MM'), 0, 42, 0, 0, 0, 8, 0, 1],
    ...[1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0],
  ]
  const parts = turned ? [jpeg.slice(0, 2), new Uint8Array(exif), jpeg.slice(2)] : [jpeg]
  return new File(parts, 'IMG_1.HEIC.jpeg', { type: 'image/jpeg' })
}

/** The size of a photo and the places of its red rows: top, bottom, left and right. */
async function look(file: File) {
  const { width, height } = await createImageBitmap(file)
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.drawImage(await createImageBitmap(file), 0, 0)
  const { data } = context.getImageData(0, 0, width, height)
  const rows: { top: number; bottom: number; left: number; right: number }[] = []
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const at = (y * width + x) * 4
      if (data[at]! < 150 || data[at + 1]! > 120) continue
      const last = rows.at(-1)
      if (!last || y > last.bottom + 20) rows.push({ top: y, bottom: y, left: x, right: x })
      else Object.assign(last, { bottom: y, left: Math.min(last.left, x), right: Math.max(last.right, x) })
    }
  return { size: [width, height], rows }
}

test('each line stands in a row of its own, the last 100 pixels above the edge', async () => {
  const drawn = await watermarked(await photo(900, 1000), [
    { name: '人员：', addText: '王海波' },
    { name: '时间：', addText: '2026-12-22 15:20:00' },
    { name: '地点：', addText: '广州市天河区体育东路' },
  ])
  expect(drawn).toMatchObject({ name: 'IMG_1.HEIC.jpg', type: 'image/jpeg' })
  const { size, rows } = await look(drawn)
  expect(size).toEqual([900, 1000])
  expect(rows.map(({ bottom }) => Math.round(bottom / 100))).toEqual([7, 8, 9])
  for (const { left, top, bottom } of rows) {
    expect(left).toBeGreaterThanOrEqual(20)
    expect(left).toBeLessThan(35)
    expect(bottom - top).toBeLessThan(60)
  }
})

test('a long line keeps its distance from the right edge', async () => {
  const { rows } = await look(
    await watermarked(await photo(600, 500), [{ name: '地点：', addText: '广州'.repeat(10) }]),
  )
  expect(rows.length).toBeGreaterThan(1)
  expect(rows[1]!.left).toBeGreaterThan(150)
  for (const { right } of rows) expect(right).toBeLessThanOrEqual(550)
})

test('a photo taken upright stays upright', async () => {
  const { size } = await look(await watermarked(await photo(600, 400, true), []))
  expect(size).toEqual([400, 600])
})

test('what is no photo is told', async () => {
  await expect(watermarked(new File(['x'], 'x.jpg'), [])).rejects.toThrow('照片无法读取')
})

test('a field says which lines it wants, and in which order', async () => {
  stored.user = { name: '王海波' } as User
  const [time, name] = await watermarkLines(['cur_time', 'other', 'cur_name'])
  expect(time).toEqual({ name: '时间：', addText: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/) })
  expect(name).toEqual({ name: '人员：', addText: '王海波' })
  expect(currentPosition).not.toHaveBeenCalled()

  const address = { province: '', city: '广州市', district: '天河区', street: '', streetNum: '', poiName: '体育中心' }
  vi.mocked(currentPosition).mockResolvedValueOnce({ lat: 23.1, lng: 113.3, address })
  expect(await watermarkLines(['cur_address'])).toEqual([{ name: '地点：', addText: '广州市天河区体育中心' }])
  vi.mocked(currentPosition).mockRejectedValueOnce(new Error('denied'))
  expect(await watermarkLines(['cur_address'])).toEqual([{ name: '地点：', addText: '未开启定位权限' }])
})
