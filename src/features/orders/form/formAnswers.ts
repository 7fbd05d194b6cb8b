import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Spot } from './place'
import type { OrderAnswers } from './record'

/** What forms of an order hold, with whom it is for and where. */
export type OrderFormAnswers = Answers &
  Partial<OrderAnswers> &
  Spot & {
    custome_id?: number
    depart_id?: number
    /** The names of what the user entered himself, or chose. */
    said?: string[]
    /** The place that the position belongs to. One that the user put on the map says no door. */
    placed?: Spot
    /** Where the order went before a machine took it elsewhere. */
    before?: Spot
  }

/** Writes answers that the user gave himself: they stay when a department is chosen. */
export const say = (answers: OrderFormAnswers, now: Answers) =>
  put(answers, { ...now, said: [...new Set([...(answers.said ?? []), ...Object.keys(now)])] })
