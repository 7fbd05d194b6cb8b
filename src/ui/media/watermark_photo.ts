import dayjs from 'dayjs'
import { stored } from '@/api/stored'
import { currentPosition } from '@/platform/position'
import { makeQueue } from '@/platform/queue'
import type { WatermarkLine } from './drawPhoto'

/** What a photo can say of itself, by the name under which a field asks for it. */
const lines: Record<string, [label: string, text: (taken?: Date) => string | Promise<string>]> = {
  cur_name: ['人员：', () => stored.user?.name ?? ''],
  cur_time: ['时间：', taken => dayjs(taken).format('YYYY-MM-DD HH:mm:ss')],
  cur_address: ['地点：', place],
}

/** How long after a photo the phone's position still tells where it was taken. */
const LATE = 5 * 60_000

async function place(taken = new Date()) {
  if (Date.now() - taken.getTime() > LATE) return '未知'
  try {
    const { lat, lng, address } = await currentPosition()
    const name = address && address.city + address.district + address.poiName
    return name || `${lat.toFixed(6)}, ${lng.toFixed(6)}`
  } catch {
    return '未开启定位权限'
  }
}

/** The lines that a field wants on a photo: one that is taken now, or was before the app ended. */
export function watermarkLines(wanted: string[], taken?: Date): Promise<WatermarkLine[]> {
  const known = wanted.filter(entry => Object.hasOwn(lines, entry)).map(entry => lines[entry]!)
  return Promise.all(known.map(async ([name, text]) => ({ name, addText: await text(taken) })))
}

/** One photo at a time: each takes some 100 MB while it is drawn. */
const inTurn = makeQueue()

/** The photo with these lines at its bottom, as a JPEG of the same size. */
export async function drawWatermark(photo: File, lines: WatermarkLine[]): Promise<File> {
  const image = await inTurn(() => draw(photo, lines))
  return new File([image], photo.name.replace(/(\.\w+)?$/, '.jpg'), { type: 'image/jpeg' })
}

/** Draws beside the page, which does not stand still meanwhile. */
async function draw(photo: File, lines: WatermarkLine[]): Promise<Blob> {
  const worker = new Worker(new URL('./photoWorker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Blob | undefined>) => (data ? resolve(data) : reject(unreadable()))
      // A browser without a network cannot fetch its file.
      worker.onerror = () => resolve(import('./drawPhoto').then(({ drawPhoto }) => drawPhoto(photo, lines)))
      worker.postMessage([photo, lines])
    })
  } finally {
    worker.terminate()
  }
}

const unreadable = () => new Error('照片无法读取')

/** A photo as light as it can be sent without losing detail. What is not a photo of a camera stays as it is. */
export async function compressPhoto(photo: File): Promise<File> {
  if (photo.type !== 'image/jpeg' || photo.size < 1_000_000) return photo
  const smaller = await drawWatermark(photo, []).catch(() => photo)
  return smaller.size < photo.size ? smaller : photo
}
