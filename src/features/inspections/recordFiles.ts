import type { AnsweredField } from '@/api/endpoints/xunjian_task'
import type { Answers } from '@/api/fields'
import { isServerUrl } from '@/ui/media/files'

/** Where the server keeps files, by the names that they have on the phone. */
export type Addresses = Record<string, string>

/** A file in an answer. Anybody may have written it: the values may be anything. */
interface FileEntry {
  url?: unknown
  blob_url?: unknown
}

/** Files on the phone have such names: no other answer is taken for one, whatever a record says. */
const isKept = (name: unknown): name is string => typeof name === 'string' && name.startsWith('acceptance/')

/** The files of a record stand in lists, also below the fields that an option brought in. */
export function fileEntries(result: AnsweredField[] = []): FileEntry[] {
  const answers = result.flatMap(({ answer, fodderList }) => [
    answer,
    ...(fodderList || []).map(child => child.field_val),
  ])
  return answers.flatMap(answer => (Array.isArray(answer) ? answer : [])).filter(entry => !!entry)
}

/**
 * The answers as text, with the server's address in the place of each file that it has. The name on the phone stays
 * beside it: a form that was left before its photos were sent knows them by no other.
 */
export const writeResult = (result: AnsweredField[], addresses: Addresses) =>
  JSON.stringify(result, (_, value: FileEntry | null) => {
    const name = value?.url
    const address = isKept(name) && addresses[name]
    return address ? { ...value, url: address, blob_url: name } : value
  })

/** Where the files of a record lie that came from a phone. */
export const addressesIn = (result?: AnsweredField[]): Addresses =>
  Object.fromEntries(
    fileEntries(result).flatMap(({ blob_url, url }) => (isKept(blob_url) && isServerUrl(url) ? [[blob_url, url]] : [])),
  )

/**
 * What was entered in a form and left there: with the server's address in the place of each file that was sent since, and
 * without those that are no longer `there`, on the phone.
 */
export function findFiles(answers: Answers, addresses: Addresses, there: string[]): Answers {
  const find = (name: string) => addresses[name] ?? (there.includes(name) ? name : undefined)
  function renew(answer: unknown): unknown {
    if (isKept(answer)) return find(answer)
    if (!Array.isArray(answer)) return answer
    return answer.flatMap(file => {
      if (!isKept(file?.url)) return [file]
      const url = find(file.url)
      return url ? [{ ...file, url }] : []
    })
  }
  return Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, renew(answer)]))
}
