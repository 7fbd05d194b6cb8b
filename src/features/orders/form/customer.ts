import { type Contact, type Customer, customer_detail, depart_info, type Department } from '@/api/endpoints/customer'
import type { ChosenMachine, Machine } from '@/api/endpoints/equipment'
import type { ParsedAddress } from '@/api/endpoints/order'
import type { Reference } from '@/api/id'
import { ask, fetchWithLoading } from '@/ui/ask'
import { put } from '@/ui/forms/answers'
import { formatPhone, normalizePhone } from '@/ui/phone'
import { followMachine, isHalfTyped, leadTo, setMachines } from './destination'
import { type AnswerSource, type OrderFormAnswers, setAnswers } from './formAnswers'
import { machineLine } from './machines'
import { isPlace, regionText, textOf } from './place'

/** The answers for whom to call, as far as that is known: a name and its number. */
export function contactOf({ default_contact, contact, mobile }: Partial<Customer>) {
  const name = default_contact?.name || contact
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
function takeBack(answers: OrderFormAnswers, goes: (answerSource?: AnswerSource) => boolean) {
  const gone = Object.entries(blank).filter(([name]) => goes(answers.answerSources?.[name]))
  setAnswers(answers, Object.fromEntries(gone))
}

/**
 * Takes a department's contact and place. A department without a place of its own is a way inside its customer's address.
 * What the user entered stays.
 */
export function followDepartment(answers: OrderFormAnswers, department: Partial<Customer>) {
  const { address, detail = '', lat, lng, known, answerSources = {} } = answers
  if (!answerSources.contact && !answerSources.mobile) setAnswers(answers, contactOf(department), 'department')
  if (answerSources.address) return
  if (isPlace(department)) return leadTo(answers, department, 'department')
  const way = textOf(department)
  if (!known && !detail.endsWith(way)) setAnswers(answers, { address, detail: detail + way, lat, lng }, 'department')
}

/** Asks the customer and its department whom to call and where to go, as far as nobody has said so by then. */
async function askOwner(answers: OrderFormAnswers) {
  const { custome_id, depart_id } = answers
  const [customer, department] = await Promise.all([
    custome_id ? ask(customer_detail({ id: custome_id }), 'silent') : undefined,
    depart_id ? ask(depart_info({ id: depart_id })) : undefined,
  ])
  if (answers.custome_id !== custome_id || answers.depart_id !== depart_id) return
  const { address, detail, lat, lng, known, answerSources } = answers
  // Where the machine was known first, the customer may know the door to it. What the user typed or pinned there stays.
  const stand = answerSources?.address === 'machine' && !known ? { address, detail, lat, lng } : undefined
  if (customer) {
    if (!answers.contact && !answers.mobile) setAnswers(answers, contactOf(customer))
    if (stand || (!address && (!detail || isHalfTyped(answers)))) leadTo(answers, customer)
  }
  if (department) followDepartment(answers, department)
  if (stand) followMachine(answers, stand)
}

/** The order is for this customer. What came with another one goes, what the user entered stays. */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: Reference) {
  if (Number(answers.custome_id) && answers.custome_id !== id) clearCustomer(answers)
  put(answers, { custome_id: id, custome_name: name })
  await askOwner(answers)
}

export function clearCustomer(answers: OrderFormAnswers) {
  takeBack(answers, answerSource => answerSource !== 'user')
  put(answers, { custome_id: 0, custome_name: '', depart_id: 0, depart_name: '', equipment_id: [] })
}

/** What a department is called: every branch has its own kitchen. */
export const nameWithin = (above: string | undefined, name: string) => (above ? `${above}-${name}` : name)

function leaveDepartment(answers: OrderFormAnswers) {
  takeBack(answers, answerSource => answerSource === 'department' || answerSource === 'machine')
  put(answers, { depart_id: 0, depart_name: '', equipment_id: [] })
}

/**
 * A department has contacts, an address and machines of its own. What it does not know is as its customer says. The page
 * is covered until both have answered: an order that was sent before would lead to another door.
 */
export async function takeDepartment(answers: OrderFormAnswers, { id, name, parent_name }: Department) {
  leaveDepartment(answers)
  put(answers, { depart_id: id, depart_name: nameWithin(parent_name, name) })
  await fetchWithLoading(() => askOwner(answers))
}

export async function clearDepartment(answers: OrderFormAnswers) {
  leaveDepartment(answers)
  await fetchWithLoading(() => askOwner(answers))
}

/** A contact belongs to the department or the customer whose list it is from. */
export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Partial<Contact>) =>
  setAnswers(answers, contactOf({ contact: name, mobile }), answers.depart_id ? 'department' : undefined)

/** Takes the customer and the department of a machine, unless the order has a customer. */
export async function takeOwner(answers: OrderFormAnswers, machine: ChosenMachine | Machine) {
  const { custome_id: id, custome_name: name = '', department_id: depart_id, depart_name } = machine
  // This customer may know the door to the machine.
  if (Number(answers.custome_id)) return answers.answerSources?.address === 'machine' ? askOwner(answers) : undefined
  if (!id) return
  if (Number(depart_id)) put(answers, { depart_id, depart_name })
  await takeCustomer(answers, { id, name })
}

/** The order is about this machine, too. It says where to go, and whose it is when that is not known. */
export async function takeMachines(answers: OrderFormAnswers, found: Machine, showsAddress?: boolean) {
  setMachines(answers, [...(answers.equipment_id ?? []), machineLine(found)], showsAddress)
  await takeOwner(answers, found)
}

/** A copied text as the form holds it. It says nothing of the position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: Partial<ParsedAddress>) => ({
  contact: person ?? '',
  mobile: normalizePhone(phonenum),
  address: regionText({ province, city, district: county }) + (town ?? ''),
  detail: detail ?? '',
})
