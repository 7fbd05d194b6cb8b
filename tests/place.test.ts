/*
 * Plays a dispatcher and an engineer, each in a signed-in page, who work on the same order. The
 * order starts without a position, so the engineer's sign-in on site is refused until the
 * dispatcher has picked one on the map and the engineer's page has refreshed.
 */
import type { Page } from 'playwright'
import { test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

/**
 * Several matching buttons would make Playwright's `click` fail, so the last visible one is taken.
 */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().click()

test('on-site sign-in works once the dispatcher has set the position of the order', async () => {
  const desk = await signedIn('diaodu')
  await desk.locator('nav').waitFor()
  await desk.goto('/#/pages/order/add_order?gdlx_id=6&customer_id=1')
  // This address has no known position.
  await desk.getByRole('textbox', { name: '详细地址' }).fill('花城大道68号')
  await desk.getByRole('textbox', { name: '保养内容' }).fill('清洗滤网')
  await tap(desk, '添加并指派')
  await desk.locator('.card:visible', { hasText: '王海波' }).getByRole('button', { name: '指派' }).click()
  await tap(desk, '保存')
  await desk.locator('article:visible', { hasText: '清洗滤网' }).first().click()
  await desk.getByText('待接单').filter({ visible: true }).first().waitFor()

  const engineer = await signedIn('wang')
  await engineer.locator('nav').waitFor()
  await engineer.goto(desk.url())
  await tap(engineer, '接单')
  await tap(engineer, '签到')
  await engineer.getByText('当前位置：已获取位置').waitFor()
  await tap(engineer, '签到')
  await engineer.getByText('订单没有客户位置，暂时无法签到。请联系调度人员在地图上选好地址，再点“刷新”').waitFor()
  await tap(engineer, '确认')

  await tap(desk, '更多')
  await tap(desk, '编辑')
  await tap(desk, '地图选择')
  // Gives the order the dispatcher's own position. The engineer's page must report the same one
  // for the distance of 0米 below.
  await tap(desk, '回到我的位置')
  await tap(desk, '确定')
  await tap(desk, '保存')
  await desk.getByText('订单详情').filter({ visible: true }).first().waitFor()

  await tap(engineer, '刷新')
  await engineer.getByText('距离目标位置：0米').waitFor()
  await tap(engineer, '签到')
  await engineer.getByText('签到成功').waitFor()
})
