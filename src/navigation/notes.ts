import { onChanged } from '@/api/request'

/** What a page leaves for a tab page, which reads it the next time it shows. */
interface Notes {
  /** Orders changed: load the present tab anew. */
  need_reload1: true
  /** Show the orders of this engineer. */
  repair_man_id: { id: number; name: string }
  /** Search for the orders of this phone number. */
  PhoneHistoryOrder: string
}

let notes: Partial<Notes> = {}

export function leaveNote<Name extends keyof Notes>(name: Name, value: Notes[Name]) {
  Object.assign(notes, { [name]: value })
}

/** At a log-out: the next user's pages are not concerned. */
export const forgetNotes = () => (notes = {})

/** Reads a note and removes it. */
export function takeNote<Name extends keyof Notes>(name: Name): Notes[Name] | undefined {
  const value = notes[name] as Notes[Name] | undefined
  delete notes[name]
  return value
}

onChanged(() => leaveNote('need_reload1', true))
