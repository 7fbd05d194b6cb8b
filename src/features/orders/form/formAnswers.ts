import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Located } from '@/ui/map/places'
import type { Spot } from './place'
import type { OrderAnswers } from './record'

/** The source of an answer: the user, or the department or machine that it came with. */
export type Giver = 'user' | 'department' | 'machine'

/** The sources if an order's contact and address all came with the department. */
export const departmentGave: Record<string, Giver> = {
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
    givers?: { [name: string]: Giver | undefined }
    /** A position, the start of the addresses that it is valid for, and their source. */
    known?: Located & { at: string; giver?: Giver }
  }

export const give = (answers: OrderFormAnswers, now: Answers, giver?: Giver) =>
  put(answers, {
    ...now,
    givers: { ...answers.givers, ...Object.fromEntries(Object.keys(now).map(name => [name, giver])) },
  })

/** Sets answers that the user entered: they stay when a customer or department is chosen. */
export const say = (answers: OrderFormAnswers, now: Answers) => give(answers, now, 'user')
