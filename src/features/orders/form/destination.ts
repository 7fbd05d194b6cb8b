import type { ChosenMachine, Place } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import type { Located } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { type OrderFormAnswers, say } from './formAnswers'
import { isSame } from './machines'
import { doorAt, type Spot, spotOf, textOf } from './place'

/** Whether the user put it on the map himself, or stood there: it holds for every door. */
const isPin = ({ detail }: Spot) => detail === undefined

/** Goes to a place. One without a position has that of its house, where it is known. */
function goTo(answers: OrderFormAnswers, place: Spot) {
  const { placed = spotOf(answers) } = answers
  const isHouse = !isPin(placed) && doorAt(placed, place) !== undefined
  const known = !Number(place.lat) && isHouse ? placed : spotOf(place)
  put(answers, { address: place.address, detail: place.detail ?? '', lat: known.lat, lng: known.lng, placed: known })
}

/** Types the way to the door. */
export function enterDoor(answers: OrderFormAnswers, detail?: string) {
  const { address, placed = spotOf(answers) } = answers
  const isThere = isPin(placed) || doorAt(placed, { address, detail }) !== undefined
  const { lat, lng } = isThere ? placed : {}
  say(answers, { detail })
  put(answers, { lat, lng, placed })
}

/** Enters an address of which nobody knows the position. */
export function enterAddress(answers: OrderFormAnswers, said: Answers) {
  say(answers, said)
  put(answers, { lat: undefined, lng: undefined, placed: undefined })
}

/** Another region leaves the rest to be typed. Whoever was located without an address says here where that was. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  const { placed } = answers
  if (address === answers.address) return
  if (!placed || !isPin(placed) || placed.address) return enterAddress(answers, { address, detail: '' })
  say(answers, { address, detail: '' })
  put(answers, { placed: { ...placed, address } })
}

/** Takes a position that the user chose or stands at, with as much of its address as is known. */
export function takePosition(
  answers: OrderFormAnswers,
  { lat, lng }: Located,
  named: Pick<Spot, 'address' | 'detail'>,
) {
  say(answers, named)
  put(answers, { lat, lng, placed: { address: named.address, lat, lng } })
}

/** The machines that stand somewhere, apart from others. */
const placesOf = (machines: ChosenMachine[], others: ChosenMachine[] = []) =>
  machines.filter(machine => machine.place && !others.some(other => isSame(machine, other)))

/** Whether the order goes to where one of these machines stands. */
const goesTo = (answers: OrderFormAnswers, machines: ChosenMachine[] = []) =>
  machines.some(({ place }) => place && doorAt(place, answers) !== undefined)

/** Goes to where somebody is, unless the user says where else. A door that he typed stays if it lies there. */
function visit(answers: OrderFormAnswers, owner: Spot, typed: string | undefined, isOwn: boolean) {
  if (!owner.address || (isOwn && Number(answers.lat))) return
  const door = doorAt(owner, { address: answers.address || owner.address, detail: typed })
  if (door !== undefined || !isOwn) goTo(answers, { ...owner, detail: door ?? owner.detail })
}

/**
 * Sends the order to its customer, unless the form already says where to go. A machine that was there first leads back to
 * its customer when it is taken off.
 */
export function visitCustomer(answers: OrderFormAnswers, customer: Spot) {
  const { address, detail, before } = answers
  if (before && !before.address) put(answers, { before: spotOf(customer) })
  visit(answers, customer, detail, !!(address || detail))
}

/** What the customer said gives way; what the user said, or where a machine stands, does not. */
export function visitDepartment(answers: OrderFormAnswers, department: Spot) {
  const { said = [], placed = spotOf(answers), equipment_id, detail } = answers
  const door = doorAt(placed, answers)
  const typed = said.includes('detail') ? (door ?? detail) : ''
  const isElsewhere = !!typed && door === undefined
  visit(answers, department, typed, said.includes('address') || isElsewhere || goesTo(answers, equipment_id))
}

/** A better way to the machine that is known already stays, and so does a pin. */
function goToMachine(answers: OrderFormAnswers, place: Place) {
  const { address, detail, said = [], placed, equipment_id } = answers
  const isThere = textOf(answers).startsWith(textOf(place))
  if (isThere && placed && isPin(placed)) return
  if (!goesTo(answers, equipment_id)) {
    put(answers, { before: spotOf(answers) })
    const isSaid = said.includes('address') || said.includes('detail')
    if (isSaid && !isThere && textOf(answers)) showToast('地址已改为维修项目所在位置')
  }
  goTo(answers, isThere ? { ...place, address, detail } : place)
}

/** Goes to another machine, or back to where the order went before. */
function leaveMachine(answers: OrderFormAnswers, left: Spot, others: ChosenMachine[]) {
  const next = placesOf(others).at(-1)?.place ?? answers.before
  if (!next || goesTo(answers, others)) return
  const door = answers.detail === left.detail ? undefined : doorAt(next, answers)
  goTo(answers, { ...next, detail: door ?? next.detail })
}

/** The order is about these machines. A new one says where to go; one that is taken off takes its place along. */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[]) {
  const { equipment_id: present = [] } = answers
  const added = placesOf(machines, present).at(-1)
  const gone = placesOf(present, machines).find(machine => goesTo(answers, [machine]))
  if (added) goToMachine(answers, added.place!)
  else if (gone) leaveMachine(answers, gone.place!, machines)
  put(answers, { equipment_id: machines })
}
