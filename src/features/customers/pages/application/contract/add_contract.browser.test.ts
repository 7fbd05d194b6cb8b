/*
 * Drives the contract form in a real browser, signed in and working with the endpoints, to check
 * how it merges a draft with newer data and how its customer picker tells namesakes apart.
 */
import { page } from 'vitest/browser'
import { expect, test } from 'vitest'
import { contract_detail, contract_edit_post } from '@/api/endpoints/contract'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import add_contract from './add_contract.vue'

test('a resumed contract draft keeps files that a colleague has added meanwhile', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  const id = '2'
  const addresses = async () => (await contract_detail({ id })).data.fujian_link!
  const [first, second] = (await addresses()).split(',')
  const left = mount(add_contract, { id })
  await page.getByRole('button', { name: '删除' }).first().click()
  await expect.element(page.getByText('HT20261002.pdf')).not.toBeInTheDocument()
  left.leave()

  // Commas separate the addresses, but an address may contain one, too.
  const added = 'https://files.example/a,b.pdf'
  // Saves past the form, so the draft left behind knows nothing of the third file.
  await contract_edit_post({ id, fujian_link: [first, second, added].join() })
  mount(add_contract, { id })
  await page.getByRole('button', { name: '继续填写' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  // The click returns before the contract is saved, hence the polling. The file deleted in the
  // draft stays deleted, and the added one survives with its comma intact.
  await expect.poll(addresses).toBe([second, added].join())
})

test('customers of one name are told apart by their addresses', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  mount(add_contract)
  await page.getByText('请选择客户名称').click()
  for (const street of ['东华西路62号501房', '昌岗中路238号1106房'])
    await expect.element(page.getByRole('button', { name: new RegExp(`张先生.*${street}`) })).toBeVisible()
})
