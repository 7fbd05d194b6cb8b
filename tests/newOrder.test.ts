/*
 * Orders are created here through the form, with the customer or machine picked or added on the
 * way, and checked in the request body, in the form or on the engineer's phone. The two tests that
 * paste share `message` and put it on the clipboard before opening the form. Another test follows
 * an existing order into its history search.
 */
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'
import { chooseCustomer } from './chooseCustomer'

const { openApp, signedIn } = useApp()

/**
 * The parts are separated by spaces, but the phone number contains spaces too. The form has to
 * split this into contact, number without spaces, region and the rest of the address.
 */
const message = '李敏 139 2288 1044 广东省广州市天河区体育东路128号3楼'

test('a copied message becomes an order, and the engineer finds it on his phone', async () => {
  const page = await signedIn('diaodu')
  // The page needs these permissions both to write the clipboard here and to read it when the
  // paste button is tapped.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(text => navigator.clipboard.writeText(text), message)
  await page.getByRole('button', { name: '订单', exact: true }).click()
  await page.getByRole('button', { name: '添加订单' }).click()
  await page.getByRole('button', { name: '空调维修' }).click()

  await page.getByRole('button', { name: '粘贴' }).click()
  await page.getByRole('button', { name: '确定粘贴' }).click()
  // The pasted address has no position yet; the one in the request below has to come from the
  // chosen customer.
  await page.getByText('未定位').waitFor()
  await page.getByRole('button', { name: '请选择客户名称' }).click()
  await chooseCustomer(page, '南方商业广场')
  await page.getByRole('button', { name: '请选择维修项目', exact: true }).click()
  await page.getByRole('button', { name: '中央空调 1 号机组' }).click()
  await page.getByRole('button', { name: '确定（1）' }).click()

  const made: string[] = []
  // Listening starts before the first attempt, so a request sent despite the missing description
  // would be caught. `void` drops the number that `push` returns.
  page.on('request', request => void (request.url().endsWith('/add_post') && made.push(request.postData()!)))
  await page.getByRole('button', { name: '添加并指派' }).click()
  await page.getByText('维修问题描述为必填项，请输入或选择后提交').waitFor()
  expect(made).toHaveLength(0)
  await page.getByRole('textbox', { name: '维修问题描述' }).fill('三楼空调滴水')
  await page.getByRole('button', { name: '添加并指派' }).dblclick()

  await page.locator('.card:visible', { hasText: '王海波' }).getByRole('button', { name: '指派' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByRole('button', { name: '添加订单' }).waitFor()
  // An array has to match in length as well, so the double click may have sent only one request.
  // The objects may hold further fields that are not listed here.
  expect(made.map(body => JSON.parse(body))).toMatchObject([
    {
      custome_id: 1,
      contact: '李敏',
      mobile: '13922881044',
      equip_ids: [100],
      address: '广东省广州市天河区',
      detail: '体育东路128号3楼',
      // The position of the customer, who is in the same building.
      lat: '23.1327',
      trouble_des: '三楼空调滴水',
    },
  ])

  // The engineer uses a separate app session, so the order can only reach it through the server.
  const engineersPhone = await openApp()
  await signIn(engineersPhone, 'wang')
  await engineersPhone.getByRole('button', { name: '订单', exact: true }).click()
  await engineersPhone.getByRole('searchbox').fill('三楼空调滴水')
  await engineersPhone.getByRole('searchbox').press('Enter')
  await engineersPhone.locator('article:visible', { hasText: '待接单' }).getByText('三楼空调滴水').click()
  await engineersPhone.getByText('中央空调 1 号机组').first().waitFor()
})

test('an order that is saved right after its customer was chosen has the position of the house', async () => {
  const page = await signedIn('diaodu')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(text => navigator.clipboard.writeText(text), message)
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/add_order?gdlx_id=1')
  await page.getByRole('button', { name: '粘贴' }).click()
  await page.getByRole('button', { name: '确定粘贴' }).click()
  await page.getByRole('textbox', { name: '维修问题描述' }).fill('三楼空调滴水')
  // The details of the customer are held back for a second, so that the order is submitted while
  // they are still on their way. The request must contain the latitude all the same, which means
  // that the form has to wait for them.
  await page.route(/repair_customer\/detail/, async route => {
    await new Promise(done => setTimeout(done, 1000))
    await route.continue()
  })
  // Toasts block taps, as they do for users.
  await page.evaluate(() => void (document.adoptedStyleSheets = []))
  await page.getByRole('button', { name: '请选择客户名称' }).click()
  await chooseCustomer(page, '南方商业广场')
  // The wait is set up before the tap, or a quick request could be missed.
  const made = page.waitForRequest(/\/add_post$/)
  await page.getByRole('button', { name: '添加', exact: true }).click()
  expect((await made).postDataJSON()).toMatchObject({ detail: '体育东路128号3楼', lat: '23.1327' })
})

test('a new machine is added to its order, with its customer and engineer rates', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/add_order?gdlx_id=4')
  await page.locator('.row', { hasText: '驻场设备' }).getByRole('button', { name: '新增' }).click()
  await page.getByRole('textbox', { name: '维修项目名称' }).fill('备用发电机')
  await page.getByRole('button', { name: '请选择关联客户' }).click()
  await chooseCustomer(page, '康宁医院')
  await page.getByRole('button', { name: '请选择维修项目分类' }).click()
  await page.getByRole('button', { name: '空调' }).first().click()
  // This rate is entered for the machine and must come back as the label of a choice in the order:
  // 480 becomes `中级工程师--480`.
  await page.getByRole('textbox', { name: '中级工程师' }).fill('480')
  await page.getByRole('button', { name: '保存' }).click()

  // Hidden elements with the same text are left out, so this waits for the customer on the page
  // that is showing after the save.
  await page.getByRole('button', { name: '康宁医院' }).filter({ visible: true }).waitFor()
  await page.getByText('备用发电机').filter({ visible: true }).waitFor()
  await page.getByRole('radio', { name: '中级工程师--480' }).waitFor()
})

test('a new customer is found among others with the same name', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/add_order?gdlx_id=1')
  await page.getByRole('button', { name: '请选择客户名称' }).click()
  await page.getByRole('dialog', { name: '选择客户' }).getByRole('button', { name: '新增' }).click()
  await page.getByRole('textbox', { name: '客户名称' }).fill('张先生')
  await page.getByRole('textbox', { name: '联系人' }).fill('张先生')
  await page.getByRole('textbox', { name: '联系方式' }).fill('13900001234 020 3876 1234')
  await page.getByRole('button', { name: '保存' }).click()
  // `exact` rules out longer names that contain this one, and the click fails if several buttons
  // have exactly this name.
  await page.getByRole('button', { name: '张先生', exact: true }).click()
  // The name is shared with others, so the two numbers identify the new customer. They must also
  // arrive unchanged, spaces included.
  await expect
    .poll(() => page.getByRole('textbox', { name: '联系方式' }).inputValue())
    .toBe('13900001234 020 3876 1234')
})

test('the history of an order searches for its phone number as written', async () => {
  const page = await signedIn('admin')
  await page.getByRole('button', { name: '订单', exact: true }).click()
  // A locator is resolved again on each use, so `search` means the box of the order list first and
  // the one of the history later.
  const search = page.getByRole('searchbox').filter({ visible: true })
  await search.fill('云山实验学校')
  await search.press('Enter')
  await page.locator('article:visible', { hasText: '云山实验学校' }).first().click()
  await page.getByRole('button', { name: '历史' }).click()
  await expect.poll(() => search.inputValue()).toBe('137 1033 2265')
  await search.press('Enter')
  // Searching must not rewrite the number in the box, for instance by removing its spaces.
  expect(await search.inputValue()).toBe('137 1033 2265')
})
