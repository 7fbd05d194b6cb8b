import { inject, type InjectionKey, onScopeDispose, shallowReactive } from 'vue'
import { type Page, usePage } from '@/navigation/stack'
import { listNames } from '@/platform/fileStore'
import { keptNamesOf, PENDING_FILES, type PendingFile, workKey } from '@/ui/work'

/** Files that are not uploaded yet: what the phone remembers of them, and which fields resume them after a restart. */

/** A row of a form: `name` is its label, `row` its key, `fieldName` its top-level field. */
export type FormRow = Pick<PendingFile, 'name' | 'row' | 'fieldName'>
/** Provides the row to its controls: pending files belong to it, text boxes and counters use its label. */
export const formRowKey: InjectionKey<FormRow> = Symbol('row')

/** For pages without form rows, which have a single place to pick files. */
const defaultRow: FormRow = { name: '照片', row: '', fieldName: '' }
export const useFormRow = () => inject(formRowKey, defaultRow)

/** A file that is not uploaded yet. After an error, the user must retry or remove it. */
type Pending = Pick<PendingFile, 'kind' | 'kept' | 'raw'> & { file?: File; error?: string }

/** The pending files of a field, with their page and work. */
interface PendingField {
  page: Page
  work: string
  formRow: FormRow
  files: Pending[]
}
const pendingFields = shallowReactive(new Set<PendingField>())

/** Registers the pending files of a field with its form, from `start` to `stop`. */
export function usePendingFiles(files: Pending[]) {
  const field: PendingField = { page: usePage(), work: inject(workKey, ''), formRow: useFormRow(), files }
  const stop = () => void pendingFields.delete(field)
  onScopeDispose(stop)
  return { start: () => void pendingFields.add(field), stop }
}

/** Returns the pending files of a piece of work, by its name on the phone. */
export const pendingFiles = (work: string): PendingFile[] =>
  [...pendingFields]
    .filter(field => field.work === work)
    .flatMap(({ formRow, files }) =>
      files.map(({ kind, file, kept, raw }) => ({ ...formRow, kind, fileName: file?.name, kept, raw })),
    )

/** Returns the fields of a page that have pending files. */
export const pendingFieldsOn = (page: Page) =>
  [...pendingFields].filter(field => field.page === page && field.files.length)

/** Lets the form remember that a signature is being sent, to report its loss: the phone has no copy. */
export function useSignature() {
  const { start, stop } = usePendingFiles([{ kind: 'image' }])
  return { markSent: start, markArrived: stop }
}

/** Files from an earlier visit, until their fields resume them. */
const toResume = shallowReactive(new Map<string, PendingFile[]>())
export const resumeFiles = (work: string, files: PendingFile[]) => toResume.set(work, files)
export const filesToResume = (work: string) => toResume.get(work) ?? []

/** Files that are being saved on the phone, by name, even after their page was left. */
export const beingSaved = new Map<string, SavingFile>()
interface SavingFile {
  done: Promise<void>
  /** The file, once it is ready for sending. */
  file: () => File | undefined
}

/** Returns the files that are not on the phone: the app ended too soon, there was no room, or they are too large. */
export async function lostFiles(files: PendingFile[]): Promise<PendingFile[]> {
  if (!files.length) return []
  const savedNames = [...(await listNames(PENDING_FILES)), ...beingSaved.keys()]
  return files.filter(file => !keptNamesOf(file).some(name => savedNames.includes(name)))
}
