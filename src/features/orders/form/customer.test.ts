/*
 * Plays sequences of user actions against the answers of an order form and checks the address,
 * contact and machines that result. Customers, departments and machines can all bring a place or a
 * contact, and what the user typed has to survive where it still fits. A scenario is a list of
 * steps, which `after` applies to one shared answers object, either waiting for replies in between
 * or not. The endpoints are replaced by the records below. Expectations name just the values that
 * matter to a case.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Machine, Place } from '@/api/endpoints/equipment'
import type { Order } from '@/api/endpoints/order_detail'
import type { Answers } from '@/api/fields'
import {
  addMachine,
  clearCustomer,
  clearDepartment,
  readMessage,
  takeContact,
  takeCustomer,
  takeDepartment,
  takeOwner,
} from './customer'
import { enterAddress, enterDoor, setMachines, takePosition, takeRegion } from './destination'
import { type OrderFormAnswers, setContact } from './formAnswers'
import { partLines } from './machines'
import { prefill } from './prefill'
import { orderAnswers } from './record'

/**
 * Vitest moves `vi.mock` calls above the other code, so the function that the mock hands out has
 * to be created by `vi.hoisted` to exist by then.
 */
const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/ui/toast', () => ({ showToast }))
// `ask` passes its argument through, so the mocked endpoints return plain records and not replies
// with a code and data.
vi.mock('@/ui/ask', () => ({ ask: (data: unknown) => data, fetchWithLoading: (call: () => unknown) => call() }))

const region = '广州市天河区'
/**
 * The places used as positions have different latitudes, so an expected `lat` also tells which
 * record the position came from.
 */
const mall = { address: region, detail: '体育东路128号5楼', lat: '23.1', lng: '113.1' }
const clinic = { address: '广州市越秀区', detail: '东风西路9号', lat: '23.2', lng: '113.2' }
const tower = { address: region, detail: '上海中心48层', lat: '23.6', lng: '113.6' }
const works = { address: '广州市番禺区', detail: '工业路5号', lat: '23.3', lng: '113.3' }
const pin = { lat: '23.4', lng: '113.4' }
/**
 * Expected where a position has to be dropped: an address must not keep the coordinates of another
 * place.
 */
const nowhere = { lat: undefined, lng: undefined }
/** One of several buildings at the same number. */
const annexe = { ...works, detail: `${works.detail}2号楼`, lat: '23.31' }
/** A house as a machine has it. A customer's flat is in it, at nearly the same position. */
const house = { address: region, detail: '芳村大道西46号', lat: '23.0952', lng: '113.5' }
/**
 * Its detail begins with the whole detail of `house` and its latitude differs by 0.0001. Cases use
 * the pair to check that a machine's shorter address doesn't replace the more exact one of the
 * flat.
 */
const home = { ...house, detail: `${house.detail}3栋802房`, lat: '23.0951' }
const cellar = { ...house, detail: `${house.detail}地下室`, ...nowhere }
/**
 * What a department that knows only its floor should lead to: the customer's address with the
 * floor added at the end, and the customer's position.
 */
const upstairs = { ...home, detail: `${home.detail}A区3楼` }
/**
 * An address as a user would paste it, without a position.
 */
const copied = { address: region, detail: '碧桂园3栋501' }

/** A machine with only a region and a position. */
const pinOnly = { address: region, detail: '', ...pin }

const limin = { contact: '李敏', mobile: '13922881044' }
const workshop = { contact: '车间', mobile: '13500000000' }
/**
 * Looked up by kind and id, so department 7 is `department7`. Departments 8 and 9 stand for empty
 * and absent fields; 10 and 11 have a floor in `address`, and 11 also names its customer. A number
 * without a record, such as customer 7, gets undefined as the answer.
 */
const records: Record<string, object> = {
  customer1: { ...mall, ...limin },
  customer2: { ...clinic, contact: '赵工' },
  customer3: { address: region, ...pin },
  customer4: tower,
  customer5: home,
  customer6: { address: '', detail: home.detail, lat: '', lng: '' },
  department7: { ...works, ...workshop },
  department8: { address: '', detail: '' },
  department9: {},
  department10: { address: 'A区3楼', detail: '', lat: '', lng: '' },
  department11: { address: 'A区3楼', customer_id: 5 },
}
/** The delay of the server's replies. */
const wait = { customer: 0, department: 0 }
// Some tests below slow down one kind of reply; without this reset, the delay would carry over to
// the tests after them.
beforeEach(() => void Object.assign(wait, { customer: 0, department: 0 }))
// `records` and `wait` are read when an endpoint is called, not when the mock is set up, which
// happens before they have values. Even a delay of 0 goes through a timer, so a reply never
// arrives within the step that asked for it.
vi.mock('@/api/endpoints/customer', () => {
  const answer =
    (kind: keyof typeof wait) =>
    ({ id }: { id: number }) =>
      new Promise(done => setTimeout(() => done(records[kind + id]), wait[kind]))
  return { customer_detail: answer('customer'), depart_info: answer('department') }
})

// These machines stand at `works` and belong to customer 1, whose own address is `mall`. Number 10
// lacks a position and number 11 belongs to department 7.
vi.mock('@/api/endpoints/equipment', () => ({
  equip_detail: ({ id }: { id: string }) => ({
    ...works,
    ...(id === '10' && nowhere),
    id,
    custome_id: 1,
    cus_contact: '总部',
    department_id: id === '11' ? 7 : 0,
  }),
}))

/**
 * A step gets the answers last, so that a table row can state its arguments before the answers
 * object exists.
 */
type Step = (answers: OrderFormAnswers) => unknown
/** Creates a step that calls `run`. */
const by =
  <Given extends unknown[]>(run: (answers: OrderFormAnswers, ...given: Given) => unknown) =>
  (...given: Given): Step =>
  answers =>
    run(answers, ...given)

const customer = by((answers, id: number) => takeCustomer(answers, { id, name: '' }))
const department = by((answers, id: number) => takeDepartment(answers, { id, name: '' }))
/**
 * The given properties come last and can override the defaults, including the id.
 */
const owner = by((answers, machine: object) => takeOwner(answers, { id: 9, name: '', ...machine }))
const contact = by((answers, name: string) => takeContact(answers, { name }))
/**
 * The origin 'user' marks the contact as typed, which is what lets it outlast a later choice of
 * customer or department.
 */
const entered = by((answers, contact: Answers) => setContact(answers, contact, 'user'))
const pasted = by(enterAddress)
/**
 * The position is the same in all cases; `named` adds the address that the map knows for it, or
 * nothing.
 */
const pinned = by((answers, named: { address?: string }) => takePosition(answers, pin, named))
const inRegion = by(takeRegion)
/**
 * Imitates a saved order that is opened for editing: its values enter the answers at once, without
 * the steps that once led to them.
 */
const loaded = by((answers, order: object) => Object.assign(answers, orderAnswers(order as Order)))
const begunWith = by(async (answers, origin: Parameters<typeof prefill>[0]) =>
  Object.assign(answers, await prefill(origin)),
)
/** The control reports each typed letter. */
const door = by((answers, text: string) => {
  // Starts with the empty text, as if the box had been cleared first. For 前台 there are three
  // calls: empty, 前 and 前台. The rules must therefore cope with unfinished addresses and recover
  // once the text fits again.
  for (let length = 0; length <= text.length; length++) enterDoor(answers, text.slice(0, length))
})
/** The latitude serves as the machine's id. */
const machines = by((answers, ...places: (Place | undefined)[]) => {
  // Different places thus count as different machines, and the same place as the same one:
  // `annexe` gets 23.31 and `works` 23.3. A machine without a place gets 0.
  const lines = places.map(place => ({ id: Number(place?.lat ?? 0), name: '', place }))
  // Replaces the whole list, so `machines()` without places removes all machines.
  setMachines(answers, lines)
})

/**
 * Unlike those from `machines`, this one names its department, which a later choice of department
 * is compared with.
 */
const ownedMachine: Step = answers => setMachines(answers, [{ id: 9, name: '', department_id: 7, place: works }])

/** Runs each step after the server's reply to the one before, or all at once. */
async function after(steps: Step[], hurries = false) {
  const answers: OrderFormAnswers = { contact: '' }
  for (const step of steps) {
    // The result isn't awaited, even if it is a promise. The pause below gives the replies their
    // time, and without it the steps overlap.
    step(answers)
    if (!hurries) await new Promise(done => setTimeout(done, 5))
  }
  // Longer than the 10 ms by which some cases delay a reply, so late answers have arrived before
  // the result is compared.
  await new Promise(done => setTimeout(done, 30))
  return answers
}

// Rows give a name, the steps and the expected part of the answers. An example of why whole house
// numbers are compared: 体育东路12 is the beginning of 体育东路128号5楼 as text, but it is another house, so
// the machine's latitude 23.2 has to replace the customer's 23.1. In another row, a door is
// changed to 碧桂园3栋501 and back to the customer's, and the customer's position has to return with
// it.
test.each<[string, Step[], Answers]>([
  ['a customer with an address', [customer(1)], mall],
  ['a department with an address', [customer(1), department(7)], works],
  ['a department without an address', [customer(1), department(7), department(8)], mall],
  ['the department is removed', [customer(1), department(7), clearDepartment], mall],
  ['a customer chosen after an address', [pasted(copied), customer(1)], { ...copied, ...nowhere }],
  ['a department chosen after an address', [customer(1), pasted(copied), department(7)], { ...copied, ...nowhere }],

  ['a machine with another address', [customer(1), machines(works)], works],
  ['the last of two machines counts', [customer(1), machines(works, clinic)], clinic],
  ['a machine without an address', [customer(1), machines(undefined)], mall],
  ['a machine without coordinates', [customer(1), machines({ ...works, ...nowhere })], { ...works, ...nowhere }],
  [
    'a machine at the typed address',
    [customer(1), door(`${mall.detail}前台`), machines({ ...mall, ...pin })],
    { ...mall, detail: `${mall.detail}前台` },
  ],
  ['a machine with only the house number', [customer(5), machines(house)], home],
  ['the house first, then its door', [machines(house), customer(5)], home],
  ['a house located by the user', [machines(house), pinned({}), customer(5)], home],
  [
    'a located house without a recorded position',
    [machines({ ...house, ...nowhere }), pinned({}), customer(6), door(`${home.detail}门口`)],
    { detail: `${home.detail}门口`, ...pin },
  ],
  [
    'a typed door in the same house',
    [machines(house), door(`${house.detail}A座1201室`), machines({ ...house, ...pin })],
    { detail: `${house.detail}A座1201室` },
  ],
  [
    'a typed door, then another machine in the same house without the city',
    [machines(house), door(`${house.detail}A座1201室`), machines({ ...house, address: '天河区' })],
    { detail: `${house.detail}A座1201室` },
  ],
  [
    'a typed room, then a machine whose address is more exact than the customer’s',
    [customer(2), door(`${clinic.detail}2号楼3层护士站`), machines({ ...clinic, detail: `${clinic.detail}2号楼` })],
    { detail: `${clinic.detail}2号楼3层护士站` },
  ],
  ['another building of the house', [customer(5), door('芳村大道西46号5栋101房')], { lat: home.lat }],
  ['a machine in the house has no position', [customer(5), machines(cellar)], { detail: cellar.detail, lat: home.lat }],
  ['a region’s pin is no house', [customer(3), machines({ ...mall, ...nowhere })], { ...mall, ...nowhere }],
  ['a machine at the customer’s replaces another address', [customer(1), pasted(copied), machines(mall)], mall],
  ['a machine with only region and pin', [customer(1), machines(pinOnly)], mall],
  ['a machine with only another pin', [machines(pinOnly), machines({ ...pinOnly, lat: '23.5' })], { lat: '23.5' }],
  ['a customer without a region', [customer(6), machines(house)], { ...home, lat: house.lat }],
  ['a customer without a position', [customer(6), machines(pinOnly)], { ...home, ...pin }],
  ['a department with only a floor', [customer(5), department(10)], upstairs],
  ['a department with only a floor, then its machine', [customer(5), department(10), machines(house)], upstairs],
  ['an order begun with only a floor', [begunWith({ depart_id: '11' }), machines(house)], upstairs],
  ['a machine is exchanged', [customer(1), machines(annexe), machines(works)], works],
  [
    'a wrong machine is exchanged for the right one',
    [customer(5), machines(works), machines(house), owner({ custome_id: 5 })],
    home,
  ],
  [
    'a machine is exchanged after its door was typed',
    [machines(annexe), door(`${annexe.detail}3楼`), machines(works)],
    works,
  ],
  [
    'house number 12 is not 128',
    [customer(1), machines({ ...clinic, address: region, detail: '体育东路12' })],
    { lat: clinic.lat },
  ],
  ['a machine is removed', [customer(1), machines(works), machines()], mall],
  [
    'a machine is removed after a door was typed',
    [customer(1), door(`${mall.detail}前台`), machines(works), machines()],
    { ...mall, detail: `${mall.detail}前台` },
  ],
  ['another department in a saved order', [loaded({ ...works, custome_id: 1, depart_id: 7 }), department(8)], mall],
  ['department removed in a saved order', [loaded({ ...works, custome_id: 1, depart_id: 7 }), clearDepartment], mall],
  ['first customer in a saved order without an address', [loaded({}), customer(1)], mall],
  ['first department in a saved order', [loaded({ ...works, custome_id: 1 }), department(8)], works],
  ['a new department removes the machine', [customer(1), ownedMachine, department(8)], mall],
  [
    'a saved machine stays if the order had no department',
    [loaded({ ...mall, custome_id: 1, equip_list: [{ equip_id: 9, equip_name: '客梯' }] }), department(8)],
    { equipment_id: [{ id: 9 }] },
  ],
  ['a department after a typed door', [customer(5), door(`${home.detail}门口`), department(10)], upstairs],
  ['the same customer in a saved order', [loaded({ ...tower, custome_id: 1, depart_id: 7 }), customer(1)], tower],
  ['new department, order begun with a machine', [begunWith({ equip_id: '9' }), department(8)], mall],
  [
    'an order begun with a machine leads to its typed address',
    [begunWith({ equip_id: '10' })],
    { ...works, ...nowhere },
  ],

  ['another region', [customer(1), inRegion(works.address)], { address: works.address, detail: '', ...nowhere }],
  ['the same region', [customer(1), inRegion(region)], mall],
  ['a region after its door', [door(copied.detail), inRegion(region)], copied],

  ['a pin, then a door in its region', [customer(1), pinned({ address: region }), door('天河路1号')], pin],
  ['a pin, then its region', [pinned({}), inRegion(region), door('天河路1号')], { address: region, ...pin }],
  ['a pin, then another region', [pinned({}), inRegion(region), inRegion(works.address)], nowhere],

  ['another floor', [customer(1), door('体育东路128号3楼')], { ...mall, detail: '体育东路128号3楼' }],
  [
    'another floor of a house without a number',
    [customer(4), door('上海中心49层')],
    { ...tower, detail: '上海中心49层' },
  ],
  ['another building', [customer(1), door('体育东路12号')], nowhere],
  ['another building and back', [customer(1), door('碧桂园3栋501'), door(mall.detail)], mall],

  ['another customer', [customer(1), customer(2)], clinic],
  ['another customer after a typed floor', [customer(1), door('体育东路128号3楼'), customer(2)], clinic],
  ['a typed floor without a house number', [customer(4), door('上海中心48层前台'), customer(2)], clinic],
  ['another customer after a restored door', [customer(1), door('碧桂园'), door(mall.detail), customer(2)], clinic],
  ['another customer removes the machine', [customer(1), machines(works), customer(2)], clinic],
  ['a pasted address stays', [customer(1), pasted(copied), customer(2)], { ...copied, ...nowhere }],
  [
    'a typed street stays',
    [customer(3), door('天河路1号'), customer(2)],
    { address: region, detail: '天河路1号', ...nowhere },
  ],
  [
    'a street after an emptied door',
    [door(''), inRegion(region), door('天河路1号'), customer(1), customer(2)],
    { detail: '天河路1号' },
  ],
  ['an emptied door is replaced', [customer(1), door(''), customer(2)], clinic],
  ['a pin alone, then a customer', [pinned({}), customer(1)], mall],
  [
    'a region, then a customer with only another one',
    [inRegion(clinic.address), customer(3)],
    { address: region, ...pin },
  ],
  ['a department’s address counts, too', [pinned({}), customer(7), department(7)], works],
  ['a pin alone, then another customer', [customer(1), pinned({}), customer(2)], clinic],

  [
    'a door, then its customer',
    [door('前台'), customer(5)],
    { ...home, address: region + house.detail, detail: '前台' },
  ],
  ['a door, then its machine', [door('前台'), machines(works)], { detail: '前台', lat: works.lat }],
  ['a street, then a customer', [door('天河路1号'), customer(1)], { address: region, detail: '天河路1号', ...nowhere }],
  ['a typed door, then a machine elsewhere', [customer(5), door(`${home.detail}门口`), machines(works)], works],

  ['customer removed', [customer(1), clearCustomer], { address: '', detail: '', ...nowhere }],
  ['customer removed, pin kept', [customer(1), pinned(copied), clearCustomer], { ...copied, ...pin }],
])('order address: %s', async (_, steps, expected) => {
  // Compares just the listed keys, so a row with nothing but `lat` says nothing about the address.
  expect(await after(steps)).toMatchObject(expected)
})

// Name and number belong together. If the user typed only the number 137, the customer's name must
// not be put next to it, so `contact` stays empty. A chosen contact without a number likewise
// empties `mobile` instead of keeping the number of somebody else.
test.each<[string, Step[], Answers]>([
  ['the customer', [customer(1)], limin],
  ['a number without a name', [entered({ mobile: '137' }), customer(1)], { contact: '', mobile: '137' }],
  ['another customer', [customer(1), customer(2)], { contact: '赵工', mobile: '' }],
  ['a typed number stays', [customer(1), entered({ mobile: '137' }), customer(2)], { contact: '', mobile: '137' }],
  ['the department', [customer(1), department(7)], workshop],
  ['the department of a machine', [owner({ custome_id: 1, department_id: 7 })], workshop],
  ['the department of the machine that the order began with', [begunWith({ equip_id: '11' })], workshop],
  ['a typed name stays', [customer(1), entered({ contact: '前台' }), department(7)], { ...limin, contact: '前台' }],
  ['a contact without a number', [customer(1), contact('何会计')], { contact: '何会计', mobile: '' }],
  ['another department', [customer(1), department(8), contact('何会计'), department(9)], limin],
])('order contact: %s', async (_, steps, expected) => {
  expect(await after(steps)).toMatchObject(expected)
})

// Here the steps follow each other without a pause, so a reply can arrive after the choice that it
// belongs to has been overtaken. With the customer delayed by 10 ms and the department by 0, the
// department answers first, and the customer's address must not overwrite it afterwards.
test.each<[string, Step[], Partial<typeof wait>, Answers]>([
  ['another customer', [customer(1), customer(2)], { customer: 10 }, { ...clinic, contact: '赵工' }],
  ['a department that answers first', [customer(1), department(7)], { customer: 10 }, { ...works, ...workshop }],
  ['a department that answers last', [customer(1), department(7)], { department: 10 }, { ...works, ...workshop }],
  ['an address', [customer(1), pasted(copied)], {}, { ...copied, ...nowhere }],
])('a late answer changes nothing after %s', async (_, steps, slow, expected) => {
  // Has to come before the steps, because an endpoint reads its delay when it is called.
  Object.assign(wait, slow)
  expect(await after(steps, true)).toMatchObject(expected)
})

// Customer 1 has an address of its own, `mall`. The machine's place has to win over it, while the
// contact still comes from the customer, since the machine has none.
test('a scanned machine sets the customer, and its own place as the address', async () => {
  const machine = { ...works, id: 9, name: '客梯', custome_id: 1, custome_name: '南方商业广场', equipment_code: 'S' }
  const answers = await after([by(addMachine)(machine as Machine)])
  expect(answers).toMatchObject({ ...works, ...limin, custome_id: 1, equipment_id: [{ id: 9, custome_id: 1 }] })
})

test('choosing a department removes the machines and parts of others', async () => {
  // Makes four lines: a machine and its part for department 7, then the same for department 8.
  const lines = [7, 8].flatMap(department_id => {
    const machine = { id: department_id, name: '', equipment_code: '', department_id }
    return [machine, ...partLines({ ...machine, equip_part_list: [{ id: 1, name: '', equip_part_code: '' }] })]
  })
  const { equipment_id } = await after([answers => setMachines(answers, lines), department(7)])
  // The first two lines belong to department 7. The part has to stay with its machine, and both
  // lines of department 8 go.
  expect(equipment_id).toEqual(lines.slice(0, 2))
})

test('a message says that a machine changed the address, if the form shows it', async () => {
  // First the machine fills an empty address, then a machine without a place is added. Neither
  // replaces an address that the user could have seen, so no message is due.
  await after([machines(works), machines(works, undefined)])
  // The address does change here, from `mall` to `works`, but the last argument says that the form
  // doesn't show it.
  await after([customer(1), answers => setMachines(answers, [{ id: 9, name: '', place: works }], false)])
  expect(showToast).not.toHaveBeenCalled()
  // The same change in a form that shows the address, which is the default, gives one message.
  await after([customer(1), machines(works)])
  expect(showToast).toHaveBeenCalledExactlyOnceWith('地址已改为维修项目所在位置')
})

test('a department is shown with its parent', async () => {
  const kitchen = { id: 8, name: '后厨', parent_name: '越秀店' }
  // The joined name goes into the answers along with the id, because names such as 后厨 can occur in
  // several shops.
  expect(await after([by(takeDepartment)(kitchen)])).toMatchObject({ depart_id: 8, depart_name: '越秀店-后厨' })
})

test('values missing in a copied message are empty', () => {
  // The region is put together from the parts that are there, here without a province. The other
  // values must be empty texts, not undefined or the word itself.
  const read = readMessage({ city: '广州市', county: '天河区' })
  expect(read).toEqual({ contact: '', mobile: '', address: region, detail: '' })
})

test('a city that is also a province is named once', () => {
  // Province and city are equal, so plain joining would give 北京市北京市朝阳区.
  const read = readMessage({ province: '北京市', city: '北京市', county: '朝阳区', town: '三里屯街道' })
  expect(read.address).toBe('北京市朝阳区三里屯街道')
})
