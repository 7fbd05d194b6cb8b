/*
 * Takes stock documents through the app in a browser, as the office and as an engineer. A document
 * is filled in with `choose` and `addPiece`, sent with `save` and takes effect with `approve`,
 * which finds it in the list of pending ones. The helpers search the visible frame or popup, so
 * the page must already be open when they are called. Each test signs in by itself and gets its
 * own pages.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

const spare = '燃气电磁阀'

/**
 * Waits for the navigation, so that a caller changes the route only after the login is through.
 */
async function at(username: string) {
  const page = await signedIn(username)
  await page.locator('nav').waitFor()
  return page
}
const visit = (page: Page, route: string) => page.goto(`/#/pages/application/spare/${route}`)

/**
 * The last match is taken where several are visible. `exact` counts for texts only: '确定' doesn't
 * match a longer name, while a pattern matches just as it is written.
 */
const tap = (page: Page, name: string | RegExp) =>
  page.locator('.frame:visible, .van-popup:visible').getByRole('button', { name, exact: true }).last().click()

/** Answers a field by choosing from its sheet. */
async function choose(page: Page, field: string, answer: string) {
  // The answer becomes a pattern for the start of the button's name, so the button may show more
  // text after it. Characters with a meaning in patterns would need escaping.
  await page.locator('.frame:visible .row', { hasText: field }).getByRole('button').last().click()
  await tap(page, new RegExp(`^${answer}`))
}

/** Opens the serial numbers of the spare in the form's picker. */
async function openNumbers(page: Page) {
  await page
    .locator('.frame:visible')
    .getByRole('button', { name: /^请选择.*物料/ })
    .click()
  await page.locator('.frame:visible').getByRole('searchbox').fill(spare)
  await page.locator('.frame:visible').getByRole('searchbox').press('Enter')
  await page.locator('.frame:visible article', { hasText: spare }).getByRole('button', { name: '序列号' }).click()
}

/** Adds the piece with this serial number, by default the first one. Returns its number. */
async function addPiece(page: Page, wanted = /./) {
  // The default pattern fits any choice that has text, so the first one is taken.
  await openNumbers(page)
  const piece = page.locator('.frame:visible .choice', { hasText: wanted }).first()
  // Read before the tap, since the sheet closes afterwards. Callers use the number to find the
  // same piece again in other documents.
  const number = (await piece.innerText()).trim()
  await piece.getByRole('button').last().click()
  await tap(page, '完成')
  // The count on the button shows that the choice has arrived in the picker. It must be 1, so this
  // helper suits documents with a single piece of the spare.
  await page
    .locator('.frame:visible article', { hasText: spare })
    .getByRole('button', { name: /^1\s*序列号/ })
    .waitFor()
  await tap(page, '完成')
  return number
}

/**
 * Returns only once the server has accepted the document, so that `approve` can find it in the
 * list.
 */
async function save(page: Page) {
  await tap(page, '保存')
  await page.getByText('提交成功，请等待审核').waitFor()
}

/** Approves the newest pending document of this kind. */
async function approve(page: Page, kind: string, told = '审核通过') {
  await visit(page, 'apply/apply?status=0')
  // The kind must match exactly, or a short one such as '出库' could also find documents whose kind
  // merely contains it.
  await page
    .locator('.frame:visible article', { has: page.getByText(kind, { exact: true }) })
    .first()
    .click()
  await page.locator('.frame:visible').getByText(spare).first().waitFor()
  await tap(page, '审核')
  await tap(page, '同意')
  // `told` is the message that must appear after agreeing. A caller that expects a refusal passes
  // its text instead.
  await page.getByText(told).waitFor()
}

test('a piece goes from a store through two engineers into another store', async () => {
  const office = await at('diaodu')
  await visit(office, 'stock/addIn?type=7')
  await choose(office, '出货仓库', '天河中心仓')
  await choose(office, '入货师傅', '王海波')
  const number = await addPiece(office)
  await save(office)

  // Pieces aren't reserved: until a document is approved, another one can name the same piece.
  await visit(office, 'stock/addIn?type=2')
  await choose(office, '出库仓库', '天河中心仓')
  await addPiece(office, new RegExp(number))
  await save(office)
  // The order matters. The first approval moves the piece from the store to the engineer, so the
  // second document names a piece that has left, and its approval must be refused with the number
  // in the message.
  await approve(office, '师傅调拨(仓库)')
  await approve(office, '出库', `${spare}：序列号${number}已不在天河中心仓，请重新选择`)

  await visit(office, 'staff_transfer/staff_transfer')
  await choose(office, '出货师傅', '王海波')
  await choose(office, '入货师傅', '刘志强')
  await addPiece(office, new RegExp(number))
  await save(office)
  await approve(office, '师傅调拨(师傅)')

  // The second engineer returns the piece in a session of his own, while the office stays signed
  // in to approve it.
  const engineer = await at('liu')
  await visit(engineer, 'my/myback?type=6')
  await addPiece(engineer, new RegExp(number))
  await choose(engineer, '归还仓库', '白云分仓')
  await save(engineer)
  await approve(office, '师傅归还')

  await visit(office, 'stock/addIn?type=2')
  await choose(office, '出库仓库', '白云分仓')
  // This document is never saved. It is enough that the picker of the receiving store offers the
  // piece.
  expect(await addPiece(office, new RegExp(number))).toBe(number)
})

test('chosen spares stay when the store changes, and need serial numbers of the new one', async () => {
  const page = await at('diaodu')
  await visit(page, 'stock/addIn?type=7')
  await choose(page, '出货仓库', '天河中心仓')
  await addPiece(page)
  await choose(page, '出货仓库', '白云分仓')
  const line = page.locator('.frame:visible article', { hasText: spare })
  await line.getByText('白云分仓').waitFor()
  // One piece is still wanted, but none of its numbers is chosen: the number from the first store
  // was dropped, so 1 became 0/1.
  await line.getByRole('button', { name: /^0\/1\s*序列号/ }).waitFor()
})

test('incoming spares follow a change of store only if the user agrees, and keep their serial numbers', async () => {
  const page = await at('diaodu')
  await visit(page, 'stock/addIn?type=1')
  await choose(page, '入库仓库', '天河中心仓')
  await openNumbers(page)
  // An incoming piece isn't in any store yet, so its number is typed instead of chosen.
  await page.getByRole('textbox', { name: '序列号1' }).fill('MVD-77')
  await tap(page, '确定')
  await tap(page, '完成')
  const line = page.locator('.frame:visible article', { hasText: spare })
  await choose(page, '入库仓库', '白云分仓')
  await tap(page, '不换')
  await line.getByText('天河中心仓').waitFor()
  // The line is now in another store than the form, so no question is asked.
  await choose(page, '入库仓库', '天河中心仓')
  // Form and line are in the same store again, which brings the question back.
  await choose(page, '入库仓库', '白云分仓')
  await tap(page, '一起换')
  await line.getByText('白云分仓').waitFor()
  // The count is still 1, not 0/1 as for outgoing spares, so the typed number was kept.
  await line.getByRole('button', { name: /^1\s*序列号/ }).waitFor()
})

test('spares low in stock are added to the unsaved document', async () => {
  const page = await at('diaodu')
  await visit(page, 'inventory/inventory')
  const cards = page.locator('.frame:visible article')
  const ignored = cards.filter({ hasText: '密封胶' })
  await ignored.click()
  await tap(page, '批量忽略')
  await ignored.getByText('暂不处理').waitFor()
  await cards.filter({ hasText: spare }).click()
  await tap(page, '新增入库单')
  await page.getByRole('textbox', { name: '备注', exact: true }).fill('月底前到货')
  // The delete button shows that the spare has become a line of the document. Only then does the
  // test go back, without saving.
  await cards.getByRole('button', { name: '删除' }).waitFor()
  await page.goBack()
  await cards.filter({ hasText: '门机控制器' }).click()
  await tap(page, '新增入库单')
  await tap(page, '继续填写')
  // One line from the first visit and one from the second make 2. `count` doesn't wait by itself,
  // so it is polled.
  await expect.poll(() => cards.count()).toBe(2)
})

test('a refusal that got no reply but ended the approval is not offered again', async () => {
  const page = await at('diaodu')
  await visit(page, 'apply/apply?status=0')
  const loss = page.locator('.frame:visible article', { has: page.getByText('盘点报损', { exact: true }) }).first()
  await loss.click()
  await tap(page, '选择审核人')
  await tap(page, /陈思远/)
  await tap(page, '确定')
  await tap(page, '拒绝')
  await page.getByPlaceholder('请输入审核意见').fill('请先附上现场照片')
  // The request reaches the server and the refusal takes effect there, but the app gets a network
  // error instead of the reply. It has to learn the new state some other way.
  await page.route('**/handle_order_work_flow', async route => {
    await route.fetch()
    await route.abort()
  })
  await tap(page, '确定')
  await page.locator('.frame:visible').getByText('审核未通过', { exact: true }).waitFor()
  // The sheet and the toast close one after the other.
  await expect.poll(() => page.locator('.van-popup:visible').count()).toBe(0)
  // Checked only after the new state shows, since `count` looks once and would otherwise see the
  // page as it was before.
  expect(await page.getByRole('button', { name: '拒绝' }).filter({ visible: true }).count()).toBe(0)
})

test('a store is added, renamed and deleted', async () => {
  const page = await at('diaodu')
  await visit(page, 'spare/storeList')
  // Locators search anew at each use, so this one serves the form for adding as well as the one
  // for renaming.
  const name = page.getByPlaceholder('仓库名称').filter({ visible: true })
  const card = (hasText: string) => page.locator('.frame:visible article', { hasText })

  await tap(page, '新增仓库')
  await name.fill('黄埔分仓')
  await tap(page, '确认')
  await card('黄埔分仓').getByRole('button', { name: '修改' }).click()
  await name.fill('黄埔前置仓')
  await tap(page, '确认')
  await card('黄埔前置仓').getByRole('button', { name: '删除' }).click()
  await tap(page, /^确[定认]$/)
  await card('黄埔前置仓').waitFor({ state: 'detached' })
})
