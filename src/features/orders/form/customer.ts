import { type Contact, type Customer, customer_detail, depart_info, type Department } from '@/api/endpoints/customer'
import type { ChosenMachine, Machine } from '@/api/endpoints/equipment'
import type { ParsedAddress } from '@/api/endpoints/order'
import type { Reference } from '@/api/id'
import { ask, fetchWithLoading } from '@/ui/ask'
import { put } from '@/ui/forms/answers'
import { formatPhone, normalizePhone } from '@/ui/phone'
import { setMachines, updateAddress } from './destination'
import { type ContactSource, type OrderFormAnswers, setContact } from './formAnswers'
import { machineLine } from './machines'
import { regionText, type Spot } from './place'

/** Returns the answers for a contact; none if unknown. Name and number are always set together. */
export function contactOf({ default_contact, contact, mobile }: Partial<Customer>) {
  const name = default_contact?.name || contact
  return name || mobile ? { contact: name ?? '', mobile: formatPhone(mobile) } : {}
}

/** Returns the place of a record; undefined if it has no address. */
export const placeOf = ({ address, detail, lat, lng }: Spot): Spot | undefined =>
  address || detail ? { address, detail, lat, lng } : undefined

/** Clears name and number of the contact if their source `isOutdated`. */
function clearContact(answers: OrderFormAnswers, isOutdated: (source?: ContactSource) => boolean) {
  const names = (['contact', 'mobile'] as const).filter(name => isOutdated(answers.contactSources?.[name]))
  setContact(answers, Object.fromEntries(names.map(name => [name, ''])))
}

/** Sets the place of the order's department and, unless the user entered one, its contact. */
export function followDepartment(answers: OrderFormAnswers, department: Partial<Customer>) {
  const { contact, mobile } = answers.contactSources ?? {}
  if (!contact && !mobile) setContact(answers, contactOf(department), 'department')
  put(answers, { departmentPlace: placeOf(answers.departmentPlace ?? {}) ?? placeOf(department) })
}

/**
 * Loads the customer and its department, and fills in the contact and places that the order lacks. Those of the
 * department take precedence. If the department can't be loaded, the user is told unless `silent`.
 */
async function fillFromCustomer(answers: OrderFormAnswers, silent?: 'silent') {
  const { custome_id, depart_id } = answers
  const [customer, department] = await Promise.all([
    custome_id ? ask(customer_detail({ id: custome_id }), 'silent') : undefined,
    depart_id ? ask(depart_info({ id: depart_id }), silent) : undefined,
  ])
  if (answers.custome_id !== custome_id || answers.depart_id !== depart_id) return
  if (customer) {
    if (!answers.contact && !answers.mobile) setContact(answers, contactOf(customer))
    put(answers, { customerPlace: placeOf(answers.customerPlace ?? {}) ?? placeOf(customer) ?? {} })
  }
  if (department) followDepartment(answers, department)
  updateAddress(answers)
}

/**
 * Sets the customer, with contact and address. Answers that came with the former customer are cleared. Those that the
 * user entered stay, except for an address that is only a region or in the former customer's house. The page is blocked
 * until all have loaded, else the order could be sent without the customer's address or position.
 */
export async function takeCustomer(answers: OrderFormAnswers, { id, name }: Reference) {
  if (Number(answers.custome_id) && answers.custome_id !== id) clearCustomer(answers)
  put(answers, { custome_id: id, custome_name: name })
  // Engineers may choose a machine although they may not read its department.
  await fetchWithLoading(() => fillFromCustomer(answers, 'silent'))
}

export function clearCustomer(answers: OrderFormAnswers) {
  clearContact(answers, source => source !== 'user')
  put(answers, { custome_id: 0, custome_name: '', customerPlace: undefined })
  setDepartment(answers)
}

/** Returns a department's name after its parent's, since each branch may have a department of the same name. */
export const nameWithin = (parent: string | undefined, name: string) => (parent ? `${parent}-${name}` : name)

/**
 * Sets or removes the department. Machines that don't belong to it are removed. The department of saved ones is unknown;
 * a first department keeps them.
 */
function setDepartment(answers: OrderFormAnswers, depart_id = 0, depart_name = '') {
  clearContact(answers, source => source === 'department')
  const isFirst = !Number(answers.depart_id)
  const machines = answers.equipment_id?.filter(
    ({ department_id }) =>
      depart_id && (department_id === undefined ? isFirst : Number(department_id) === Number(depart_id)),
  )
  put(answers, { depart_id, depart_name, departmentPlace: undefined, equipment_id: machines ?? [] })
  updateAddress(answers)
}

/** Sets the department. A missing contact or address is taken from the customer. */
export async function takeDepartment(answers: OrderFormAnswers, { id, name, parent_name }: Department) {
  setDepartment(answers, id, nameWithin(parent_name, name))
  await fetchWithLoading(() => fillFromCustomer(answers))
}

export async function clearDepartment(answers: OrderFormAnswers) {
  setDepartment(answers)
  await fetchWithLoading(() => fillFromCustomer(answers))
}

/** Sets a contact from the list of the department or customer. It is cleared when that changes. */
export const takeContact = (answers: OrderFormAnswers, { name, mobile }: Partial<Contact>) =>
  setContact(answers, contactOf({ contact: name, mobile }), answers.depart_id ? 'department' : undefined)

/** Sets the customer and department of a machine, unless the order has a customer. */
export async function takeOwner(answers: OrderFormAnswers, machine: ChosenMachine | Machine) {
  const { custome_id: id, custome_name: name = '', department_id: depart_id, depart_name } = machine
  if (Number(answers.custome_id) || !id) return
  if (Number(depart_id)) put(answers, { depart_id, depart_name })
  await takeCustomer(answers, { id, name })
}

/** Adds a machine, and updates the order's address. If the order has no customer, it gets the machine's. */
export async function addMachine(answers: OrderFormAnswers, machine: Machine, showsAddress?: boolean) {
  await takeOwner(answers, machine)
  setMachines(answers, [...(answers.equipment_id ?? []), machineLine(machine)], showsAddress)
}

/** Converts an address read from a copied text to answers. It has no position. */
export const readMessage = ({ person, phonenum, province, city, county, town, detail }: Partial<ParsedAddress>) => ({
  contact: person ?? '',
  mobile: normalizePhone(phonenum),
  address: regionText({ province, city, district: county }) + (town ?? ''),
  detail: detail ?? '',
})
