/*
 * Opens the order forms in a signed-in browser and compares the spare and cost lines they send
 * with the lines they were given. Three tests swap the server's replies for fixed lines and catch
 * the saves in an array, so nothing is stored; the last test does without this and really saves.
 * Replies are built from a setup object when a request arrives, so a test decides what the next
 * load shows by changing that object first. The caught saves must be taken out between forms,
 * because the tests count them.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'
import { changeData } from './replies'

const { signedIn } = useApp()

const spare = { spare_name: '铜管', is_recycle: 1, is_open_spare_strict: 0 }
/**
 * The price is text and must come back as the same text: 20 or '20' would not match '20.00'.
 */
const part = { spare, price: '20.00', cost_price: 6.5, serial_nums: [], huaijian_serial_nums: [] }
/** Metres of pipe, and pieces from an engineer's stock whose old parts came back without serial numbers. */
const spares = [
  { ...part, spare_id: 9, num: 1.5, store_id: 1, store_name: '总仓' },
  { ...part, spare_id: 8, num: 2, serial_nums: ['A1', 'A2'], recycle_num: 2, huaijian_serial_nums: ['', ''] },
]
/** The same work at two prices. */
const costs = [
  { id: 51, goods_id: 3, goods_name: '工时', num: 1.5, price: '100.00', cost_price: '40.00' },
  { id: 52, goods_id: 3, goods_name: '工时', num: 1, price: '80.00', cost_price: '40.00' },
]
const saved = { spare_detail: spares, order_detail: costs }
/**
 * In a record's p_list both rows have id 3, the same number as their goods_id, so the id can't
 * tell the two lines apart; only num and price differ.
 */
const record = { ...saved, id: 1, content: '换管', p_list: costs.map(cost => ({ ...cost, id: 3 })) }
const quoting = { node_data: { id: 'fwbj', node_data: { id: 'fwbj', trueId: 'fwbj', name: '报价', data: {} } } }

interface Sent {
  spare_list?: object[]
  p_list?: object[]
}
type Fields = { fieldName: string }[]

/** Adds these lines to the server's replies. Returns the saves, which don't reach the server. */
async function withLines(page: Page, setup: { shown: boolean; order: object }) {
  // The handler below keeps pushing to this array after it is returned, so callers see later saves
  // without asking again.
  const sent: Sent[] = []
  // Reads setup.shown at each reply, not once. Fields other than the two lists become optional, so
  // an empty one can't stop a form from being sent.
  const show = (fields: Fields) =>
    fields.map(field =>
      ['spare_list', 'p_list'].includes(field.fieldName)
        ? { ...field, display: setup.shown ? 1 : 0 }
        : { ...field, is_require: 0 },
    )
  // Later spreads win: an order_detail in setup.order replaces the one from saved.
  await page.route(
    /repair_order_show\/detail/,
    changeData<object>(order => ({ ...order, ...saved, ...setup.order })),
  )
  await page.route(/repair_record_detail/, route => route.fulfill({ json: { code: 1, msg: '', data: record } }))
  await page.route(
    /repair_gdlx\/detail/,
    changeData<{ order_fields: Fields; order_receipt_fields: Fields }>(type => ({
      ...type,
      order_fields: show(type.order_fields),
      order_receipt_fields: show(type.order_receipt_fields),
    })),
  )
  await page.route(/get_node_field/, changeData<Fields>(show))
  // The pattern ends with $, so an address with a query string after the name is not caught and
  // would reach the server.
  const saves = /\/(add_post|edit_post|update_order|add_receipt_order|handle_order_node_data|edit_repair_record)$/
  await page.route(saves, route => {
    const body = route.request().postDataJSON() as Sent & { data?: Sent }
    // Some forms wrap their values in data and others send them bare; both end up in the same
    // shape.
    sent.push(body.data ?? body)
    // Code 0 refuses the save. The form stays open and shows the message, which is the tests' sign
    // that the reply has arrived.
    return route.fulfill({ json: { code: 0, msg: '未保存' } })
  })
  return sent
}

const forms: [name: string, address: string, button: string, order?: object][] = [
  ['edit', 'edit_order?order_id=126&type=1', '保存'],
  ['prices', 'order_set_money?order_id=126', '保存完成'],
  ['receipt', 'order_reback?order_id=126&is_edit_receipt=1', '施工完成'],
  ['quote', 'order_custom?order_id=126&type=1', '提交', quoting],
  ['record', 'order_record?order_id=126&fuwuid=1&is_edit_his=1', '提交'],
]
/** The forms that ask what happened to the damaged parts. */
const takesDamaged = ['prices', 'receipt', 'record']

// Each of the five forms is opened twice, with the lists shown and then hidden, which makes ten
// saves.
test('unchanged lines are sent as they were, or not at all', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  const setup = { shown: true, order: {} }
  const sent = await withLines(page, setup)
  // Assigns straight to setup.shown, which the reply handlers read, so no routes have to be
  // registered again.
  for (setup.shown of [true, false])
    for (const [name, address, button, order = {}] of forms) {
      setup.order = order
      await page.goto(`/#/pages/order/${address}`)
      // Nothing was changed, so the reloaded page offers no draft.
      await page.reload()
      // The part about damaged pieces must be there before the click, or the form could be sent
      // without it having taken part.
      if (setup.shown && takesDamaged.includes(name)) await page.getByText('损耗回收').first().waitFor()
      await page.waitForLoadState('networkidle')
      await page.getByRole('button', { name: button, exact: true }).click()
      // Waits for the reply: a save without one would be offered again on the next visit.
      await page.getByText('未保存').waitFor()
      expect(sent, name).toHaveLength(1)
      // Taking the save out leaves the array empty, so the next form's count starts from zero.
      const { spare_list, p_list } = sent.pop()!
      // A hidden list may be left out, but if it is sent it must be complete. A shown list must
      // always be sent. The arrays must also agree in length and order: the first line has no
      // serial numbers, the second has A1 and A2.
      if (spare_list || setup.shown)
        expect(spare_list, name).toMatchObject(
          spares.map(({ spare_id, num, price, serial_nums }) => ({
            spare_id,
            num,
            price,
            spare_serial_arr: serial_nums,
          })),
        )
      if (p_list || setup.shown) expect(p_list, name).toMatchObject(costs.map(({ num, price }) => ({ num, price })))
    }
}, 240_000)

test('lines that others have changed are shown before a form is sent', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  const setup = { shown: true, order: {} }
  const sent = await withLines(page, setup)
  const freight = { id: 53, goods_id: 4, goods_name: '运费', num: 1, price: '264.00', cost_price: '0.00' }
  const product_list = [{ product_id: 1, name: '温控器', num: 1, product_code: 'SN1' }]
  // A service record has its own lines.
  for (const [name, address, button, order = {}] of forms.filter(([name]) => name !== 'record')) {
    // This is the order as the user first sees it: two costs and one product.
    setup.order = { ...order, product_list }
    const reload = async () => {
      await page.reload()
      await page.getByText('铜管').first().waitFor()
      await page.waitForLoadState('networkidle')
    }
    await page.goto(`/#/pages/order/${address}`)
    await reload()
    // From here on the server's order differs from the one on screen: freight was added and the
    // product is gone. The open page learns of it only by asking again.
    setup.order = { ...order, order_detail: [...costs, freight], product_list: [] }
    const save = page.getByRole('button', { name: button, exact: true })
    await save.click()
    await page.getByText('物料或费用已变更，请核对后再提交').waitFor()
    await page.getByText('运费').waitFor()
    // The first click must only warn. The second one, after the new lines are on screen, sends
    // them.
    expect(sent, name).toHaveLength(0)
    await save.click()
    await page.getByText('未保存').waitFor()
    // Three lines are the two costs and the freight that was added meanwhile.
    expect(sent.pop()!.p_list, name).toHaveLength(3)
    // The user typed none of these changes, so no draft is offered.
    await reload()
    expect(await page.getByText('继续填写').count(), name).toBe(0)
  }
}, 240_000)

test('a copied order has no serial numbers of installed pieces', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  const product_list = [{ product_id: 1, name: '温控器', num: 1, product_code: 'SN1' }]
  const sent = await withLines(page, { shown: true, order: { product_list } })
  await page.goto('/#/pages/order/add_order?gdlx_id=1&order_id=126')
  await page.getByText('温控器').waitFor()
  await page.getByRole('button', { name: '添加', exact: true }).last().click()
  await page.getByText('未保存').waitFor()
  // Amounts are copied but serial numbers are not: the line with num 2 keeps its 2, while A1 and
  // A2 and its two empty entries become empty arrays.
  const unnamed = { spare_serial_arr: [], spare_huaijian_serial_arr: [] }
  // Comparing the whole array also proves that exactly one save was sent.
  expect(sent).toMatchObject([
    {
      spare_list: [
        { num: 1.5, ...unnamed },
        { num: 2, ...unnamed },
      ],
      product_list: [{ product_id: 1, product_code: '' }],
    },
  ])
})

// Both removals go through the real demo server, since this test doesn't replace any replies. The
// channel is cleared in the edit form and the part in the receipt form, so the second save could
// also bring back what the first one removed.
test('removed values of an order stay removed', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  const edit = '/#/pages/order/edit_order?order_id=95&type=2'
  await page.goto(edit)
  await page.locator('.row', { hasText: '购买渠道' }).getByRole('button', { name: '清除' }).click()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await page.getByText('编辑订单成功').waitFor()

  await page.goto('/#/pages/order/order_reback?order_id=95&is_edit_receipt=1')
  await page.getByRole('textbox', { name: '旧件去向' }).fill('带回')
  await page.getByRole('button', { name: '删除轿厢五方对讲机' }).click()
  await page.getByRole('button', { name: '施工完成' }).click()
  await page.getByText('编辑回执成功').waitFor()

  await page.goto(edit)
  // The button has this name while no channel is chosen. Waiting for it also makes sure that the
  // form has loaded before the part is counted as absent.
  await page.getByRole('button', { name: '请选择购买渠道' }).waitFor()
  expect(await page.getByText('轿厢五方对讲机').filter({ visible: true }).count()).toBe(0)
})
