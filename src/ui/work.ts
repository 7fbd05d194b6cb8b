import type { InjectionKey } from 'vue'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import { deleteSaved, listNames, readValue, readValues, saveValue } from '@/platform/fileStore'
import { makeQueue } from '@/platform/queue'

/** A record, by its kind and its ids: `['order', 96]`. */
export type About = readonly [kind: string, ...ids: (Id | undefined)[]]

/**
 * A piece of work: what is done to which record, as `['receipt', 'order', 96]`. It is the phone's key for drafts,
 * pending files and unanswered saves. It begins with the first change or tap and ends when saved, which deletes all of
 * these.
 */
export type Work = readonly [action: string, ...about: (Id | undefined)[]]

/** Gives the fields of a form the name of its piece of work. */
export const workKey: InjectionKey<string> = Symbol('work')

/** A file as it was picked, and its name on the phone. */
export interface RawFile {
  kept: string
  /** When it was picked, in milliseconds. */
  taken: number
}

/** A file that is not uploaded yet, as the phone remembers it after its page was left. */
export interface PendingFile {
  /** The label of the row where it was picked. */
  name: string
  /** The key of that row, which may belong to a child field. */
  row: string
  /** The top-level field of that row. */
  fieldName: string
  kind: 'image' | 'video' | 'file' | 'audio'
  fileName?: string
  /** The file's name on the phone. Large files have none and are lost when their page closes. */
  kept?: string
  /** The original, if it takes a while to prepare it for upload. */
  raw?: RawFile
}

/** Returns a file's names on the phone: that of the version to upload, and the original's. */
export const keptNamesOf = ({ kept, raw }: Pick<PendingFile, 'kept' | 'raw'>) =>
  [kept, raw?.kept].filter(name => name !== undefined)

/** The data that the phone keeps for a piece of work. */
export interface Kept {
  time: number
  /** Unsaved input. */
  values?: Record<string, unknown>
  /** The form's values that this input replaced. */
  replaced?: Record<string, unknown>
  files?: PendingFile[]
  /** It was sent, but no answer came. */
  unanswered?: boolean
  /** The server's answer so far, if more steps follow. */
  reply?: unknown
}

/** An open form that takes part in a piece of work, with its draft. */
interface OpenForm {
  /** Saves the draft before it is sent, and returns the input as text. */
  snapshot?: () => Promise<string>
  /** Whether this text is the current input, or was the last one sent or resumed. */
  matches?: (sent: string) => boolean
  /** The record has changed: from now on, the draft is what differs from these values. */
  rebase?: (values: object) => void
  /** The work has ended, and so does the draft. After a save, input typed since it was sent stays. */
  end: (how?: 'saved', sent?: string[]) => void
}
const forms = new Map<string, Set<OpenForm>>()

/** Registers an open form, to be told what happens to its work. Returns the function that unregisters it. */
export function registerForm(name: string, form: OpenForm): () => void {
  const sameWork = forms.get(name) ?? new Set()
  forms.set(name, sameWork.add(form))
  return () => {
    sameWork.delete(form)
    if (!sameWork.size) forms.delete(name)
  }
}

const FOLDER = 'work'
/** The folder for files that are not uploaded yet. */
export const PENDING_FILES = 'uploads'
const WEEK = 7 * 24 * 3600 * 1000

/** Returns the short name under which the phone stores a piece of work. Each user has his own. */
export function nameOf(work: Work): string {
  const { merchant_id, id } = stored.user ?? {}
  return `${FOLDER}/${digest(JSON.stringify([merchant_id, id, ...work].map(part => String(part ?? ''))))}`
}

/** Returns a 64-bit hash. */
function digest(text: string) {
  let [high, low] = [0x9e3779b9, 0x85ebca6b]
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    high = Math.imul(high ^ code, 0x01000193) ^ (low >>> 15)
    low = Math.imul(low ^ code, 0x5bd1e995) ^ (high >>> 13)
  }
  return [high, low].map(half => (half >>> 0).toString(16).padStart(8, '0')).join('')
}

/** Reads and writes take turns, so that reads see the latest state. */
const inTurn = makeQueue()
/** Data for which the phone had no room, kept until the app ends. */
const unwritten = new Map<string, Kept>()

let tidied: Promise<Set<string>> | undefined
/** Returns the names of all pieces of work with data on the phone. */
const savedNames = () =>
  (tidied ??= tidy().catch(error => {
    console.warn('not tidied', error)
    return new Set()
  }))

/** Runs once per start. Deletes the data of work not touched for a week, and files that belong to no work. */
async function tidy() {
  const files = await listNames(PENDING_FILES)
  const all = [...(await readValues(FOLDER, () => true))] as [string, Kept][]
  const old = all.filter(([, { time }]) => time < Date.now() - WEEK).map(([name]) => name)
  const recent = all.filter(([name]) => !old.includes(name))
  const filesInUse = recent.flatMap(([, kept]) => (kept.files ?? []).flatMap(keptNamesOf))
  await deleteSaved(...old, ...files.filter(name => !filesInUse.includes(name)))
  return new Set(recent.map(([name]) => name))
}

const read = async (name: string) => unwritten.get(name) ?? (await readValue<Kept>(name).catch(() => undefined))

/** Returns what the phone keeps for a piece of work. */
export async function recall(name: string): Promise<Kept | undefined> {
  await savedNames()
  return inTurn(() => read(name))
}

/** Whether a piece of work has unsaved input or files. */
export async function isBegun(work: Work): Promise<boolean> {
  const { values, files } = (await recall(nameOf(work))) ?? {}
  return !!(values || files)
}

/** Adds to the data of a piece of work. Returns whether the phone had room for it. */
export async function remember(name: string, change: Partial<Kept>): Promise<boolean> {
  const names = await savedNames()
  return inTurn(async () => {
    const kept: Kept = { ...(await read(name)), time: Date.now(), ...change }
    if (!kept.values && !kept.files && !kept.unanswered && !kept.reply) {
      await deleteData(name, names)
      return true
    }
    names.add(name)
    try {
      await saveValue(name, kept)
      unwritten.delete(name)
      return true
    } catch {
      unwritten.set(name, kept)
      return false
    }
  })
}

async function deleteData(name: string, names: Set<string>) {
  unwritten.delete(name)
  names.delete(name)
  await deleteSaved(name).catch(() => {})
}

/** Ends a piece of work that is done, given up or no longer possible, and deletes its data. */
export const endWork = (work: Work): Promise<void> => endNamed(nameOf(work))

/**
 * The same as `endWork`, by the name on the phone, in case another user has logged in meanwhile. After a save, input
 * typed since it was sent stays.
 */
export async function endNamed(name: string, how?: 'saved', sent?: string[]): Promise<void> {
  const deletion = deleteWithFiles(name)
  forms.get(name)?.forEach(form => form.end(how, sent))
  await deletion
}

/** Deletes input and files. The phone still remembers an unanswered save and the server's answer so far. */
export async function dropInput(name: string): Promise<void> {
  const files = (await recall(name))?.files ?? []
  await remember(name, { values: undefined, files: undefined })
  await deleteSaved(...files.flatMap(keptNamesOf)).catch(() => {})
}

/**
 * For a record that no longer offers this work. If a save got no answer, it must have succeeded: the work ends with all
 * its input, and this returns true. Other input stays.
 */
export async function endIfSent(work: Work): Promise<boolean> {
  const name = nameOf(work)
  if (!(await savedNames()).has(name) || !(await recall(name))?.unanswered) return false
  await endNamed(name)
  return true
}

async function deleteWithFiles(name: string) {
  const names = await savedNames()
  await inTurn(async () => {
    if (!names.has(name)) return
    const files = (await read(name))?.files ?? []
    await deleteData(name, names)
    await deleteSaved(...files.flatMap(keptNamesOf)).catch(() => {})
  })
}

const openForms = (name: string) => [...(forms.get(name) ?? [])]

/** Saves the drafts of all open forms before they are sent, and returns their input as texts. */
export const snapshotDrafts = (name: string) =>
  Promise.all(openForms(name).flatMap(({ snapshot }) => snapshot?.() ?? []))

/** Tells open forms that the record has changed, so that its new values don't count as input. */
export const rebaseDrafts = (work: Work, values: object) =>
  openForms(nameOf(work)).forEach(({ rebase }) => rebase?.(values))

/** Whether `sent` is what the open forms contain, or last sent or resumed; true if that is unknown. */
export const matchesSent = (name: string, sent?: string[]) =>
  openForms(name).every(({ matches }) => !matches || !sent || sent.some(matches))
