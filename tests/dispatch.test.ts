/*
 * Follows one order from the dispatcher's home page to the engineer's phone. The dispatcher
 * narrows the list by filter and by number until one card is left, assigns that order and sees the
 * count on the home page drop by one. The number and customer read from the card on the way
 * identify the same order later, on the engineer's page.
 */
import { expect, test } from 'vitest'
import { signIn, useApp } from './app'

const { openApp, signedIn } = useApp()

test('a dispatcher finds a waiting order and assigns it to an engineer, who sees it on his phone', async () => {
  const page = await signedIn('diaodu')
  const waiting = page.getByRole('button', { name: /^\d+ ?待指派/ })
  // The button's text contains the count, so stripping all but the digits turns '12 待指派' into 12.
  const before = Number((await waiting.textContent())!.replace(/\D/g, ''))
  await waiting.click()

  const tab = page.getByRole('tab', { name: '待指派' })
  expect(await tab.getAttribute('aria-selected')).toBe('true')
  const cards = page.locator('article:visible')
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '空调维修' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // `every` also holds for an empty list; in that case the next line waits for a first card.
  await expect.poll(() => cards.allTextContents().then(texts => texts.every(text => text.includes('空调')))).toBe(true)
  const customer = (await cards.first().locator('.customer').textContent())!
  const number = (await cards.first().textContent())!.match(/WX\d+/)![0]

  await page.getByRole('searchbox').fill(number)
  await page.getByRole('searchbox').press('Enter')
  await expect.poll(() => cards.count()).toBe(1)

  // The card shows the order's number, but the address of the assignment page needs its id, which
  // the server's list supplies.
  const [listed] = await page.evaluate(async sn => {
    const headers = { 'XX-Token': JSON.parse(localStorage.user_token), 'Content-Type': 'application/json' }
    const body = JSON.stringify({ page: 1, pageSize: 10, keyword: sn })
    const reply = await fetch('/api/repair_app/order/order_list', { method: 'POST', headers, body })
    return (await reply.json()).data.list
  }, number)
  await page.goto(`/#/pages/order/order_zhipai?order_id=${listed.id}`)
  const engineer = (name: string) => page.locator('.card:visible', { hasText: name })
  await engineer('王海波').getByRole('button', { name: '指派' }).click()
  await engineer('刘志强').getByRole('button', { name: '协同' }).click()
  await page.getByRole('radio', { name: '高', exact: true }).click()
  let sent = 0
  page.on('request', request => void (request.url().endsWith('/zhuanpai') && sent++))
  // The double click stands for an impatient user: both clicks together may send a single request.
  await page.getByRole('button', { name: '保存' }).dblclick()

  // The order is assigned, and has left the list.
  await page.getByText('暂无数据').filter({ visible: true }).waitFor()
  expect(sent).toBe(1)
  await page.getByRole('button', { name: '首页', exact: true }).click()
  await expect.poll(async () => Number((await waiting.textContent())!.replace(/\D/g, ''))).toBe(before - 1)

  const engineersPhone = await openApp()
  await signIn(engineersPhone, 'wang')
  await engineersPhone.getByRole('button', { name: /^\d+ ?待接单/ }).click()
  const card = engineersPhone.locator('article', { hasText: number })
  await card.getByText(customer).waitFor()
  // Dispatchers' cards have a `.customer` element, as used above. Here the name is already on
  // screen, so a count of 0 means plain text and not a card that is still loading.
  expect(await card.locator('.customer').count(), 'engineers may not open customers').toBe(0)
})
