import type { InjectionKey } from 'vue'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import { forget, keepValue, keptNames, keptValue, keptValues } from '@/platform/files'
import { makeQueue } from '@/platform/queue'

/** A record, by its kind and its ids: `['order', 96]`. */
export type About = readonly [kind: string, ...ids: (Id | undefined)[]]

/**
 * A piece of work: what is done, and to which record, as `['receipt', 'order', 96]`. All that the phone remembers hangs
 * on it: what was typed, files that wait, a save that nobody answered. It begins with the first change or tap, and ends
 * when it was saved: then all of that goes.
 */
export type Work = readonly [deed: string, ...about: (Id | undefined)[]]

/** The name of the work for which a form is filled in, for the fields that stand in it. */
export const workKey: InjectionKey<string> = Symbol('work')

/** A file as it was picked, by the name under which the phone keeps it. */
export interface RawFile {
  kept: string
  /** When it was picked, in milliseconds. */
  taken: number
}

/** A file that is not stored yet, as the phone remembers it when its page is left. */
export interface WaitingFile {
  /** What the user reads where it was picked. */
  name: string
  /** The row where it was picked, which an option may have brought in. */
  row: string
  /** The field of the form at which that row stands. */
  fieldName: string
  kind: 'image' | 'video' | 'file' | 'audio'
  /** What the file is called. */
  fileName?: string
  /** The name under which the phone keeps the file; a large one has none and is gone with the page. */
  kept?: string
  /** The same as it was picked, where it takes a while until it is what will be sent. */
  raw?: RawFile
}

/** The names under which the phone keeps a file, as it was picked and as it will be sent. */
export const keptNamesOf = ({ kept, raw }: Pick<WaitingFile, 'kept' | 'raw'>) =>
  [kept, raw?.kept].filter(name => name !== undefined)

/** What the phone remembers of a piece of work. */
export interface Kept {
  time: number
  /** What was typed and is not saved. */
  values?: Record<string, unknown>
  /** What stood there before. */
  replaced?: Record<string, unknown>
  files?: WaitingFile[]
  /** The work was sent, and nobody knows how that ended. */
  unheard?: boolean
  /** What the server said so far, where more follows. */
  reply?: unknown
}

/** What somebody types for a piece of work, while its page is open. */
interface Draft {
  /** What is typed now is about to be sent: gives it as a text. */
  sends?: () => Promise<string>
  /** Whether such a text stands here, or what was taken up from it. */
  holds?: (sent: string) => boolean
  /** The record says something else by now: what is typed is what differs from these values. */
  rebase?: (values: object) => void
  /** Nothing of what was typed needs saving any more; of what was `saved`, nothing that had been sent. */
  ended: (how?: 'saved', sent?: string[]) => void
}
const drafts = new Map<string, Set<Draft>>()

/** Lets a draft hear what becomes of its work, until the function is called that it gives. */
export function joinWork(name: string, draft: Draft): () => void {
  const others = drafts.get(name) ?? new Set()
  drafts.set(name, others.add(draft))
  return () => {
    others.delete(draft)
    if (!others.size) drafts.delete(name)
  }
}

const FOLDER = 'work'
/** The folder in which the phone keeps files that are not stored yet. */
export const WAITING_FILES = 'uploads'
const WEEK = 7 * 24 * 3600 * 1000

/** The name of a piece of work on the phone, which the present user alone finds. It is short, whatever the work says. */
export function nameOf(work: Work): string {
  const { merchant_id, id } = stored.user ?? {}
  return `${FOLDER}/${digest(JSON.stringify([merchant_id, id, ...work].map(part => String(part ?? ''))))}`
}

/** 64 bits that stand for a text. */
function digest(text: string) {
  let [high, low] = [0x9e3779b9, 0x85ebca6b]
  for (let place = 0; place < text.length; place++) {
    const letter = text.charCodeAt(place)
    high = Math.imul(high ^ letter, 0x01000193) ^ (low >>> 15)
    low = Math.imul(low ^ letter, 0x5bd1e995) ^ (high >>> 13)
  }
  return [high, low].map(half => (half >>> 0).toString(16).padStart(8, '0')).join('')
}

/** Reading and writing take turns: whoever looks finds what was written last. */
const inTurn = makeQueue()
/** What the phone had no room for, as long as the app runs. */
const unwritten = new Map<string, Kept>()

let found: Promise<Set<string>> | undefined
/** The names of all works of which there is something. */
const known = () =>
  (found ??= tidy().catch(error => {
    console.warn('not tidied', error)
    return new Set()
  }))

/** Once a start, what nobody has taken up for a week makes room, and so do files that belong to nothing. */
async function tidy() {
  const files = await keptNames(WAITING_FILES)
  const all = [...(await keptValues(FOLDER, () => true))] as [string, Kept][]
  const old = all.filter(([, { time }]) => time < Date.now() - WEEK).map(([name]) => name)
  const present = all.filter(([name]) => !old.includes(name))
  const wanted = present.flatMap(([, kept]) => (kept.files ?? []).flatMap(keptNamesOf))
  await forget(...old, ...files.filter(name => !wanted.includes(name)))
  return new Set(present.map(([name]) => name))
}

const read = async (name: string) => unwritten.get(name) ?? (await keptValue<Kept>(name).catch(() => undefined))

/** What the phone remembers of a piece of work. */
export async function recall(name: string): Promise<Kept | undefined> {
  await known()
  return inTurn(() => read(name))
}

/** Whether something was typed or picked for a piece of work, and is not saved. */
export async function isBegun(work: Work): Promise<boolean> {
  const { values, files } = (await recall(nameOf(work))) ?? {}
  return !!(values || files)
}

/** Adds to what the phone remembers of a piece of work. Says whether there was room for it. */
export async function remember(name: string, change: Partial<Kept>): Promise<boolean> {
  const names = await known()
  return inTurn(async () => {
    const kept: Kept = { ...(await read(name)), time: Date.now(), ...change }
    if (!kept.values && !kept.files && !kept.unheard && !kept.reply) {
      await drop(name, names)
      return true
    }
    names.add(name)
    try {
      await keepValue(name, kept)
      unwritten.delete(name)
      return true
    } catch {
      unwritten.set(name, kept)
      return false
    }
  })
}

async function drop(name: string, names: Set<string>) {
  unwritten.delete(name)
  names.delete(name)
  await forget(name).catch(() => {})
}

/** A piece of work is done, given up or not to be done any more: nothing of it stays. */
export const endWork = (work: Work): Promise<void> => endNamed(nameOf(work))

/**
 * The same by a name that was made earlier, since somebody else may be signed in by now. After a save, what was typed since
 * it was sent stays.
 */
export async function endNamed(name: string, how?: 'saved', sent?: string[]): Promise<void> {
  const gone = dropAll(name)
  drafts.get(name)?.forEach(draft => draft.ended(how, sent))
  await gone
}

/** Gives up what was typed and picked. Whether it was sent, and what the server said, stays. */
export async function dropTyped(name: string): Promise<void> {
  const files = (await recall(name))?.files ?? []
  await remember(name, { values: undefined, files: undefined })
  await forget(...files.flatMap(keptNamesOf)).catch(() => {})
}

/**
 * A record does not offer this work any more. What was sent without an answer has been done then, and ends: says whether
 * that is so. What was only typed stays.
 */
export async function endIfSent(work: Work): Promise<boolean> {
  const name = nameOf(work)
  if (!(await known()).has(name) || !(await recall(name))?.unheard) return false
  await endNamed(name)
  return true
}

async function dropAll(name: string) {
  const names = await known()
  await inTurn(async () => {
    if (!names.has(name)) return
    const files = (await read(name))?.files ?? []
    await drop(name, names)
    await forget(...files.flatMap(keptNamesOf)).catch(() => {})
  })
}

const openDrafts = (name: string) => [...(drafts.get(name) ?? [])]

/** What was typed for a piece of work is about to be sent: gives it as texts. */
export const sendDrafts = (name: string) => Promise.all(openDrafts(name).flatMap(({ sends }) => sends?.() ?? []))

/** The record of a piece of work says something else by now: the same in its forms was not typed. */
export const rebaseDrafts = (work: Work, values: object) =>
  openDrafts(nameOf(work)).forEach(({ rebase }) => rebase?.(values))

/** Whether the open forms of a piece of work say what was sent; without a word of that they do. */
export const holdSent = (name: string, sent?: string[]) =>
  openDrafts(name).every(({ holds }) => !holds || !sent || sent.some(holds))
