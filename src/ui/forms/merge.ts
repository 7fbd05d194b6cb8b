import type { Answers, StoredFile } from '@/api/fields'
import { isEmpty } from './answers'

/** Answers that only make sense together: if the user has changed one, all of his stay. */
const dependentAnswers = [
  ['custome_id', 'custome_name', 'depart_id', 'depart_name'],
  ['customer_ids', 'depart_ids', 'equip_ids'],
  ['contact', 'mobile'],
  ['address', 'detail', 'lat', 'lng'],
  ['expire_time', 'sanbao_time', 'tixing_time'],
]
/** Returns an answer as text, to compare numbers with texts, and empty with missing ones. */
const textOf = (answer: unknown) =>
  isEmpty(answer, true) ? '' : typeof answer === 'object' ? JSON.stringify(answer) : String(answer)

const isSame = (one: Answers, other: Answers, name: string) => textOf(one[name]) === textOf(other[name])

/**
 * Returns what others have changed since `before`, except where the user has made changes, too. That includes values
 * that he has changed back since they were `sent`, as the server may have saved the sent ones.
 */
export function changesByOthers(mine: Answers, before: Answers, now: Answers, sent = before): Answers {
  const isUntouched = (name: string) => isSame(mine, before, name) && isSame(mine, sent, name)
  const areUntouched = (name: string) =>
    (dependentAnswers.find(names => names.includes(name)) ?? [name]).every(isUntouched)
  const names = Object.keys({ ...before, ...now }).filter(name => !isSame(before, now, name) && areUntouched(name))
  return Object.fromEntries(names.map(name => [name, now[name]]))
}

const areFiles = (answer: unknown): answer is StoredFile[] =>
  Array.isArray(answer) && answer.every(file => !!(file as StoredFile | null)?.url)
const pathOf = ({ url }: StoredFile) => url.split('?')[0]

/**
 * Returns a function that identifies files. Some storages sign addresses differently each time, in the query; others
 * put the file's name there, so that several files share a path.
 */
function identifierFor(lists: StoredFile[][]): (file: StoredFile) => unknown {
  const areNamedInQuery = (files: StoredFile[]) =>
    new Set(files.map(pathOf)).size < new Set(files.map(({ url }) => url)).size
  return lists.some(areNamedInQuery) ? ({ url }) => url : pathOf
}

/** Merges file lists that others changed, too: files added by anybody stay, files removed by anybody go. */
export function mergeFiles(mine: Answers, before: Answers, now: Answers, sent = before): Answers {
  const merged: Answers = {}
  // Once others have removed all photos, the record lacks the field.
  for (const name of Object.keys({ ...before, ...now })) {
    const versions = [mine, before, now, sent].map(held => held[name] ?? [])
    if (isSame(before, now, name) || !versions.every(areFiles)) continue
    const nameOf = identifierFor(versions)
    const has = (files: StoredFile[], wanted: StoredFile) => files.some(file => nameOf(file) === nameOf(wanted))
    const [own = [], base = [], theirs = [], lastSent = []] = versions
    const kept = theirs.filter(file => has(own, file) || !has([...base, ...lastSent], file))
    merged[name] = [...kept, ...own.filter(file => !has([...theirs, ...base], file))]
  }
  return merged
}
