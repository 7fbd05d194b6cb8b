import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { type AnswerSource, type OrderFormAnswers, setAnswers, setByUser } from './formAnswers'
import { isSame } from './machines'
import { houseOf, isAt, isPlace, regionOf, type Spot, textOf } from './place'

/**
 * Returns the answers for a place. Address, door and position are always set together, so that none is left over from
 * another place.
 */
export const placeOf = ({ address, detail, lat, lng }: Spot) =>
  address || detail ? { address: address ?? '', detail: detail ?? '', lat, lng, known: undefined } : {}

/** Sets an address that the user entered. Its position is unknown. */
export const enterAddress = (answers: OrderFormAnswers, said: Answers) =>
  setByUser(answers, { ...said, lat: undefined, lng: undefined, known: undefined })

/** Sets the region. Replacing another one clears street, door and position; a first one keeps them. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  if (!answers.address) setByUser(answers, { address })
  else if (address !== answers.address) enterAddress(answers, { address, detail: '' })
}

/**
 * Sets a position from the map or the phone. It stays when only the door changes. If it comes without an address, it
 * belongs to the present one.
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

/** Whether the user typed street or door into a form that doesn't show the region. */
export const isHalfTyped = ({ detail, answerSources }: OrderFormAnswers) =>
  !!detail && answerSources?.detail === 'user' && answerSources.address !== 'user'

/**
 * Sets the order's address to a place. If the place has no pin and is in the same house, the pin stays. A half-typed
 * address stays, and is completed: a street with the region, a door with the place's house.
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

/**
 * Sets the typed street and door. In the same house, the position stays, and so does the address's source: another
 * customer still replaces it.
 */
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
  // An emptied field doesn't count as entered by the user.
  setAnswers(answers, { address, detail }, isInHouse || !detail ? known.answerSource : 'user')
  put(answers, { known, lat: isThere ? known.lat : undefined, lng: isThere ? known.lng : undefined })
}

/**
 * Sets the order's address to a machine's. If the order already has an address there, only a missing region or position
 * is added.
 */
export function followMachine(answers: OrderFormAnswers, place: Spot) {
  const { address, detail, answerSources } = answers
  const [here, there] = [textOf(answers), textOf(place)]
  if (here === regionOf(here) || !isAt(here, there)) return leadTo(answers, place, 'machine')
  const region = regionOf(there)
  if (!address) put(answers, { address: region.replace(regionOf(detail), '') })
  // The position of a whole region doesn't locate the street that the user typed.
  if (pointOf(answers) || (there === region && answerSources?.detail === 'user')) return
  put(answers, { lat: place.lat, lng: place.lng, known: undefined })
}

/**
 * Sets the order's machines, and its address to that of the last one added. The user is told if a visible address
 * changes.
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
  // The machine that the present address came from was replaced.
  const isExchanged = answerSources?.address === 'machine' && !known && added.length === machines.length
  if (isExchanged) leadTo(answers, place, 'machine')
  else followMachine(answers, place)
  if (!textOf(answers).endsWith(former) && showsAddress) showToast('地址已改为维修项目所在位置')
}
