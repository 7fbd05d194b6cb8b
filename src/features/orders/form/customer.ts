import { type Contact, type Customer, customer_detail, depart_info, type Department } from '@/api/endpoints/customer'
import type { Machine } from '@/api/endpoints/equipment'
import type { ParsedAddress } from '@/api/endpoints/order'
import type { Reference } from '@/api/id'
import { ask, fetchCovered } from '@/ui/ask'
import { put } from '@/ui/forms/answers'
import { formatPhone, plainPhone } from '@/ui/phone'
import { followMachine, placeOf, setMachines } from './destination'
import { give, type Giver, type OrderFormAnswers } from './formAnswers'
import { machineLine } from './machines'
import { isPlace, regionText, textOf } from './place'

/** The answers for whom to call, as far as that is known: a name and its number. */
export function contactOf({ default_contact, contact, mobile }: Partial<Customer>) {
  const name = (default_contact && default_contact.name) || contact
  return name || mobile ? { contact: name ?? '', mobile: formatPhone(mobile) } : {}
}

/** Whom to call and where to go, while nobody has said so. */
const blank = {
  contact: '',
  mobile: '',
  address: '',
  detail: '',
  lat: undefined,
  lng: undefined,
  known: undefined,
}

/** Takes back what is known of whom to call and where to go, by who gave it. */
function takeBack(answers: OrderFormAnswers, goes: (giver?: Giver) => boolean) {
  const gone = Object.entries(blank).filter(([name]) => goes(answers.givers?.[name]))
  give(answers, Object.fromEntries(gone))
}

/** Asks the customer whom to call and where to go, as far as nobody has said so by the time of the answer. */
async function askCustomer(answers: OrderFormAnswers) {
  const { custome_id: id } = answers
  const customer = id && (await ask(customer_detail({ id }), 'silent'))
  if (!customer || answers.custome_id !== id) return
  if (!answers.contact && !answers.mobile) give(answers, contactOf(customer))
  if (!textOf(answers)) return give(answers, placeOf(customer))
  const { address, detail, lat, lng, known, givers } = answers
  // Where the machine was known first, the customer may know the door to it. What the user typed or pinned there stays.
  if (!answers.equipment_id?.length || givers?.address !== 'department' || known) return
  give(answers, placeOf(customer))
  followMachine(answers, { address, detail, lat, lng })
}

/** The order is for this customer. What came with another one goes, what the user entered stays. */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: Reference) {
  if (Number(answers.custome_id) && answers.custome_id !== id) clearCustomer(answers)
  put(answers, { custome_id: id, custome_name: name })
  await askCustomer(answers)
}

export function clearCustomer(answers: OrderFormAnswers) {
  takeBack(answers, giver => giver !== 'user')
  put(answers, { custome_id: 0, custome_name: '', depart_id: 0, depart_name: '', equipment_id: [] })
}

/** Asks the department the same. Its answers replace the customer's, but not what the user entered. */
async function askDepartment(answers: OrderFormAnswers) {
  const { depart_id: id } = answers
  const department = await ask(depart_info({ id: id! }))
  if (!department || answers.depart_id !== id) return
  const { givers = {} } = answers
  if (!givers.contact && !givers.mobile) give(answers, contactOf(department), 'department')
  if (givers.address || givers.detail || givers.lat || !isPlace(department)) return
  give(answers, placeOf(department), 'department')
}

/** What a department is called: every branch has its own kitchen. */
export const nameWithin = (above: string | undefined, name: string) => (above ? `${above}-${name}` : name)

function leaveDepartment(answers: OrderFormAnswers) {
  takeBack(answers, giver => giver === 'department')
  put(answers, { depart_id: 0, depart_name: '', equipment_id: [] })
}

/**
 * A department has contacts, an address and machines of its own. What it does not know is as its customer says. The page
 * is covered until both have answered: an order that was sent before would lead to another door.
 */
export async function takeDepartment(answers: OrderFormAnswers, { id, name, parent_name }: Department) {
  leaveDepartment(answers)
  put(answers, { depart_id: id, depart_name: nameWithin(parent_name, name) })
  await fetchCovered(() => Promise.all([askDepartment(answers), askCustomer(answers)]))
}

export async function clearDepartment(answers: OrderFormAnswers) {
  leaveDepartment(answers)
  await fetchCovered(() => askCustomer(answers))
}

/** A contact belongs to the department or the customer whose list it is from. */
export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Partial<Contact>) =>
  give(answers, contactOf({ contact: name, mobile }), answers.depart_id ? 'department' : undefined)

/** The order is about this machine, too. It says where to go, and whose it is when that is not known. */
export async function takeMachines(answers: OrderFormAnswers, found: Machine, showsAddress?: boolean) {
  const { custome_id, custome_name = '' } = found
  setMachines(answers, [...(answers.equipment_id ?? []), machineLine(found)], showsAddress)
  if (custome_id && !Number(answers.custome_id)) await takeCustomer(answers, { id: custome_id, name: custome_name })
}

/** A copied text as the form holds it. It says nothing of the position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: Partial<ParsedAddress>) => ({
  contact: person ?? '',
  mobile: plainPhone(phonenum),
  address: regionText({ province, city, district: county }) + (town ?? ''),
  detail: detail ?? '',
})
