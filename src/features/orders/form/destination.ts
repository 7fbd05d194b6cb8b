import type { ChosenMachine } from '@/api/endpoints/equipment'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import type { OrderFormAnswers } from './formAnswers'
import { fullAddress, houseOf, isAddressAt, isInHouse, isLocatable, regionOf, type Spot } from './place'

/** Returns a place with the position of another one in the same house, if it has none itself. */
const withPosition = (place: Spot, other: Spot): Spot =>
  !pointOf(place) && isInHouse(fullAddress(place), fullAddress(other))
    ? { ...place, lat: other.lat, lng: other.lng }
    : place

/** Returns the customer's place, or that of its department. A department's floor or door is added to the customer's. */
function ownerPlace({ customerPlace = {}, departmentPlace }: OrderFormAnswers): Spot {
  if (!departmentPlace) return customerPlace
  if (isLocatable(departmentPlace) || !fullAddress(customerPlace)) return withPosition(departmentPlace, customerPlace)
  const { detail = '' } = customerPlace
  const door = fullAddress(departmentPlace)
  return { ...customerPlace, detail: detail.endsWith(door) ? detail : detail + door }
}

/** Returns the region of an address, less the part with which `detail` begins. */
const missingRegion = (detail: string | undefined, address: string) => regionOf(address).replace(regionOf(detail), '')

/** The place that the order's records name, and the address of its last machine. */
interface Recorded {
  place: Spot
  machineAddress: string
}

/** The order goes to its last machine. If the customer's address begins with the machine's, it is used: it has the door. */
function recordedPlace(answers: OrderFormAnswers): Recorded {
  const owner = ownerPlace(answers)
  const places = answers.equipment_id?.flatMap(({ place }) => place ?? []) ?? []
  const machine = places.filter(isLocatable).at(-1)
  if (!machine) return { place: owner, machineAddress: '' }
  const [ownerAddress, machineAddress] = [fullAddress(owner), fullAddress(machine)]
  const hasDoor = ownerAddress !== regionOf(ownerAddress) && isAddressAt(ownerAddress, machineAddress)
  if (!hasDoor) return { place: withPosition(machine, owner), machineAddress }
  const address = owner.address || missingRegion(owner.detail, machineAddress)
  const { lat, lng } = pointOf(owner) ? owner : machine
  return { place: { ...owner, address, lat, lng }, machineAddress }
}

/**
 * Returns what the user entered, unless the records have changed since and it doesn't fit them: it has to be at a new
 * machine. At a new customer's, it has to be in the house, or an address that wasn't the former customer's either.
 */
function currentEntry({ enteredPlace }: OrderFormAnswers, { place, machineAddress }: Recorded): Spot | undefined {
  if (!enteredPlace) return undefined
  const { formerAddress, formerMachine, ...entry } = enteredPlace
  const address = fullAddress(place)
  // Typed before there was an address: a street gets the region, a door the house.
  if (!formerAddress && !entry.address && entry.detail)
    entry.address = isLocatable(entry) ? missingRegion(entry.detail, address) : houseOf(address)
  const text = fullAddress(entry)
  const isAtMachine = machineAddress === formerMachine || isAddressAt(text, machineAddress)
  const isAtCustomer = address === formerAddress || (!!address && isAddressAt(text, houseOf(address)))
  const isElsewhere = text !== regionOf(text) && !isInHouse(text, formerAddress)
  return isAtMachine && (isAtCustomer || isElsewhere) ? entry : undefined
}

/** Returns the order's address: what the user entered if it still applies, else the recorded place. */
export function addressOf(answers: OrderFormAnswers): Spot {
  const recorded = recordedPlace(answers)
  const entry = currentEntry(answers, recorded)
  const { address = '', detail = '', lat, lng } = entry ? withPosition(entry, recorded.place) : recorded.place
  return { address, detail, lat, lng }
}

/** Sets the order's address after a change of its customer, department or machines. */
export const updateAddress = (answers: OrderFormAnswers) => put(answers, { ...addressOf(answers) })

/** Sets an address that the user entered, maybe with its position. */
export function enterAddress(answers: OrderFormAnswers, { address, detail, lat, lng }: Spot) {
  const { place, machineAddress: formerMachine } = recordedPlace(answers)
  put(answers, { enteredPlace: { address, detail, lat, lng, formerAddress: fullAddress(place), formerMachine } })
  updateAddress(answers)
}

/** Changes a part of the address. A position that the user entered stays. */
function correctAddress(answers: OrderFormAnswers, changes: Pick<Spot, 'address' | 'detail'>) {
  const { lat, lng } = currentEntry(answers, recordedPlace(answers)) ?? {}
  enterAddress(answers, { address: answers.address, detail: answers.detail, ...changes, lat, lng })
}

/** Sets the typed street and door. */
export const enterDoor = (answers: OrderFormAnswers, detail: string) => correctAddress(answers, { detail })

/** Sets the region. Replacing another one clears street, door and position; a first one keeps them. */
export function takeRegion(answers: OrderFormAnswers, address: string) {
  if (!answers.address) correctAddress(answers, { address })
  else if (address !== answers.address) enterAddress(answers, { address, detail: '' })
}

/** Sets a position from the map or the phone. If no address comes with it, the position belongs to the order's. */
export const takePosition = (
  answers: OrderFormAnswers,
  { lat, lng }: Located,
  { address = answers.address, detail = answers.detail }: Pick<Spot, 'address' | 'detail'>,
) => enterAddress(answers, { address, detail, lat, lng })

/** Sets the order's machines, and its address. The user is told if a visible address changes. */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[], showsAddress = true) {
  const formerAddress = fullAddress(answers)
  put(answers, { equipment_id: machines })
  updateAddress(answers)
  // A region that was missing is no other address.
  const hasMoved = !fullAddress(answers).endsWith(formerAddress)
  if (hasMoved && machines.length && showsAddress) showToast('地址已改为维修项目所在位置')
}
