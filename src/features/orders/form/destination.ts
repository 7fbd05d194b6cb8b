import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import { metresBetween } from '@/ui/map/distance'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { give, type OrderFormAnswers, say } from './formAnswers'
import { isSame } from './machines'
import { BUILDING, HOUSE, isAt, isPlace, type Spot, textOf } from './place'

/** The answers for a place: address, door and position together, so that none stays behind from another place. */
export const placeOf = ({ address, detail, lat, lng }: Spot) =>
  address || detail ? { address: address ?? '', detail: detail ?? '', lat, lng, known: undefined } : {}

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

/** Whether the order goes to this place already, perhaps to a door there. */
function isBoundFor(place: Spot, answers: OrderFormAnswers) {
  const there = textOf(place)
  const here = textOf(answers)
  if (!isAt(here, there)) return false
  const { known, givers = {} } = answers
  // What the user entered stays, also when it was only a door in a house that somebody else named.
  if (givers.address === 'user' || givers.detail === 'user' || (known && isAt(there, known.at))) return true
  const door = here.slice(there.length)
  const spot = pointOf(place)
  if (!door) return !spot || String(spot) === String(pointOf(answers))
  // A department or another machine may be in the next building. A saved order does not say who named it: pins do.
  const isApart = givers.address === 'department' || (metresBetween(place, answers) ?? 0) > 100
  return !(isApart && HOUSE.test(there) && BUILDING.test(door))
}

/**
 * The order goes where a machine stands. One that goes there already keeps its door, and takes only the region or the
 * position that its customer left out.
 */
export function followMachine(answers: OrderFormAnswers, place: Spot) {
  const { address, detail, known, givers } = answers
  // A street that was written without its region lies in that of the machine.
  const lacksRegion = !address && detail && !HOUSE.test(place.address ?? '')
  const region = lacksRegion ? place.address : address
  if (!isBoundFor(place, { ...answers, address: region })) return give(answers, placeOf(place), 'department')
  if (known || givers?.address === 'user') return
  const { lat, lng } = pointOf(answers) ? answers : place
  put(answers, { address: region, lat, lng })
}

/**
 * The order is about these machines, and goes where the last new one stands. A form that does not show the address says
 * nothing of it.
 */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[], showsAddress = true) {
  const { equipment_id: present = [] } = answers
  put(answers, { equipment_id: machines })
  const added = machines.filter(machine => !present.some(other => isSame(machine, other)))
  const place = added
    .flatMap(machine => machine.place ?? [])
    .filter(isPlace)
    .at(-1)
  if (!place) return
  const former = textOf(answers)
  followMachine(answers, place)
  if (!textOf(answers).endsWith(former) && showsAddress) showToast('地址已改为维修项目所在位置')
}
