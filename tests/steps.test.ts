/*
 * Opens the same order once per scene, with a form cut down to a single field, lets the scene act
 * on it and compares the submitted body with the expected one. The replies are set up once and
 * read `scene` and `order` when a request arrives, so assigning these two variables is what
 * switches the server's answers. The comparison covers the whole body: a value that the form
 * didn't show but sent anyway fails the scene.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'
import { chooseCustomer } from './chooseCustomer'
import { changeData } from './replies'

const { signedIn } = useApp()

/** The order's contact and address were typed by the dispatcher: they are neither the customer's nor the department's. */
const saved = {
  custome_id: 1,
  custome_name: '南方商业广场',
  depart_id: 10,
  depart_name: '设备部',
  contact: '王小姐',
  mobile: '13900001111',
  address: '广东省广州市天河区',
  detail: '体育东路128号西门工地',
  lat: '23.1',
  lng: '113.1',
  equip_list: [],
}
const { address, lat, lng } = saved
/** The order as the server has it. */
let order = saved
/**
 * Every machine in the list gets this place. It differs from the order's, so an address taken over
 * from a chosen machine would show up in the body.
 */
const factory = { address: '广东省佛山市南海区', detail: '桂澜北路28号', lat: '23.0', lng: '113.0' }

/**
 * The keys are the field names in the server's reply, the values are the labels that the page must
 * show.
 */
const fields = { custome_id: '客户名称', contact: '联系人', detail: '详细地址', equipment_id: '维修项目' }

type Step = (page: Page) => Promise<unknown>
/**
 * Presses the buttons one after the other. A name also matches a part of a longer one, and the
 * first match is taken.
 */
const tap =
  (...buttons: string[]): Step =>
  async page => {
    for (const name of buttons) await page.getByRole('button', { name }).first().click()
  }
/**
 * The first button carries the order's present department, the second is the new choice.
 */
const takeDepartment = tap('设备部', '营运部')
const takeHospital: Step = async page => {
  await tap('南方商业广场')(page)
  await chooseCustomer(page, '康宁医院')
}
const paste =
  (message: string): Step =>
  async page => {
    await page.evaluate(text => navigator.clipboard.writeText(text), message)
    await tap('粘贴', '确定粘贴')(page)
  }
/**
 * The reload drops what the page held, so the contact can only come back from the draft. Without
 * the last wait, the scene could submit before the draft has filled the form.
 */
const resume: Step = async page => {
  // Until the draft is written.
  await page.waitForTimeout(500)
  await page.reload()
  await tap('继续填写')(page)
  await expect.poll(() => page.getByRole('textbox', { name: '联系人' }).inputValue()).toBe('陈工')
}
const enterDoor: Step = page => page.getByRole('textbox', { name: '详细地址' }).fill('体育东路128号3楼')
/**
 * Replaces the order instead of changing `saved`, which the next scene starts from. The open page
 * still holds the old mobile and detail, and must not send them back.
 */
const dispatcherCorrects: Step = async () => {
  order = { ...saved, mobile: '13900002222', detail: '体育东路128号东门' }
}
const takeMachine = tap('请选择维修项目', '中央空调 1 号机组', '确定（1）')

const chen = { contact: '陈工', mobile: '13922881044', address }
const upstairs = { address, detail: '体育东路128号3楼', lat, lng }
const hospital = { address: '广东省广州市越秀区', detail: '东风西路9号', lat: '23.1342', lng: '113.2561' }

const refusal = { code: 0, msg: '您没有权限' }

/** The values that every step sends. */
const always = {
  order_id: 126,
  node_id: 'gzjc',
  more: [],
  total_price: expect.anything(),
  cost_price: expect.anything(),
  price: expect.anything(),
}

interface Scene {
  shows: keyof typeof fields
  steps: Step[]
  /** The server's reply about customers and departments, if it isn't the demo company's. */
  details?: object
  /**
   * Only what is sent beyond `always`. A key left out here must be absent from the body.
   */
  sent: object
}
/**
 * Coordinates stay only while they still fit. A message about room 3楼 at the order's own house
 * number 128号 keeps 23.1 and 113.1, and without a number in it the saved mobile stays too. A
 * message about 碧桂园3栋501 is another place, so both coordinates are sent empty.
 */
const scenes: Record<string, Scene> = {
  'another department': { shows: 'custome_id', steps: [takeDepartment], sent: { custome_id: 1, depart_id: 11 } },
  'a department that the user may not read': {
    shows: 'custome_id',
    steps: [takeDepartment],
    details: refusal,
    sent: { custome_id: 1, depart_id: 11 },
  },
  'another customer': {
    shows: 'custome_id',
    steps: [takeHospital],
    sent: { custome_id: 3, depart_id: 0, contact: '赵工', mobile: '13602219087', ...hospital },
  },
  'a customer that the user may not read': {
    shows: 'custome_id',
    steps: [takeHospital],
    details: refusal,
    sent: { custome_id: 3, depart_id: 0 },
  },
  'a customer without an address': {
    shows: 'custome_id',
    steps: [takeHospital],
    details: { code: 1, msg: '', data: { id: 3, contact: '赵工' } },
    sent: { custome_id: 3, depart_id: 0, contact: '赵工', mobile: '', address: '', detail: '', lat: '', lng: '' },
  },
  'no customer': { shows: 'custome_id', steps: [tap('清除')], sent: { custome_id: 0, depart_id: 0 } },
  'a contact': {
    shows: 'contact',
    steps: [tap('选择联系人', '李敏')],
    sent: { contact: '李敏', mobile: '13922881044' },
  },
  'a message, continued later': {
    shows: 'contact',
    steps: [paste('陈工 13922881044 广东省广州市天河区碧桂园3栋501'), resume],
    sent: { ...chen, detail: '碧桂园3栋501', lat: '', lng: '' },
  },
  'a message without a number, about a room in the same house': {
    shows: 'contact',
    steps: [paste('陈工 广东省广州市天河区体育东路128号3楼')],
    sent: { contact: '陈工', mobile: saved.mobile, ...upstairs },
  },
  'another door': { shows: 'detail', steps: [enterDoor], sent: upstairs },
  'a machine elsewhere': {
    shows: 'equipment_id',
    steps: [takeMachine],
    sent: { equip_ids: [100], equip_part_ids: [] },
  },
  'nothing, while the dispatcher corrects the order': {
    shows: 'contact',
    steps: [dispatcherCorrects],
    sent: { contact: saved.contact },
  },
}

test('a step changes nothing that it does not show, except for what comes with a customer or a message', async () => {
  const page = await signedIn('admin')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.locator('nav').waitFor()
  let scene: Scene
  const node_data = { id: 'gzjc', node_data: { id: 'gzjc', trueId: 'gzjc', name: '故障检测', data: {} } }
  // The order is spread after the demo's data and so wins over it. The handler reads it at each
  // request, so a correction counts from the next load on.
  await page.route(
    /repair_order_show\/detail/,
    changeData<object>(data => ({ ...data, ...order, node_data })),
  )
  await page.route(
    /get_node_field/,
    changeData(() => {
      const fieldName = scene.shows
      const fieldType = ['contact', 'detail'].includes(fieldName) ? 'text' : 'select'
      return [{ id: 0, fieldName, name: fields[fieldName], fieldType, defType: 'system', display: 1 }]
    }),
  )
  await page.route(
    /customer_equip_list/,
    changeData<{ list: object[] }>(({ list }) => ({ list: list.map(machine => ({ ...machine, ...factory })) })),
  )
  await page.route(/(department|repair_customer)\/detail/, route =>
    scene.details ? route.fulfill({ json: scene.details }) : route.continue(),
  )
  // Answered here and not passed on, so the demo's order stays as it was for the next scene.
  await page.route(/handle_order_node_data/, route => route.fulfill({ json: { code: 1, msg: '已提交', data: null } }))

  for (const [name, next] of Object.entries(scenes)) {
    scene = next
    order = saved
    // Only the part after the hash differs, which doesn't load the document again. The reload
    // gives each scene a fresh page.
    await page.goto('/#/pages/order/order_custom?order_id=126&type=1')
    await page.reload()
    await page.getByText(fields[scene.shows]).first().waitFor()
    for (const step of scene.steps) await step(page)
    // Toasts block taps, as they do for users.
    await page.evaluate(() => void (document.adoptedStyleSheets = []))
    // The wait begins before the tap, as a request sent earlier than the wait would be missed.
    const request = page.waitForRequest(/handle_order_node_data/)
    await page.getByRole('button', { name: '提交', exact: true }).click()
    expect((await request).postDataJSON(), name).toEqual({ ...always, ...scene.sent })
    // The submission has to end before the next scene leaves the page.
    await page.getByText('已提交').waitFor()
  }
})
