/*
 * Changes a product on the server while its edit page is open, then checks that saving the page
 * keeps both changes.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { goods_detail, goods_edit } from '@/api/endpoints/goods'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import add from './add.vue'

test('two people can edit one record, since each save changes only the edited fields', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  const { data: before } = await goods_detail({ id: 1 })
  mount(add, { type: 'edit', goods_id: '1' })
  const name = page.getByRole('textbox', { name: '名称', exact: true })
  // Without this wait, the form could load after the other edit and already hold the price 777.
  await expect.element(name).toHaveValue(before.name)
  const others = { ...before, id: 1, price: 777 }
  await goods_edit(others)

  await userEvent.fill(name, '深度清洗')
  await userEvent.click(page.getByRole('button', { name: '保存' }))
  // The click doesn't wait for the request, so the record is polled.
  await expect.poll(async () => (await goods_detail({ id: 1 })).data).toMatchObject({ name: '深度清洗', price: 777 })
})
