/*
 * An article is followed from the form to its reader in two sessions. An office user submits and
 * approves it, then an engineer searches for the same title and opens it, so the second half needs
 * the first.
 */
import { expect, test } from 'vitest'
import { useApp } from './app'

const { signedIn } = useApp()

test('a new article is reviewed, then found and read by an engineer', async () => {
  const office = await signedIn('diaodu')
  await office.locator('nav').waitFor()
  await office.goto('/#/pages/application/knowledge/list')
  await office.getByRole('button', { name: '新增知识库' }).click()
  // The empty form is submitted first: the title check must stop it and leave the form open, since
  // the fields are filled in next.
  await office.getByRole('button', { name: '提交' }).click()
  await office.getByText('请输入知识库标题').waitFor()
  await office.getByPlaceholder('请输入标题').fill('水泵抱死的应急处理')
  await office.getByText('请选择分类').click()
  await office.getByText('安全须知').click()
  await office.getByRole('textbox', { name: '正文' }).click()
  await office.keyboard.type('先泄压再拆端盖')
  await office.getByRole('button', { name: '提交' }).click()

  const card = office.locator('article:visible', { hasText: '水泵抱死的应急处理' })
  await card.getByText('待审核').waitFor()
  await card.getByRole('button', { name: '审核', exact: true }).click()
  // Refusing without a reason must leave the dialog open, because the approval is given in it.
  await office.getByRole('button', { name: '拒绝', exact: true }).click()
  await office.getByText('拒绝需要填写审核意见').waitFor()
  await office.getByRole('button', { name: '同意', exact: true }).click()
  await card.getByText('待审核').waitFor({ state: 'detached' })

  const engineer = await signedIn('wang')
  await engineer.locator('nav').waitFor()
  await engineer.goto('/#/pages/application/knowledge/list')
  await engineer.getByRole('searchbox').fill('水泵')
  await engineer.getByRole('searchbox').press('Enter')
  await engineer.getByText('水泵抱死的应急处理').click()
  await engineer.getByText('先泄压再拆端盖').waitFor()
  // `count()` does not wait, so it is read only after the text of the article has appeared.
  expect(await engineer.getByRole('button', { name: '修改' }).count()).toBe(0)
})
