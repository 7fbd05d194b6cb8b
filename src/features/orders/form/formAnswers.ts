import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Located } from '@/ui/map/places'
import type { Spot } from './place'
import type { OrderAnswers } from './record'

/** The source of an answer: the user, or the department or machine that it came with. */
export type AnswerSource = 'user' | 'department' | 'machine'

/** The sources for a saved order with a department: contact and address count as the department's. */
export const fromDepartment: Record<string, AnswerSource> = {
  contact: 'department',
  mobile: 'department',
  address: 'department',
  detail: 'department',
  lat: 'department',
  lng: 'department',
}

/** The answers of an order's forms, with customer and address. */
export type OrderFormAnswers = Answers &
  Partial<OrderAnswers> &
  Spot & {
    custome_id?: number
    custome_name?: string
    depart_id?: number
    depart_name?: string
    /** The sources of answers, by name. The others came with the customer or the order. */
    answerSources?: { [name: string]: AnswerSource | undefined }
    /** The last known position. It is valid for all addresses that begin with its `address`. */
    knownPosition?: Located & { address: string; answerSource?: AnswerSource }
  }

/** Sets answers and their source. */
export const setAnswers = (answers: OrderFormAnswers, changes: Answers, answerSource?: AnswerSource) =>
  put(answers, {
    ...changes,
    answerSources: {
      ...answers.answerSources,
      ...Object.fromEntries(Object.keys(changes).map(name => [name, answerSource])),
    },
  })

/** Sets answers that the user entered: they stay when a customer or department is chosen. */
export const setByUser = (answers: OrderFormAnswers, changes: Answers) => setAnswers(answers, changes, 'user')
