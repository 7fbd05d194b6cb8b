import dayjs from 'dayjs'
import { stored } from '@/api/stored'
import { currentPosition } from '@/platform/position'
import { makeQueue } from '@/platform/queue'
import type { WatermarkLine } from './drawPhoto'

/** The lines that can be written on a photo, by the key that a field uses. */
const lineKinds: Record<string, [label: string, text: (takenAt?: Date) => string | Promise<string>]> = {
  cur_name: ['人员：', () => stored.user?.name ?? ''],
  cur_time: ['时间：', takenAt => dayjs(takenAt).format('YYYY-MM-DD HH:mm:ss')],
  cur_address: ['地点：', addressText],
}

/** How long after a photo the phone's position still counts as its place, in milliseconds. */
const MAX_DELAY = 5 * 60_000

async function addressText(takenAt = new Date()) {
  if (Date.now() - takenAt.getTime() > MAX_DELAY) return '未知'
  try {
    const { lat, lng, address } = await currentPosition()
    const name = address && address.city + address.district + address.poiName
    return name || `${lat.toFixed(6)}, ${lng.toFixed(6)}`
  } catch {
    return '未开启定位权限'
  }
}

/** Returns the lines that a field wants on a photo. `takenAt`: the time of the photo, by default now. */
export function watermarkLines(keys: string[], takenAt?: Date): Promise<WatermarkLine[]> {
  const kinds = keys.filter(key => Object.hasOwn(lineKinds, key)).map(key => lineKinds[key]!)
  return Promise.all(kinds.map(async ([name, text]) => ({ name, addText: await text(takenAt) })))
}

/** One photo at a time: each takes some 100 MB while it is drawn. */
const oneByOne = makeQueue()

/** Returns the photo with these lines at the bottom, as a JPEG. Above 16 megapixels, it is scaled down. */
export async function drawWatermark(photo: File, lines: WatermarkLine[]): Promise<File> {
  const image = await oneByOne(() => draw(photo, lines))
  return new File([image], photo.name.replace(/(\.\w+)?$/, '.jpg'), { type: 'image/jpeg' })
}

/** Draws in a worker, so that the page doesn't freeze. */
async function draw(photo: File, lines: WatermarkLine[]): Promise<Blob> {
  const worker = new Worker(new URL('./photoWorker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Blob | undefined>) => (data ? resolve(data) : reject(unreadable()))
      // Offline, a browser can't load the worker's file.
      worker.onerror = () => resolve(import('./drawPhoto').then(({ drawPhoto }) => drawPhoto(photo, lines)))
      worker.postMessage([photo, lines])
    })
  } finally {
    worker.terminate()
  }
}

const unreadable = () => new Error('照片无法读取')

/** Compresses a photo without visible loss. Anything but a large JPEG stays as it is. */
export async function compressPhoto(photo: File): Promise<File> {
  if (photo.type !== 'image/jpeg' || photo.size < 1_000_000) return photo
  const smaller = await drawWatermark(photo, []).catch(() => photo)
  return smaller.size < photo.size ? smaller : photo
}
