import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { Answers } from '@/api/fields'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import { type AnswerSource, type OrderFormAnswers, setAnswers, setByUser } from './formAnswers'
import { isSame } from './machines'
import { fullAddress, houseOf, isAddressAt, isLocatable, regionOf, type Spot } from './place'

/**
 * Returns the answers for a place. Address, door and position are always set together, so that none is left over from
 * another place.
 */
export const placeOf = ({ address, detail, lat, lng }: Spot) =>
  address || detail ? { address: address ?? '', detail: detail ?? '', lat, lng, knownPosition: undefined } : {}

/** Sets an address that the user entered. Its position is unknown. */
export const enterAddress = (answers: OrderFormAnswers, entered: Answers) =>
  setByUser(answers, { ...entered, lat: undefined, lng: undefined, knownPosition: undefined })

/** Sets the region. Replacing another one clears street, door and position; a first one keeps them. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  if (!answers.address) setByUser(answers, { address })
  else if (address !== answers.address) enterAddress(answers, { address, detail: '' })
}

/**
 * Sets a position from the map or the phone, and its address. Without an address, the position belongs to the one that
 * the order has. It stays when only the door changes.
 */
export function takePosition(
  answers: OrderFormAnswers,
  { lat, lng }: Located,
  newAddress: Pick<Spot, 'address' | 'detail'>,
) {
  const address = newAddress.address ?? answers.address ?? ''
  const answerSource = newAddress.address || !fullAddress(answers) ? 'user' : answers.answerSources?.address
  setAnswers(answers, { ...newAddress, lat, lng, knownPosition: { address, lat, lng, answerSource } }, answerSource)
}

/** Whether the user typed street or door into a form that doesn't show the region. */
export const isHalfTyped = ({ detail, answerSources }: OrderFormAnswers) =>
  !!detail && answerSources?.detail === 'user' && answerSources.address !== 'user'

/**
 * Sets the order's address to that of a place. If the place has no position and is in the same house, the order's
 * position stays. A half-typed address stays, and is completed: a street with the region, a door with the place's house.
 */
export function setPlace(answers: OrderFormAnswers, place: Spot, answerSource?: AnswerSource) {
  const orderHouse = houseOf(fullAddress(answers))
  const isInHouse = orderHouse !== regionOf(orderHouse) && isAddressAt(fullAddress(place), orderHouse)
  const { lat, lng } = isInHouse && !pointOf(place) ? answers : place
  if (!isHalfTyped(answers)) return setAnswers(answers, placeOf({ ...place, lat, lng }), answerSource)
  const { address, detail = '' } = answers
  const house = houseOf(fullAddress(place))
  const knownPosition = { address: house, lat, lng, answerSource }
  const isSameHouse = isAddressAt(detail, house)
  const isStreet = isSameHouse || isLocatable({ detail })
  const position = isSameHouse || !isStreet ? knownPosition : undefined
  setAnswers(
    answers,
    { address: isStreet ? regionOf(address || house) : house, lat: position?.lat, lng: position?.lng, knownPosition },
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
  const { knownPosition = { address: houseOf(fullAddress(answers)), lat, lng, answerSource: answerSources?.address } } =
    answers
  const isLocated = isAddressAt(fullAddress({ address, detail }), knownPosition.address)
  const isInHouse = isLocated && knownPosition.address !== regionOf(knownPosition.address)
  if (!showsAddress && !isInHouse) {
    const { answerSource, ...place } = knownPosition
    setByUser(answers, { detail })
    return setPlace(answers, place, answerSource)
  }
  // An emptied field doesn't count as entered by the user.
  setAnswers(answers, { address, detail }, isInHouse || !detail ? knownPosition.answerSource : 'user')
  put(answers, {
    knownPosition,
    lat: isLocated ? knownPosition.lat : undefined,
    lng: isLocated ? knownPosition.lng : undefined,
  })
}

/**
 * Sets the order's address to a machine's. If the order already has an address there, only a missing region or position
 * is added.
 */
export function followMachine(answers: OrderFormAnswers, place: Spot) {
  const { address, detail, answerSources } = answers
  const [orderAddress, machineAddress] = [fullAddress(answers), fullAddress(place)]
  if (orderAddress === regionOf(orderAddress) || !isAddressAt(orderAddress, machineAddress))
    return setPlace(answers, place, 'machine')
  const region = regionOf(machineAddress)
  if (!address) put(answers, { address: region.replace(regionOf(detail), '') })
  // The position of a whole region doesn't locate the street that the user typed.
  if (pointOf(answers) || (machineAddress === region && answerSources?.detail === 'user')) return
  put(answers, { lat: place.lat, lng: place.lng, knownPosition: undefined })
}

/**
 * Sets the order's machines, and its address to that of the last one added. The user is told if a visible address
 * changes.
 */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[], showsAddress = true) {
  const { equipment_id: before = [] } = answers
  put(answers, { equipment_id: machines })
  const added = machines.filter(machine => !before.some(other => isSame(machine, other)))
  const place = added
    .flatMap(machine => machine.place ?? [])
    .filter(isLocatable)
    .at(-1)
  if (!place) return
  const formerAddress = fullAddress(answers)
  const { answerSources, knownPosition } = answers
  // The machine that the address came from was replaced.
  const isReplaced = answerSources?.address === 'machine' && !knownPosition && added.length === machines.length
  if (isReplaced) setPlace(answers, place, 'machine')
  else followMachine(answers, place)
  if (!fullAddress(answers).endsWith(formerAddress) && showsAddress) showToast('地址已改为维修项目所在位置')
}
