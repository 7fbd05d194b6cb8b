import { expect, test } from 'vitest'
import { signIn, useApp } from './app'

const { phone, signedIn } = useApp()

const message = '李敏 139 2288 1044 广东省广州市天河区体育东路128号3楼'

test('a copied message becomes an order, and the engineer finds it on his phone', async () => {
  const page = await signedIn('diaodu')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(text => navigator.clipboard.writeText(text), message)
  await page.getByRole('button', { name: '订单', exact: true }).click()
  await page.getByRole('button', { name: '添加订单' }).click()
  await page.getByRole('button', { name: '空调维修' }).click()

  await page.getByRole('button', { name: '粘贴' }).click()
  await page.getByRole('button', { name: '确定粘贴' }).click()
  await page.getByRole('button', { name: '请选择客户名称' }).click()
  await page.getByRole('searchbox').last().fill('南方商业广场')
  await page.getByRole('searchbox').last().press('Enter')
  await page.getByText('南方商业广场', { exact: true }).click()
  await page.getByRole('button', { name: '请选择维修项目', exact: true }).click()
  await page.getByRole('button', { name: '中央空调 1 号机组' }).click()
  await page.getByRole('button', { name: '确定（1）' }).click()
  expect(await page.getByRole('textbox', { name: '详细地址' }).inputValue()).toBe('体育东路128号3楼')

  const made: string[] = []
  page.on('request', request => void (request.url().endsWith('/add_post') && made.push(request.postData()!)))
  await page.getByRole('button', { name: '添加并指派' }).click()
  await page.getByText('维修问题描述为必填项，请输入或选择后提交').waitFor()
  expect(made).toHaveLength(0)
  await page.getByRole('textbox', { name: '维修问题描述' }).fill('三楼空调滴水')
  await page.getByRole('button', { name: '添加并指派' }).dblclick()

  await page.locator('.card:visible', { hasText: '王海波' }).getByRole('button', { name: '指派' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByRole('button', { name: '添加订单' }).waitFor()
  expect(made.map(body => JSON.parse(body))).toMatchObject([
    {
      custome_id: 1,
      contact: '李敏',
      mobile: '13922881044',
      equip_ids: [100],
      lat: '23.1327',
      trouble_des: '三楼空调滴水',
    },
  ])

  const engineersPhone = await phone()
  await signIn(engineersPhone, 'wang')
  await engineersPhone.getByRole('button', { name: '订单', exact: true }).click()
  await engineersPhone.getByRole('searchbox').fill('三楼空调滴水')
  await engineersPhone.getByRole('searchbox').press('Enter')
  await engineersPhone.locator('article:visible', { hasText: '待接单' }).getByText('三楼空调滴水').click()
  await engineersPhone.getByText('中央空调 1 号机组').first().waitFor()
})
