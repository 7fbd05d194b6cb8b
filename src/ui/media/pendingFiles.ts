import { inject, type InjectionKey, onScopeDispose, shallowReactive } from 'vue'
import { type Page, usePage } from '@/navigation/stack'
import { listNames } from '@/platform/fileStore'
import { keptNamesOf, PENDING_FILES, type PendingFile, workKey } from '@/ui/work'

/** Files that are not uploaded yet: what the phone remembers, and which fields resume them after a restart. */

/** Where files are picked: the label and the key of the row, and its top-level field. */
export type Picked = Pick<PendingFile, 'name' | 'row' | 'fieldName'>
/** The row of a form, for its controls: pending files belong to it, text boxes and counters use its label. */
export const formRowKey: InjectionKey<Picked> = Symbol('row')

/** For pages with a single place to pick files. */
const unnamed: Picked = { name: '照片', row: '', fieldName: '' }
/** Returns where the present component picks its files. */
export const usePicked = () => inject(formRowKey, unnamed)

/** A file that is not uploaded yet. After an error, the user must retry or remove it. */
type Pending = Pick<PendingFile, 'kind' | 'kept' | 'raw'> & { file?: File; error?: string }

/** Pending files, with their page and work. */
interface Place {
  page: Page
  work: string
  picked: Picked
  files: Pending[]
}
const places = shallowReactive(new Set<Place>())

/** Registers the pending files of a field with its form, from `start` to `stop`. */
export function usePendingFiles(files: Pending[]) {
  const place: Place = { page: usePage(), work: inject(workKey, ''), picked: usePicked(), files }
  const stop = () => void places.delete(place)
  onScopeDispose(stop)
  return { start: () => void places.add(place), stop }
}

/** Returns the pending files of a piece of work, by its name on the phone. */
export const pendingFiles = (work: string): PendingFile[] =>
  [...places]
    .filter(place => place.work === work)
    .flatMap(({ picked, files }) =>
      files.map(({ kind, file, kept, raw }) => ({ ...picked, kind, fileName: file?.name, kept, raw })),
    )

/** Returns the pending files on a page. */
export const pendingOn = (page: Page) => [...places].filter(place => place.page === page && place.files.length)

/** Lets the form remember that a signature is being sent, to report its loss: the phone has no copy. */
export function useSignature() {
  const { start, stop } = usePendingFiles([{ kind: 'image' }])
  return { sent: start, arrived: stop }
}

/** Files from an earlier visit, until their fields resume them. */
const resumed = shallowReactive(new Map<string, PendingFile[]>())
export const resumeFiles = (work: string, files: PendingFile[]) => resumed.set(work, files)
export const resumedAt = (work: string) => resumed.get(work) ?? []

/** Files that are being saved on the phone, by name, even after their page was left. */
export const beingSaved = new Map<string, Late>()
interface Late {
  done: Promise<void>
  /** The file, once it is ready for sending. */
  file: () => File | undefined
}

/** Returns the files that are not on the phone: the app ended too soon, or there was no room. */
export async function lostFiles(files: PendingFile[]): Promise<PendingFile[]> {
  if (!files.length) return []
  const there = [...(await listNames(PENDING_FILES)), ...beingSaved.keys()]
  return files.filter(file => !keptNamesOf(file).some(name => there.includes(name)))
}
