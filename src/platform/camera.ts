import { showToast } from 'vant'
import 'vant/es/toast/style'
import { fetchCancellable, openModal } from './modal'
import { allowCamera } from './permissions'
import { ignoreSecondTap, platform } from './system'

/** Picks photos from the camera or the album, at most `max`; none if the user cancels. */
export const pickImages = (max = 1, { cameraOnly = false } = {}): Promise<File[]> => pick('image/*', max, cameraOnly)

export async function pickVideo(): Promise<File | undefined> {
  return (await pick('video/*', 1))[0]
}

/** Picks files of any kind, or of those in `accept`, as in a file input. */
export const pickFiles = (accept = '', max = 1) => choose(accept, max)

const ways = [
  { name: '拍摄', capture: true },
  { name: '从相册选择', capture: false },
]

/** Whether the last tap is too old to open a picker. Old browsers can't tell. */
const isTapOver = () => navigator.userActivation?.isActive === false

/** Android's picker doesn't offer both camera and album, so the user is asked first. */
async function pick(accept: string, max: number, cameraOnly = false): Promise<File[]> {
  const open = cameraOnly ? ways.slice(0, 1) : platform === 'android' ? ways : ways.slice(1)
  // The tap may be too old after a system prompt.
  const ask = open.length > 1 || isTapOver()
  const way = ask ? await openModal<(typeof ways)[0]>(() => import('./ChoiceSheet.vue'), { actions: open }) : open[0]
  if (!way) return []
  if (way.capture && !(await fetchCancellable(allowCamera))) return []
  // The permission prompt may have taken too long for this tap.
  if (way.capture && platform === 'android' && isTapOver()) return pick(accept, max, true)
  return choose(accept, max, way.capture)
}

/** The latest picker's input. Old phones don't report a cancelled picker: the next one removes its input. */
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
