import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Located } from '@/ui/map/places'
import type { Spot } from './place'
import type { OrderAnswers } from './record'

/** Who gave an answer: the user himself, or the department or machine that it came with. */
export type Giver = 'user' | 'department' | 'machine'

/** The givers of an order's contact and address when all of it came with the department. */
export const departmentGave: Record<string, Giver> = {
  contact: 'department',
  mobile: 'department',
  address: 'department',
  detail: 'department',
  lat: 'department',
  lng: 'department',
}

/** What forms of an order hold, with whom it is for and where. */
export type OrderFormAnswers = Answers &
  Partial<OrderAnswers> &
  Spot & {
    custome_id?: number
    custome_name?: string
    depart_id?: number
    depart_name?: string
    /** Who gave the answers, by their names; the others came with the customer, or with the order. */
    givers?: { [name: string]: Giver | undefined }
    /** A position, the beginning of the addresses that it holds for, and who gave them. */
    known?: Located & { at: string; giver?: Giver }
  }

/** Writes answers, and who gave them. */
export const give = (answers: OrderFormAnswers, now: Answers, giver?: Giver) =>
  put(answers, {
    ...now,
    givers: { ...answers.givers, ...Object.fromEntries(Object.keys(now).map(name => [name, giver])) },
  })

/** Writes answers that the user gave himself: they stay when a customer or a department is chosen. */
export const say = (answers: OrderFormAnswers, now: Answers) => give(answers, now, 'user')
