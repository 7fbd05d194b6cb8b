import type { ChosenMachine } from '@/api/endpoints/equipment'
import { put } from '@/ui/forms/answers'
import { type Located, pointOf } from '@/ui/map/places'
import { showToast } from '@/ui/toast'
import type { OrderFormAnswers } from './formAnswers'
import { fullAddress, houseOf, isAddressAt, isInHouse, isLocatable, regionOf, type Spot } from './place'

/** Returns a place. If it has no position, it gets that of another place in the same house. */
export const withPosition = (place: Spot, other: Spot): Spot =>
  !pointOf(place) && isInHouse(fullAddress(place), fullAddress(other))
    ? { ...place, lat: other.lat, lng: other.lng }
    : place

/** Returns the customer's place, or that of its department. A department's floor or door is added to the customer's. */
function ownerPlace({ customerPlace, departmentPlace }: OrderFormAnswers): Spot {
  // Drafts contain null for missing values.
  const customer = customerPlace ?? {}
  if (!departmentPlace) return customer
  if (isLocatable(departmentPlace) || !fullAddress(customer)) return withPosition(departmentPlace, customer)
  const { detail = '' } = customer
  const door = fullAddress(departmentPlace)
  return { ...customer, detail: detail.endsWith(door) ? detail : detail + door }
}

/** Returns the place of the last machine whose address can be found on a map. */
const machinePlace = ({ equipment_id }: OrderFormAnswers) =>
  equipment_id
    ?.flatMap(({ place }) => place ?? [])
    .filter(isLocatable)
    .at(-1)

/** Returns the region of an address, less the part with which `detail` begins. */
const missingRegion = (detail: string | undefined, address: string) => regionOf(address).replace(regionOf(detail), '')

/**
 * Returns the place of the last machine or, without one, of customer or department. If the address of these begins with
 * the machine's, it is used, since it may add the door.
 */
function recordedPlace(answers: OrderFormAnswers): Spot {
  const owner = ownerPlace(answers)
  const machine = machinePlace(answers)
  if (!machine) return owner
  const [ownerAddress, machineAddress] = [fullAddress(owner), fullAddress(machine)]
  const isOwnerThere = ownerAddress !== regionOf(ownerAddress) && isAddressAt(ownerAddress, machineAddress)
  if (!isOwnerThere) return withPosition(machine, owner)
  const address = owner.address || missingRegion(owner.detail, machineAddress)
  const { lat, lng } = pointOf(owner) ? owner : machine
  return { ...owner, address, lat, lng }
}

/** Returns what the user entered, unless a later choice of machines, customer or department replaces it. */
function currentEntry(answers: OrderFormAnswers): Spot | undefined {
  if (!answers.enteredPlace) return undefined
  const { formerAddress, formerMachine, ...entry } = answers.enteredPlace
  const address = fullAddress(recordedPlace(answers))
  // Typed before there was an address: a street gets the region, a door the house.
  if (!formerAddress && !entry.address && entry.detail)
    entry.address = isLocatable(entry) ? missingRegion(entry.detail, address) : houseOf(address)
  const text = fullAddress(entry)
  const machineAddress = fullAddress(machinePlace(answers) ?? {})
  // Another machine replaces all entries that aren't at its address.
  if (machineAddress !== formerMachine && !isAddressAt(text, machineAddress)) return undefined
  const isFormer = (other: string) => isAddressAt(other, formerAddress) && isAddressAt(formerAddress, other)
  // A machine that was added since may have a more exact address.
  const isSameAddress = isFormer(address) || (!formerMachine && isFormer(fullAddress(ownerPlace(answers))))
  // Another customer or department replaces a mere region, and an entry in the former one's house.
  const isReplaced =
    text === regionOf(text) ? address !== formerAddress : !isSameAddress && isInHouse(text, formerAddress)
  return isReplaced ? undefined : entry
}

/** Returns the order's address: what the user entered if it still applies, else the recorded place. */
export function addressOf(answers: OrderFormAnswers): Spot {
  const recorded = recordedPlace(answers)
  const entry = currentEntry(answers)
  const place = entry ? withPosition(entry, recorded) : withPosition(recorded, answers.enteredPlace ?? {})
  const { address = '', detail = '', lat, lng } = place
  return { address, detail, lat, lng }
}

/** Sets the order's address after a change of its customer, department or machines. */
export const updateAddress = (answers: OrderFormAnswers) => put(answers, { ...addressOf(answers) })

/** Sets an address that the user entered, maybe with its position. */
export function enterAddress(answers: OrderFormAnswers, { address, detail, lat, lng }: Spot) {
  const formerAddress = fullAddress(recordedPlace(answers))
  const formerMachine = fullAddress(machinePlace(answers) ?? {})
  put(answers, { enteredPlace: { address, detail, lat, lng, formerAddress, formerMachine } })
  updateAddress(answers)
}

/** Changes a part of the address. A position that the user entered stays. */
function correctAddress(answers: OrderFormAnswers, changes: Pick<Spot, 'address' | 'detail'>) {
  const { lat, lng }: Located = answers.enteredPlace?.lat === answers.lat ? answers : {}
  enterAddress(answers, { address: answers.address, detail: answers.detail, ...changes, lat, lng })
}

/** Sets the typed street and door. */
export const enterDoor = (answers: OrderFormAnswers, detail: string, address = answers.address) =>
  correctAddress(answers, { address, detail })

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

/** Sets the order's machines, and its address. The user is told if a visible address changes to that of a machine. */
export function setMachines(answers: OrderFormAnswers, machines: ChosenMachine[], showsAddress = true) {
  const formerAddress = fullAddress(answers)
  put(answers, { equipment_id: machines })
  updateAddress(answers)
  // A region that was missing is no other address.
  const hasMoved = !fullAddress(answers).endsWith(formerAddress)
  if (hasMoved && machinePlace(answers) && showsAddress) showToast('地址已改为维修项目所在位置')
}
