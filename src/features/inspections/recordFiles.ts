import type { AnsweredField } from '@/api/endpoints/xunjian_task'
import type { Answers } from '@/api/fields'
import { isServerUrl } from '@/ui/media/files'

/** The addresses of files on the server, by their names on the phone. */
export type Addresses = Record<string, string>

/** A file in an answer. It comes from the server, so its values can be anything. */
interface FileEntry {
  url?: unknown
  blob_url?: unknown
}

/** Whether it is the name of a file on the phone, not an address on the server. */
const isPhoneName = (name: unknown): name is string => typeof name === 'string' && name.startsWith('acceptance/')

/** Returns the files of a record. They are in lists, also in fields that an option has added. */
export function fileEntries(result: AnsweredField[] = []): FileEntry[] {
  const answers = result.flatMap(({ answer, fodderList }) => [
    answer,
    ...(fodderList || []).map(child => child.field_val),
  ])
  return answers.flatMap(answer => (Array.isArray(answer) ? answer : [])).filter(entry => !!entry)
}

/**
 * Returns the answers as JSON, with the server's addresses of uploaded files. The names on the phone are kept as well,
 * since older drafts of the form only know these.
 */
export const writeResult = (result: AnsweredField[], addresses: Addresses) =>
  JSON.stringify(result, (_, value: FileEntry | null) => {
    const name = value?.url
    const address = isPhoneName(name) && addresses[name]
    return address ? { ...value, url: address, blob_url: name } : value
  })

/** Returns the addresses of those files of a record that came from a phone. */
export const addressesIn = (result?: AnsweredField[]): Addresses =>
  Object.fromEntries(
    fileEntries(result).flatMap(({ blob_url, url }) =>
      isPhoneName(blob_url) && isServerUrl(url) ? [[blob_url, url]] : [],
    ),
  )

/**
 * Updates the files in a draft: those uploaded since get the server's address, and those no longer on the phone are
 * removed.
 */
export function updateFiles(answers: Answers, addresses: Addresses, namesOnPhone: string[]): Answers {
  const findFile = (name: string) => addresses[name] ?? (namesOnPhone.includes(name) ? name : undefined)
  function update(answer: unknown): unknown {
    if (isPhoneName(answer)) return findFile(answer)
    if (!Array.isArray(answer)) return answer
    return answer.flatMap(file => {
      if (!isPhoneName(file?.url)) return [file]
      const url = findFile(file.url)
      return url ? [{ ...file, url }] : []
    })
  }
  return Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, update(answer)]))
}
