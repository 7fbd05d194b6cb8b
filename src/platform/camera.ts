import { showToast } from 'vant'
import 'vant/es/toast/style'
import { cover, fetchFor } from './cover'
import { allowCamera } from './permissions'
import { ignoreSecondTap, platform } from './system'

/** Photos from the camera or the album, at most `max`; none when the user changes their mind. */
export const pickImages = (max = 1, { cameraOnly = false } = {}): Promise<File[]> => pick('image/*', max, cameraOnly)

export async function pickVideo(): Promise<File | undefined> {
  return (await pick('video/*', 1))[0]
}

/** Files of any kind, or of those that `accept` lists as a file input does. */
export const pickFiles = (accept = '', max = 1) => choose(accept, max)

const ways = [
  { name: '拍摄', capture: true },
  { name: '从相册选择', capture: false },
]

/** A picker opens only on a fresh tap. Old browsers do not say whether there was one. */
const isTapOver = () => navigator.userActivation?.isActive === false

/** Android's picker offers no camera beside the album, so the user is asked first. */
async function pick(accept: string, max: number, cameraOnly = false): Promise<File[]> {
  const open = cameraOnly ? ways.slice(0, 1) : platform === 'android' ? ways : ways.slice(1)
  // A question of the system may have come in between.
  const ask = open.length > 1 || isTapOver()
  const way = ask ? await cover<(typeof ways)[0]>(() => import('./ChoiceSheet.vue'), { actions: open }) : open[0]
  if (!way) return []
  if (way.capture && !(await fetchFor(allowCamera))) return []
  // Giving leave may have taken longer than a tap counts.
  if (way.capture && platform === 'android' && isTapOver()) return pick(accept, max, true)
  return choose(accept, max, way.capture)
}

/** The input behind the latest picker. Old phones don't say when one is given up: it goes with the next. */
let latest: HTMLInputElement | undefined

function choose(accept: string, max: number, capture = false): Promise<File[]> {
  latest?.remove()
  const input = (latest = document.createElement('input'))
  Object.assign(input, { type: 'file', accept, hidden: true, multiple: max > 1 && !capture })
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input)
  return new Promise<File[]>(resolve => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
    ignoreSecondTap()
  }).then(files => {
    input.remove()
    if (files.length > max) showToast(`最多选择${max}个，其余未添加`)
    return files.slice(0, max)
  })
}
