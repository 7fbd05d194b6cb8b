import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { type AnswerSource, type OrderFormAnswers, setAnswers, setByUser } from './formAnswers'
import { isSame } from './machines'
import { houseOf, isAt, isPlace, regionOf, type Spot, textOf } from './place'

/** The answers for a place: address, door and position together, so that none stays behind from another place. */
export const placeOf = ({ address, detail, lat, lng }: Spot) =>
  address || detail ? { address: address ?? '', detail: detail ?? '', lat, lng, known: undefined } : {}

/** Enters an address of which nobody knows the position. */
export const enterAddress = (answers: OrderFormAnswers, said: Answers) =>
  setByUser(answers, { ...said, lat: undefined, lng: undefined, known: undefined })

/** Another region leaves the rest to be typed. The first one belongs to what was said already. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  if (!answers.address) setByUser(answers, { address })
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
  const answerSource = named.address || !textOf(answers) ? 'user' : answers.answerSources?.address
  setAnswers(answers, { ...named, lat, lng, known: { at, lat, lng, answerSource } }, answerSource)
}

/** Whether the user typed into a form that asks only for the second half of the address. */
export const isHalfTyped = ({ detail, answerSources }: OrderFormAnswers) =>
  !!detail && answerSources?.detail === 'user' && answerSources.address !== 'user'

/**
 * Sends the order to a place. In the same house, the known position stays for one without. A half-typed address stays,
 * too: as a street in that region, or as a door in that house.
 */
export function leadTo(answers: OrderFormAnswers, place: Spot, answerSource?: AnswerSource) {
  const house = houseOf(textOf(answers))
  const isInHouse = house !== regionOf(house) && isAt(textOf(place), house)
  const { lat, lng } = isInHouse && !pointOf(place) ? answers : place
  if (!isHalfTyped(answers)) return setAnswers(answers, placeOf({ ...place, lat, lng }), answerSource)
  const { address, detail = '' } = answers
  const at = houseOf(textOf(place))
  const known = { at, lat, lng, answerSource }
  const isThere = isAt(detail, at)
  const isStreet = isThere || isPlace({ detail })
  const pin = isThere || !isStreet ? known : undefined
  setAnswers(
    answers,
    { address: isStreet ? regionOf(address || at) : at, lat: pin?.lat, lng: pin?.lng, known },
    answerSource,
  )
}

/** Types the way to the door. The position stays in the same house, whose doors belong to whoever said where that is. */
export function enterDoor(answers: OrderFormAnswers, detail: string, showsAddress = true) {
  const { lat, lng, answerSources } = answers
  const address = showsAddress ? answers.address : regionOf(answers.address)
  const { known = { at: houseOf(textOf(answers)), lat, lng, answerSource: answerSources?.address } } = answers
  const isThere = isAt(textOf({ address, detail }), known.at)
  const isInHouse = isThere && known.at !== regionOf(known.at)
  if (!showsAddress && !isInHouse) {
    setByUser(answers, { detail })
    return leadTo(answers, { address: known.at, lat: known.lat, lng: known.lng }, known.answerSource)
  }
  // An emptied door says nothing.
  setAnswers(answers, { address, detail }, isInHouse || !detail ? known.answerSource : 'user')
  put(answers, { known, lat: isThere ? known.lat : undefined, lng: isThere ? known.lng : undefined })
}

/**
 * Sends the order to a machine's place, unless it already names a door there. Then it takes only the region or the
 * position that it lacks.
 */
export function followMachine(answers: OrderFormAnswers, place: Spot) {
  const { address, detail, answerSources } = answers
  const [here, there] = [textOf(answers), textOf(place)]
  if (here === regionOf(here) || !isAt(here, there)) return leadTo(answers, place, 'machine')
  const region = regionOf(there)
  if (!address) put(answers, { address: region.replace(regionOf(detail), '') })
  // What the user typed may be anywhere in the region.
  if (pointOf(answers) || (there === region && answerSources?.detail === 'user')) return
  put(answers, { lat: place.lat, lng: place.lng, known: undefined })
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
  const { answerSources, known } = answers
  // The machine that named the present place is gone.
  const isExchanged = answerSources?.address === 'machine' && !known && added.length === machines.length
  if (isExchanged) leadTo(answers, place, 'machine')
  else followMachine(answers, place)
  if (!textOf(answers).endsWith(former) && showsAddress) showToast('地址已改为维修项目所在位置')
}
