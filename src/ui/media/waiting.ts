import { inject, type InjectionKey, onScopeDispose, shallowReactive } from 'vue'
import { type Page, usePage } from '@/navigation/stack'
import { keptNames } from '@/platform/files'
import { keptNamesOf, WAITING_FILES, type WaitingFile, workKey } from '@/ui/work'

/** Files that are not stored yet: what the phone remembers of them, and who takes them up after a restart. */

/** Where files are picked: what the user reads there, its row, and the field of the form at which that stands. */
export type Picked = Pick<WaitingFile, 'name' | 'row' | 'fieldName'>
/** The row of a form, for what stands in it: files wait under it, and text boxes and counters bear its name. */
export const formRowKey: InjectionKey<Picked> = Symbol('row')

/** The only files of a page need no name. */
const unnamed: Picked = { name: '照片', row: '', fieldName: '' }
/** Where the present component picks its files. */
export const usePicked = () => inject(formRowKey, unnamed)

/** A file that is not stored yet. With a fault it waits for the user to try again or to remove it. */
type Waiting = Pick<WaitingFile, 'kind' | 'kept' | 'raw'> & { file?: File; fault?: string }

/** Where files wait, and for which work. */
interface Place {
  page: Page
  work: string
  picked: Picked
  files: Waiting[]
}
const places = shallowReactive(new Set<Place>())

/** Lets a form hear of the files that wait in one of its fields, from `start` to `stop`. */
export function useWaiting(files: Waiting[]) {
  const place: Place = { page: usePage(), work: inject(workKey, ''), picked: usePicked(), files }
  const stop = () => void places.delete(place)
  onScopeDispose(stop)
  return { start: () => void places.add(place), stop }
}

/** The files that wait for a piece of work, by its name on the phone. */
export const waitingFiles = (work: string): WaitingFile[] =>
  [...places]
    .filter(place => place.work === work)
    .flatMap(({ picked, files }) =>
      files.map(({ kind, file, kept, raw }) => ({ ...picked, kind, fileName: file?.name, kept, raw })),
    )

/** Where files wait on a page. */
export const waitingOn = (page: Page) => [...places].filter(place => place.page === page && place.files.length)

/** Lets the form remember that a signature was sent, should it never come back: the phone keeps none. */
export function useSignature() {
  const { start, stop } = useWaiting([{ kind: 'image' }])
  return { sent: start, arrived: stop }
}

/** Files that were left on an earlier visit, until their fields take them up. */
const resumed = shallowReactive(new Map<string, WaitingFile[]>())
export const resumeFiles = (work: string, files: WaitingFile[]) => resumed.set(work, files)
export const resumedAt = (work: string) => resumed.get(work) ?? []

/** Files that the phone is about to have, by that name. It goes on when their page is left. */
export const beingTakenIn = new Map<string, Late>()
interface Late {
  done: Promise<void>
  /** The file, once it is what will be sent. */
  file: () => File | undefined
}

/** Which of these files the phone does not have: the app ended too soon, or there was no room. */
export async function lostFiles(files: WaitingFile[]): Promise<WaitingFile[]> {
  if (!files.length) return []
  const there = [...(await keptNames(WAITING_FILES)), ...beingTakenIn.keys()]
  return files.filter(file => !keptNamesOf(file).some(name => there.includes(name)))
}
