/*
 * Machines are reached here in two ways: by scanning a code, and by creating one from a product.
 * The scan test photographs the code in a second tab and hands the picture to the file chooser.
 * The creation test compares the count in a tab label before and after saving, so the count must
 * be read before the form is opened.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

/** Returns a photo of the QR code on a machine. */
async function plateOf(page: Page, id: number) {
  // The photo is taken in a tab of the same browser context, which leaves the page under test
  // where it is. The screenshot turns the SVG into a PNG that can be chosen as a photo.
  const wall = await page.context().newPage()
  await wall.goto(`/files/code/${id}.svg`)
  const buffer = await wall.screenshot()
  await wall.close()
  return { name: 'plate.png', mimeType: 'image/png', buffer }
}

test('scanning the QR code on a machine opens its record, where a repair can be ordered', async () => {
  const page = await signedIn('diaodu')
  await page.getByRole('button', { name: '扫一扫' }).click()
  // The wait starts before the click, because an event that fires earlier would be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从相册选择' }).click()
  await (await chooser).setFiles(await plateOf(page, 300))

  await page.getByRole('heading', { name: '燃气锅炉 1 号' }).waitFor()
  await page.getByRole('tab', { name: '订单列表' }).click()
  await page.locator('article:visible', { hasText: '锅炉维修' }).first().waitFor()
  await page.getByRole('tab', { name: '维修项目信息' }).click()
  await page.getByRole('button', { name: '添加订单' }).click()
  await expect.poll(() => page.url()).toContain('pages/order/add_default?equip_id=300&customer_id=3')
})

test('a new machine gets the values of its product, and keeps the values that were edited', async () => {
  const page = await signedIn('admin')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/application/money/companyList')
  const all = page.getByRole('tab', { name: '全部' })
  // The label has to contain a digit before it is read: without one, `Number('')` would give 0 and
  // a wrong starting count.
  await expect.poll(() => all.textContent()).toMatch(/\d/)
  const before = Number((await all.textContent())!.replace(/\D/g, ''))
  await page.getByRole('button', { name: '添加维修项目' }).click()

  await page.getByRole('button', { name: '关联产品' }).click()
  await page.getByRole('button', { name: /乘客电梯/ }).click()
  await page.getByRole('button', { name: '完成' }).click()
  const name = page.getByRole('textbox', { name: '维修项目名称' })
  await expect.poll(() => name.inputValue()).toBe('乘客电梯')
  await name.fill('观光梯 9 号')
  await page.getByText('客梯', { exact: true }).waitFor()

  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('关联客户为必填项').waitFor()
  await page.getByRole('button', { name: '请选择关联客户' }).click()
  await page.getByPlaceholder('输入名称搜索').fill('康宁医院')
  await page.getByPlaceholder('输入名称搜索').press('Enter')
  await page.getByRole('button', { name: '康宁医院' }).click()
  // Choosing a customer must not bring back the name that came from the product.
  expect(await name.inputValue()).toBe('观光梯 9 号')
  // A double click must save one machine. A second one would also make the card locator below
  // ambiguous, and Playwright refuses to click then.
  await page.getByRole('button', { name: '保存' }).dblclick()

  await page.locator('article:visible', { hasText: '观光梯 9 号' }).click()
  await page.getByRole('tab', { name: '物料列表' }).waitFor()
  await page.locator('article:visible', { hasText: '康宁医院' }).waitFor()
  // Going back is ignored for a moment after a form has closed by itself.
  await page.waitForTimeout(600)
  await page.goBack()
  // The list is refreshed after going back, so the label is polled: from 12, for example, it has
  // to reach 13.
  await expect.poll(async () => Number((await all.textContent())!.replace(/\D/g, ''))).toBe(before + 1)
})
