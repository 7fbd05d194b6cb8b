/*
 * Runs the edit page twice on the same article: first only the title changes and both attachments
 * must survive, then one is removed and another is added. Each result is read back through the
 * API, not from the page.
 */
import { page } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { knowledge_detail, knowledge_edit } from '@/api/endpoints/knowledge'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { pickFiles } from '@/platform/camera'
import { bodyOf, draftOf } from './article'
import edit from './edit.vue'

vi.mock('@/platform/camera')

test('an article keeps the attachments that nobody removed, and shows a new one first', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  stored.can_upload_file = 1
  const id = 2
  const article = (await knowledge_detail({ id })).data
  // `String` makes a comma-separated text of either a text or a list of addresses, so both split
  // alike.
  const files = async () => String((await knowledge_detail({ id })).data.fujian).split(',')
  const [a, b] = ['a', 'b'].map(name => `https://files.example/${name}.pdf`)
  // Starts from two known attachments; the rest of the body comes from the article itself, so
  // nothing else changes.
  await knowledge_edit({ id, data: { ...bodyOf(draftOf(article), article), fujian: [a, b].join() } })

  const save = () => page.getByRole('button', { name: '提交' }).click()
  const form = mount(edit, { know_id: String(id) })
  await page.getByRole('textbox', { name: '标题' }).fill('锅炉点火失败')
  await save()
  await expect.poll(async () => (await knowledge_detail({ id })).data.title).toBe('锅炉点火失败')
  expect(await files()).toEqual([a, b])
  form.leave()

  mount(edit, { know_id: String(id) })
  // `nth` counts from 0, so this removes the second attachment, b, and a must remain.
  await page.getByRole('button', { name: '删除' }).nth(1).click()
  vi.mocked(pickFiles).mockResolvedValue([new File(['d'], 'd.pdf')])
  await page.getByRole('button', { name: '选择附件' }).click()
  await expect.element(page.getByText('上传成功')).toBeVisible()
  await save()
  await expect.poll(files).toEqual([expect.stringContaining('d.pdf'), a])
})
