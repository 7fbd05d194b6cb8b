import { type Contact, type Customer, customer_detail, depart_info, type Department } from '@/api/endpoints/customer'
import type { ChosenMachine, Machine } from '@/api/endpoints/equipment'
import type { ParsedAddress } from '@/api/endpoints/order'
import type { Reference } from '@/api/id'
import { ask, fetchWithLoading } from '@/ui/ask'
import { put } from '@/ui/forms/answers'
import { formatPhone, normalizePhone } from '@/ui/phone'
import { followMachine, isHalfTyped, setMachines, setPlace } from './destination'
import { type AnswerSource, type OrderFormAnswers, setAnswers } from './formAnswers'
import { machineLine } from './machines'
import { fullAddress, isLocatable, regionText } from './place'

/** Returns the answers for a contact; none if unknown. Name and number are always set together. */
export function contactOf({ default_contact, contact, mobile }: Partial<Customer>) {
  const name = default_contact?.name || contact
  return name || mobile ? { contact: name ?? '', mobile: formatPhone(mobile) } : {}
}

/** The empty answers for contact and address. */
const blank = {
  contact: '',
  mobile: '',
  address: '',
  detail: '',
  lat: undefined,
  lng: undefined,
  knownPosition: undefined,
}

/** Clears those answers for contact and address whose source `isOutdated`. */
function clearContactAndAddress(answers: OrderFormAnswers, isOutdated: (answerSource?: AnswerSource) => boolean) {
  const cleared = Object.entries(blank).filter(([name]) => isOutdated(answers.answerSources?.[name]))
  setAnswers(answers, Object.fromEntries(cleared))
}

/**
 * Sets a department's contact and address. If its address is only a floor or a door, this is added to the customer's.
 * Answers that the user entered stay.
 */
export function followDepartment(answers: OrderFormAnswers, department: Partial<Customer>) {
  const { address, detail = '', lat, lng, knownPosition, answerSources = {} } = answers
  if (!answerSources.contact && !answerSources.mobile) setAnswers(answers, contactOf(department), 'department')
  if (answerSources.address) return
  if (isLocatable(department)) return setPlace(answers, department, 'department')
  const door = fullAddress(department)
  if (!knownPosition && !detail.endsWith(door))
    setAnswers(answers, { address, detail: detail + door, lat, lng }, 'department')
}

/**
 * Loads the customer and its department, and fills in the contact and address that the order lacks. Those of the
 * department take precedence.
 */
async function fillFromCustomer(answers: OrderFormAnswers) {
  const { custome_id, depart_id } = answers
  const [customer, department] = await Promise.all([
    custome_id ? ask(customer_detail({ id: custome_id }), 'silent') : undefined,
    depart_id ? ask(depart_info({ id: depart_id })) : undefined,
  ])
  if (answers.custome_id !== custome_id || answers.depart_id !== depart_id) return
  const { address, detail, lat, lng, knownPosition, answerSources } = answers
  // If the address came from a machine, the customer's may add the door. Once the user has typed a door or set a
  // position there, the address stays.
  const machinePlace =
    answerSources?.address === 'machine' && !knownPosition ? { address, detail, lat, lng } : undefined
  if (customer) {
    if (!answers.contact && !answers.mobile) setAnswers(answers, contactOf(customer))
    if (machinePlace || (!address && (!detail || isHalfTyped(answers)))) setPlace(answers, customer)
  }
  if (department) followDepartment(answers, department)
  if (machinePlace) followMachine(answers, machinePlace)
}

/**
 * Sets the customer, with contact and address. Answers that came with the former customer are cleared, those that the
 * user entered stay.
 */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: Reference) {
  if (Number(answers.custome_id) && answers.custome_id !== id) clearCustomer(answers)
  put(answers, { custome_id: id, custome_name: name })
  await fillFromCustomer(answers)
}

export function clearCustomer(answers: OrderFormAnswers) {
  clearContactAndAddress(answers, answerSource => answerSource !== 'user')
  put(answers, { custome_id: 0, custome_name: '', depart_id: 0, depart_name: '', equipment_id: [] })
}

/** Returns a department's name after its parent's, since each branch may have a department of the same name. */
export const nameWithin = (parent: string | undefined, name: string) => (parent ? `${parent}-${name}` : name)

function removeDepartment(answers: OrderFormAnswers) {
  clearContactAndAddress(answers, answerSource => answerSource === 'department' || answerSource === 'machine')
  put(answers, { depart_id: 0, depart_name: '', equipment_id: [] })
}

/**
 * Sets the department, and removes the machines. A missing contact or address is taken from the customer. The page is
 * blocked until both have loaded, else the order could be sent with a wrong address.
 */
export async function takeDepartment(answers: OrderFormAnswers, { id, name, parent_name }: Department) {
  removeDepartment(answers)
  put(answers, { depart_id: id, depart_name: nameWithin(parent_name, name) })
  await fetchWithLoading(() => fillFromCustomer(answers))
}

export async function clearDepartment(answers: OrderFormAnswers) {
  removeDepartment(answers)
  await fetchWithLoading(() => fillFromCustomer(answers))
}

/** Sets a contact from the list of the department or customer, and clears it when that changes. */
export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Partial<Contact>) =>
  setAnswers(answers, contactOf({ contact: name, mobile }), answers.depart_id ? 'department' : undefined)

/** Sets the customer and department of a machine, unless the order has a customer. */
export async function takeOwner(answers: OrderFormAnswers, machine: ChosenMachine | Machine) {
  const { custome_id: id, custome_name: name = '', department_id: depart_id, depart_name } = machine
  // The customer's address may add the door to the machine's.
  if (Number(answers.custome_id))
    return answers.answerSources?.address === 'machine' ? fillFromCustomer(answers) : undefined
  if (!id) return
  if (Number(depart_id)) put(answers, { depart_id, depart_name })
  await takeCustomer(answers, { id, name })
}

/** Adds a machine. Its address becomes the order's, and so does its customer if the order has none. */
export async function addMachine(answers: OrderFormAnswers, machine: Machine, showsAddress?: boolean) {
  setMachines(answers, [...(answers.equipment_id ?? []), machineLine(machine)], showsAddress)
  await takeOwner(answers, machine)
}

/** Converts an address read from a copied text to answers. It has no position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: Partial<ParsedAddress>) => ({
  contact: person ?? '',
  mobile: normalizePhone(phonenum),
  address: regionText({ province, city, district: county }) + (town ?? ''),
  detail: detail ?? '',
})
