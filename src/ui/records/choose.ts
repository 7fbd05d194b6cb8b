import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'
import type { Source } from '@/ui/pickers/source'
import { type Action, shows } from './actions'
import ChooseSheet from './ChooseSheet.vue'

/** A choice that an action needs from the user. */
export interface Question<Row extends Named> {
  source: Source<Row>
  chosen?: Row[]
  /** Any number of rows; by default one. */
  many?: boolean
  /** The message if none was chosen but one is required. */
  missing?: string
  send: (rows: Row[]) => Promise<Reply>
  /** Runs once the server accepted the choice. */
  next?: () => unknown
  /** Another action on the chosen rows. */
  beside?: { text: string; go: (rows: Row[]) => unknown }
}

/** Lets the user choose from a list, which stays until the server accepts the choice. */
export const chooses = <Subject, Row extends Named>(
  question: (subject: Subject) => Question<Row>,
): Action<Subject>['run'] => shows(ChooseSheet, subject => ({ question: question(subject) }))
