import type { Answers, StoredFile } from '@/api/fields'
import { isEmpty } from './answers'

/** Answers that only make sense together: if the user has changed one, others' changes to the rest are ignored. */
const dependentAnswers = [
  ['custome_id', 'custome_name', 'depart_id', 'depart_name'],
  ['customer_ids', 'depart_ids', 'equip_ids'],
  ['contact', 'mobile'],
  ['address', 'detail', 'lat', 'lng'],
  ['customerPlace', 'departmentPlace', 'enteredPlace'],
  ['expire_time', 'sanbao_time', 'tixing_time'],
]

/** Returns an answer as text, so that 1 equals '1', and an empty answer a missing one. */
const textOf = (answer: unknown) =>
  isEmpty(answer, true) ? '' : typeof answer === 'object' ? JSON.stringify(answer) : String(answer)

const isSame = (a: Answers, b: Answers, name: string) => textOf(a[name]) === textOf(b[name])

/**
 * Returns what others have changed in a record between `loaded` and `current`, except where the user has changed the
 * answer, too. An answer that he changed back after it was `sent` also counts as changed, since the server may have
 * saved the sent one.
 */
export function changesByOthers(answers: Answers, loaded: Answers, current: Answers, sent = loaded): Answers {
  const isUntouched = (name: string) => isSame(answers, loaded, name) && isSame(answers, sent, name)
  const areUntouched = (name: string) =>
    (dependentAnswers.find(names => names.includes(name)) ?? [name]).every(isUntouched)
  const names = Object.keys({ ...loaded, ...current }).filter(
    name => !isSame(loaded, current, name) && areUntouched(name),
  )
  return Object.fromEntries(names.map(name => [name, current[name]]))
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
export function mergeFiles(answers: Answers, loaded: Answers, current: Answers, sent = loaded): Answers {
  const merged: Answers = {}
  // `current` lacks a field whose photos others have all removed.
  for (const name of Object.keys({ ...loaded, ...current })) {
    const versions = [answers, loaded, current, sent].map(version => version[name] ?? [])
    if (isSame(loaded, current, name) || !versions.every(areFiles)) continue
    const identify = identifierFor(versions)
    const has = (files: StoredFile[], file: StoredFile) => files.some(other => identify(other) === identify(file))
    const [userFiles = [], loadedFiles = [], currentFiles = [], sentFiles = []] = versions
    const kept = currentFiles.filter(file => has(userFiles, file) || !has([...loadedFiles, ...sentFiles], file))
    merged[name] = [...kept, ...userFiles.filter(file => !has([...currentFiles, ...loadedFiles], file))]
  }
  return merged
}
