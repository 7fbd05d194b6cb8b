import { type Contact, type Customer, customer_detail, depart_info } from '@/api/endpoints/customer'
import type { Machine } from '@/api/endpoints/equipment'
import type { ParsedAddress } from '@/api/endpoints/order'
import type { IdName } from '@/api/id'
import { ask } from '@/ui/ask'
import { isEmpty, put } from '@/ui/forms/answers'
import { setMachines, visitCustomer, visitDepartment } from './destination'
import { type OrderFormAnswers, say } from './formAnswers'
import { machineLine } from './machines'
import { type Spot, spotOf } from './place'
import { plainPhone } from './record'

/** The answers for a place: address, door and position together, so that none stays behind from another place. */
export const placeOf = (place: Spot) => (place.address ? spotOf(place) : {})

/** The answers for whom to call at a customer's, as far as that is known. */
export function contactOf({ default_contact, contact, mobile }: Partial<Customer>) {
  const name = (default_contact && default_contact.name) || contact
  return { ...(name && { contact: name }), ...(mobile && { mobile: plainPhone(mobile) }) }
}

/** The answers that belong to a customer, without one. */
const nobody = {
  contact: '',
  mobile: '',
  depart_id: 0,
  depart_name: '',
  address: '',
  detail: '',
  lat: undefined,
  lng: undefined,
  placed: undefined,
  before: undefined,
  equipment_id: [],
  said: [],
}

/** Fills in who is called there, except what is to stay. */
const fillIn = (answers: OrderFormAnswers, owner: Partial<Customer>, stays: (name: string) => boolean) =>
  put(answers, Object.fromEntries(Object.entries(contactOf(owner)).filter(([name]) => !stays(name))))

/**
 * The order is for this customer: what was filled in for another one goes, and what is known of this one takes the place
 * of what is missing.
 */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: IdName) {
  const before = Number(answers.custome_id)
  if (before && before !== id) put(answers, nobody)
  put(answers, { custome_id: id, custome_name: name })
  const customer = await ask(customer_detail({ id }), 'silent')
  if (!customer || answers.custome_id !== id) return
  fillIn(answers, customer, name => !isEmpty(answers[name]))
  visitCustomer(answers, customer)
}

export const clearCustomer = (answers: OrderFormAnswers) => put(answers, { ...nobody, custome_id: 0, custome_name: '' })

/** A department has contacts, an address and machines of its own. They follow it, unless the user said otherwise. */
export async function takeDepartment(answers: OrderFormAnswers, { id, name }: IdName) {
  setMachines(answers, [])
  put(answers, { depart_id: id, depart_name: name })
  const department = await ask(depart_info({ id }), 'silent')
  if (!department || answers.depart_id !== id) return
  fillIn(answers, department, name => !isEmpty(answers[name]) && !!answers.said?.includes(name))
  visitDepartment(answers, department)
}

export function clearDepartment(answers: OrderFormAnswers) {
  setMachines(answers, [])
  put(answers, { depart_id: 0, depart_name: '' })
}

export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Contact) =>
  say(answers, contactOf({ contact: name, mobile }))

/** The order is about this machine, too. It says where to go, and whose it is when that is not known. */
export async function takeMachines(answers: OrderFormAnswers, found: Machine) {
  const { custome_id, custome_name = '' } = found
  setMachines(answers, [...(answers.equipment_id ?? []), machineLine(found)])
  if (custome_id && !Number(answers.custome_id)) await takeCustomer(answers, { id: custome_id, name: custome_name })
}

/** A copied text as the form holds it. It says nothing of the position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: ParsedAddress) => ({
  contact: person,
  mobile: plainPhone(phonenum),
  address: province + city + county + town,
  detail,
})
