import type { AnsweredField } from '@/api/endpoints/xunjian_task'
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

/** An answer of a form with the server's address in the place of each file that was sent since. */
export function withAddresses(answer: unknown, addresses: Addresses): unknown {
  const find = (name: unknown) => (isKept(name) ? addresses[name] : undefined)
  if (!Array.isArray(answer)) return find(answer) ?? answer
  if (!answer.some(file => find(file?.url))) return answer
  return answer.map(file => ({ ...file, url: find(file.url) ?? file.url }))
}
