import { fetchCancellable, openModal } from './modal'
import { allowCamera } from './permissions'
import { ignoreSecondTap, platform } from './system'

/** Picks a photo, or several, from the camera or the album; none if the user cancels. */
export const pickImages = (many = false, { cameraOnly = false } = {}): Promise<File[]> =>
  pick('image/*', many, cameraOnly)

export async function pickVideo(): Promise<File | undefined> {
  return (await pick('video/*', false))[0]
}

/** Picks files. `accept` limits their types, as in a file input, but some phones offer all files. */
export const pickFiles = (accept = '', many = false) => openPicker(accept, many)

const sources = [
  { name: '拍摄', capture: true },
  { name: '从相册选择', capture: false },
]

/** Whether the last tap is too old for the browser to open a picker; false in old browsers, which can't tell. */
const isTapTooOld = () => navigator.userActivation?.isActive === false

/** Android's picker doesn't offer both camera and album, so the user is asked first. */
async function pick(accept: string, many: boolean, cameraOnly = false): Promise<File[]> {
  const offered = cameraOnly ? sources.slice(0, 1) : platform === 'android' ? sources : sources.slice(1)
  // After a system prompt, the tap may be too old to open a picker. Choosing from the sheet is a new tap.
  const showsSheet = offered.length > 1 || isTapTooOld()
  const source = showsSheet
    ? await openModal<(typeof sources)[0]>(() => import('./ChoiceSheet.vue'), { actions: offered })
    : offered[0]
  if (!source) return []
  if (source.capture && !(await fetchCancellable(allowCamera))) return []
  // If the permission prompt took too long, the sheet opens for a new tap.
  if (source.capture && platform === 'android' && isTapTooOld()) return pick(accept, many, true)
  return openPicker(accept, many, source.capture)
}

/** The latest picker's input. Old phones don't report a cancelled picker: the next one removes its input. */
let latest: HTMLInputElement | undefined

function openPicker(accept: string, many: boolean, capture = false): Promise<File[]> {
  latest?.remove()
  const input = (latest = document.createElement('input'))
  Object.assign(input, { type: 'file', accept, hidden: true, multiple: many && !capture })
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input)
  return new Promise<File[]>(resolve => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
    ignoreSecondTap()
  }).finally(() => input.remove())
}
