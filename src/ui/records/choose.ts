import type { Reply } from '@/api/request'
import type { Named } from '@/ui/lists/tree'
import type { Source } from '@/ui/pickers/source'
import { type Action, shows } from './actions'
import ChooseSheet from './ChooseSheet.vue'

/** Rows to choose for an action. */
export interface Choice<Row extends Named> {
  source: Source<Row>
  chosen?: Row[]
  /** Any number of rows; otherwise one. */
  many?: boolean
  /** What is told when none was chosen but one is needed. */
  missing?: string
  send: (rows: Row[]) => Promise<Reply>
  /** What follows when the server took it. */
  next?: () => unknown
  /** Something else to do with what was chosen. */
  beside?: { text: string; go: (rows: Row[]) => unknown }
}

/** Sends what is chosen from a list, which stays until the server took it. */
export const chooses = <Subject, Row extends Named>(
  choice: (subject: Subject) => Choice<Row>,
): Action<Subject>['run'] => shows(ChooseSheet, subject => ({ choice: choice(subject) }))
