import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Spot } from './place'
import type { OrderAnswers } from './record'

/** The source of a contact's name or number, unless it came with the customer or the order. */
export type ContactSource = 'user' | 'department'

/**
 * The answers of an order's forms, with customer and address. `address`, `detail`, `lat` and `lng` are computed from the
 * places below and those of the machines: see `updateAddress`.
 */
export type OrderFormAnswers = Answers &
  Partial<OrderAnswers> &
  Spot & {
    custome_id?: number
    custome_name?: string
    depart_id?: number
    depart_name?: string
    /** The sources of `contact` and `mobile`. */
    contactSources?: { [name: string]: ContactSource | undefined }
    /** The customer's place or, if a saved order has no department, the order's. `{}`: he was chosen and has none. */
    customerPlace?: Spot
    /** The department's place or, if a saved order has one, the order's. It may be only a floor or a door. */
    departmentPlace?: Spot
    /** The address that the user entered. `former…`: the recorded address then, and that of the last machine. */
    enteredPlace?: Spot & { formerAddress: string; formerMachine: string }
  }

/** Sets name and number of the contact, or one of them. */
export const setContact = (answers: OrderFormAnswers, changes: Answers, source?: ContactSource) =>
  put(answers, {
    ...changes,
    contactSources: {
      ...answers.contactSources,
      ...Object.fromEntries(Object.keys(changes).map(name => [name, source])),
    },
  })
