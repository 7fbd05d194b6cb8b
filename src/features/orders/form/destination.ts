import type { ChosenMachine, Place } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { give, type OrderFormAnswers, say } from './formAnswers'
import { isSame } from './machines'
import { HOUSE, isAt, type Spot, textOf } from './place'

/** The answers for a place: address, door and position together, so that none stays behind from another place. */
export const placeOf = ({ address, detail = '', lat, lng }: Spot) =>
  address ? { address, detail, lat, lng, known: undefined } : {}

/** Enters an address of which nobody knows the position. */
export const enterAddress = (answers: OrderFormAnswers, said: Answers) =>
  say(answers, { ...said, lat: undefined, lng: undefined, known: undefined })

/** Another region leaves the rest to be typed. The first one belongs to what was said already. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  if (!answers.address) say(answers, { address })
  else if (address !== answers.address) enterAddress(answers, { address, detail: '' })
}

/**
 * Takes a position that the user chose or stands at. It holds for each door, and without an address of its own it belongs
 * to the one that is there.
 */
export function takePosition(
  answers: OrderFormAnswers,
  { lat, lng }: Located,
  named: Pick<Spot, 'address' | 'detail'>,
) {
  const at = named.address ?? answers.address ?? ''
  const giver = named.address || !textOf(answers) ? 'user' : answers.givers?.address
  give(answers, { ...named, lat, lng, known: { at, lat, lng, giver } }, giver)
}

/** Types the way to the door. The position stays in the same house, whose doors belong to whoever said where that is. */
export function enterDoor(answers: OrderFormAnswers, detail: string) {
  const { address, lat, lng, givers } = answers
  const text = textOf(answers)
  const { known = { at: HOUSE.exec(text)?.[0] ?? text, lat, lng, giver: givers?.address } } = answers
  const isThere = isAt(textOf({ address, detail }), known.at)
  // A region alone names no house.
  const isInHouse = isThere && (HOUSE.test(known.at) || !(address ?? '').startsWith(known.at))
  // An emptied door says nothing.
  give(answers, { address, detail }, isInHouse || !detail ? known.giver : 'user')
  put(answers, { known, lat: isThere ? known.lat : undefined, lng: isThere ? known.lng : undefined })
}

/** Whether the order goes to this place already: to the same spot, or to a door there that the user entered. */
function isBoundFor(place: Place, answers: OrderFormAnswers) {
  const there = textOf(place)
  if (!isAt(textOf(answers), there)) return false
  const { known, givers = {} } = answers
  // A floor that was added to a building does not say that another machine stands in it, too.
  const isEntered = givers.address === 'user' || givers.detail === 'user' || (known && isAt(there, known.at))
  const spot = pointOf(place)
  return !spot || isEntered || String(spot) === String(pointOf(answers))
}

/**
 * The order is about these machines. It goes where the last new one stands; whoever is there already stays. A form that
 * does not show the address says nothing of it.
 */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[], showsAddress = true) {
  const { equipment_id: present = [] } = answers
  put(answers, { equipment_id: machines })
  const added = machines.filter(machine => machine.place && !present.some(other => isSame(machine, other))).at(-1)
  if (!added || isBoundFor(added.place!, answers)) return
  if (textOf(answers) && showsAddress) showToast('地址已改为维修项目所在位置')
  give(answers, placeOf(added.place!), 'department')
}
