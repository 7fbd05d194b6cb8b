/*
 * Runs short sequences of edits on an order's answers and checks which address and position they
 * end with. A table row holds a title, its steps and the expected part of the answers. Steps have
 * their arguments bound beforehand and are applied in turn to one answers object, so what one
 * leaves there, such as an entered place, decides what the next does.
 */
import { expect, test, vi } from 'vitest'
import type { Place } from '@/api/endpoints/equipment'
import { clearDepartment } from './customer'
import {
  enterAddress,
  enterDoor,
  setMachines,
  takePosition,
  takeRegion,
  visitCustomer,
  visitDepartment,
} from './destination'
import type { OrderFormAnswers } from './formAnswers'
import type { Spot } from './place'

/**
 * Vitest moves `vi.mock` above the imports, so its factory can only use a variable that is hoisted
 * as well.
 */
const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/ui/toast', () => ({ showToast }))

const address = '广州市天河区'
/**
 * Shares its region with `copied` but not the street, while `works` differs in both.
 */
const mall = { address, detail: '体育东路128号', lat: '23.1', lng: '113.1' }
const works = { address: '广州市番禺区', detail: '工业路5号', lat: '23.2', lng: '113.2' }
/**
 * Matches neither place, so the expected `lat` tells whether a position was set by hand or came
 * with a place.
 */
const pin = { lat: '23.3', lng: '113.3' }

type Step = (answers: OrderFormAnswers) => void
const by =
  <Given extends unknown[]>(run: (answers: OrderFormAnswers, ...given: Given) => void) =>
  (...given: Given): Step =>
  answers =>
    run(answers, ...given)

const customer = by(visitCustomer)
const department = by(visitDepartment)
/**
 * Rows pass only the street, so `enterDoor` takes the region that the order has when the step
 * runs.
 */
const type = by(enterDoor)
const region = by(takeRegion)
const paste = by(enterAddress)
const put = by((answers, named: Spot) => takePosition(answers, pin, named))
/** Machines are told apart by where they stand. */
const machines = by((answers, ...places: (Place | undefined)[]) => {
  // `mall` gets id 23.1, and a machine without a place gets 0. The list replaces the former one:
  // `machines()` removes all, `machines(undefined)` leaves one that stands nowhere.
  const lines = places.map(place => ({ id: Number(place?.lat ?? 0), name: '', place }))
  setMachines(answers, lines)
})

const copied = { address, detail: '天河路1号' }
// In the first row, `put` enters the region with the pin. `type` then finds the entered `lat`
// equal to the order's, 23.3, and keeps it for the street. In the second, another region goes
// through `enterAddress` without a position, so `lat` and street are lost.
test.each<[string, Step[], Spot]>([
  ['a place put on the map holds for its street', [put({ address }), type('天河路1号')], { ...copied, ...pin }],
  ['it ends with another region', [put({ address }), region('广州市番禺区')], { lat: undefined, detail: '' }],
  ['whoever stands there names it later', [put({}), region(address), type('天河路1号')], { ...copied, ...pin }],
  ['so does who had a customer before', [customer(mall), put({}), region(works.address)], { detail: '', ...pin }],
  ['the same region changes nothing', [customer(mall), region(address)], mall],
  ['a floor is in the house', [customer(mall), type('3楼前台')], { ...mall, detail: '3楼前台' }],
  ['another street is not', [customer(mall), type('天河路1号')], { ...copied, lat: undefined }],
  ['a copied address has no position', [customer(mall), paste(copied), type('天河路1号2楼')], { lat: undefined }],
  ['a customer is where was copied', [paste({ address, detail: '体育东路128号3楼' }), customer(mall)], { lat: '23.1' }],

  ['a machine is taken off', [customer(mall), machines(works), machines()], mall],
  ['a machine that was there before its customer is taken off', [machines(works), customer(mall), machines()], mall],
  ['a machine is replaced by one that stands nowhere', [customer(mall), machines(works), machines(undefined)], mall],
  ['the last of two machines', [customer(mall), machines(works, mall), machines(works)], works],
  ['the first of two machines', [customer(mall), machines(works, mall), machines(mall)], mall],
  [
    'both',
    [customer(mall), machines(works), machines(works, { ...pin, address: '佛山市', detail: '' }), machines()],
    mall,
  ],
  ['a pin holds for a machine there', [put({ address }), type(mall.detail), machines(mall)], { ...mall, ...pin }],
  ['an address after a machine is its own', [machines(works), paste(copied), machines()], copied],
  [
    'a floor outlives its machine',
    [customer(mall), machines(mall), type('体育东路128号3楼'), machines()],
    { lat: '23.1', detail: '体育东路128号3楼' },
  ],
  [
    'a machine without a position',
    [customer(mall), machines({ address: works.address, detail: '' })],
    { address: works.address, lat: undefined },
  ],
  [
    'one in the house of the customer',
    [customer(mall), machines({ address, detail: '体育东路128号5楼' })],
    { detail: '体育东路128号5楼', lat: '23.1' },
  ],

  [
    'a department is where was copied',
    [paste({ address, detail: '体育东路128号3楼' }), department(mall)],
    { lat: '23.1', detail: '体育东路128号3楼' },
  ],
  ['a department elsewhere', [customer(mall), type('3楼前台'), department(works)], works],
  [
    'a department in the same house',
    [customer(mall), type('体育东路128号3楼'), department({ ...mall, ...pin })],
    { ...pin, detail: '体育东路128号3楼' },
  ],
  [
    'a department does not replace a street',
    [customer(mall), type('天河路1号'), department(works)],
    { ...copied, lat: undefined },
  ],
  ['nor where a machine stands', [customer(mall), machines(works), department({ ...mall, ...pin })], works],
  ['without a department its machines go', [customer(mall), machines(works), clearDepartment], mall],
])('%s', (_, steps, expected) => {
  const answers: OrderFormAnswers = {}
  // Steps aren't awaited. `clearDepartment` removes the machines and updates the address before
  // its first await, so the check below sees that.
  for (const step of steps) step(answers)
  // Compares only the listed keys, so a row must say `lat: undefined` to rule out a position.
  expect(answers).toMatchObject(expected)
})

test('only an address that somebody entered is missed', () => {
  const answers: OrderFormAnswers = {}
  customer(mall)(answers)
  machines(works)(answers)
  expect(showToast).not.toHaveBeenCalled()
  paste(copied)(answers)
  // The copied address was entered while `works` was the last machine. Now `mall` is last and
  // stands in another street, so `currentEntry` drops the entry.
  machines(works, mall)(answers)
  expect(showToast).toHaveBeenCalledOnce()
})
