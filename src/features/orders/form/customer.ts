import { type Contact, type Customer, customer_detail, depart_info } from '@/api/endpoints/customer'
import type { Machine, Place } from '@/api/endpoints/equipment'
import { type ParsedAddress, receipt_customerOrganization } from '@/api/endpoints/order'
import type { Answers } from '@/api/fields'
import { ask } from '@/ui/ask'
import { isEmpty, put } from '@/ui/forms/answers'
import type { Located } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { type OrderAnswers, plainPhone } from './record'

interface Named {
  id: number
  name: string
}
/** What forms of an order hold, with whom it is for and where. */
export type OrderFormAnswers = Answers &
  Partial<OrderAnswers> &
  Located & {
    custome_id?: number
    depart_id?: number
    /** The names of what the user entered himself, or chose. */
    said?: string[]
  }

/** What the user enters himself stays when a department is chosen. */
export const say = (answers: OrderFormAnswers, now: Answers) =>
  put(answers, { ...now, said: [...new Set([...(answers.said ?? []), ...Object.keys(now)])] })

/** An address never keeps the position of another one. */
export const placeOf = ({ address, detail, lat, lng }: { address?: string; detail?: string } & Located) =>
  address ? { address, detail: detail ?? '', lat, lng } : {}

/** Who is called there, as far as it is known. */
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
  equipment_id: [],
  said: [],
}

/** Whether the form says this address, maybe with the way to the very door, such as a floor. */
const isThere = (answers: OrderFormAnswers, { address = '', detail = '' }: Partial<Place>) =>
  !!address && `${answers.address ?? ''}${answers.detail ?? ''}`.startsWith(address + detail)

/** Fills in who is called and where to go, except what is to stay. A position belongs to its address. */
function fillIn(answers: OrderFormAnswers, owner: Partial<Customer>, stays: (name: string) => boolean) {
  const contact = Object.entries(contactOf(owner)).filter(([name]) => !stays(name))
  const { lat, lng } = owner
  const place = !stays('address') ? placeOf(owner) : isThere(answers, owner) ? { lat, lng } : {}
  put(answers, { ...Object.fromEntries(contact), ...place })
}

/**
 * The order is for this customer: what was filled in for another one goes, and what is known of this one takes the place
 * of what is missing.
 */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: Named) {
  const before = Number(answers.custome_id)
  if (before && before !== id) put(answers, nobody)
  put(answers, { custome_id: id, custome_name: name })
  const customer = await ask(customer_detail({ id }), 'silent')
  if (customer && answers.custome_id === id) fillIn(answers, customer, name => !isEmpty(answers[name]))
}

export const clearCustomer = (answers: OrderFormAnswers) => put(answers, { ...nobody, custome_id: 0, custome_name: '' })

/** The customer with this number, when there is just one. */
export async function recogniseCustomer(answers: OrderFormAnswers) {
  const { mobile } = answers
  if (Number(answers.custome_id) || !/^1\d{10}$/.test(String(mobile))) return
  const groups = await ask(receipt_customerOrganization({ keywords: String(mobile) }), 'silent')
  const found = groups?.flatMap(({ cur_list }) => cur_list) ?? []
  if (found.length !== 1 || Number(answers.custome_id) || answers.mobile !== mobile) return
  showToast(`客户：${found[0]!.name}`)
  await takeCustomer(answers, found[0]!)
}

/** A department has contacts, an address and machines of its own. They follow it, unless the user said otherwise. */
export async function takeDepartment(answers: OrderFormAnswers, { id, name }: Named) {
  put(answers, { depart_id: id, depart_name: name, equipment_id: [] })
  const department = await ask(depart_info({ id }), 'silent')
  if (!department || answers.depart_id !== id) return
  fillIn(answers, department, name => !isEmpty(answers[name]) && !!answers.said?.includes(name))
}

/** A door up to the number of its house. */
const houseOf = (detail: unknown) => /^.*?\d+号/.exec(String(detail ?? ''))?.[0] ?? String(detail ?? '')

/**
 * Types the way to the door. A position holds for its house, also with another floor; another house has none until it is
 * placed, and whoever types the first one again has its position back.
 */
export function useDoor(answers: OrderFormAnswers) {
  let placed: Located & { address?: unknown; house: string } = { house: '' }
  return (detail: unknown) => {
    const { address, lat, lng } = answers
    const isNew = lat !== placed.lat || lng !== placed.lng || address !== placed.address
    if (Number(lat) && isNew) placed = { address, lat, lng, house: houseOf(answers.detail) }
    const isThere = address === placed.address && String(detail ?? '').startsWith(placed.house)
    say(answers, { detail, lat: isThere ? placed.lat : undefined, lng: isThere ? placed.lng : undefined })
  }
}

export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Contact) =>
  say(answers, contactOf({ contact: name, mobile }))

/** Goes to where a machine stands. A better way that is known already stays. */
export function goTo(answers: OrderFormAnswers, place: Partial<Place>) {
  const { address, detail = '', lat, lng } = place
  if (Number(lat) && address) say(answers, { ...(!isThere(answers, place) && { address, detail }), lat, lng })
}

/** The order is about this machine, too. It says where to go, and whose it is when that is not known. */
export async function takeMachines(answers: OrderFormAnswers, found: Machine) {
  const { id, name, equipment_code, custome_id, custome_name = '', fee_standard } = found
  const { equipment_id = [] } = answers
  const line = { id, name, equipment_code, custome_id, fee_standard }
  put(answers, { equipment_id: [...equipment_id, line] })
  goTo(answers, found)
  if (custome_id && !Number(answers.custome_id)) await takeCustomer(answers, { id: custome_id, name: custome_name })
}

/** A copied text as the form holds it. It says nothing of the position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: ParsedAddress) => ({
  contact: person,
  mobile: plainPhone(phonenum),
  address: province + city + county + town,
  detail,
})
