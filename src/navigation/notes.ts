import { onOrdersChanged } from '@/api/request'

/** Notes from other pages to a tab page, which reads them when it next appears. */
interface Notes {
  /** Orders changed: reload the list. */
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

/** Called at logout, since the notes don't concern the next user. */
export const forgetNotes = () => (notes = {})

/** Reads a note and removes it. */
export function takeNote<Name extends keyof Notes>(name: Name): Notes[Name] | undefined {
  const value = notes[name]
  delete notes[name]
  return value
}

onOrdersChanged(() => leaveNote('need_reload1', true))
