/*
 * Mounts the form of a step three times in a browser to check that a stored opinion comes back
 * only for the same answer.
 */
import { page, userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { login } from '@/api/endpoints/login'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { currentPage } from '@/navigation/stack'
import StepForm from './pages/application/examine/spare_examine.vue'

function decide(agreed: boolean) {
  const node = { id: 21, title: '安全确认' }
  currentPage.value!.given = { setting: { node, task_id: 25, work_flow_id: 2, agreed } }
  return mount(StepForm, { task_id: '25' })
}

test('a draft written for a refusal is offered only for refusals', async () => {
  stored.user_token = (await login({ username: 'admin', password: 'demo1234' })).data.token
  const opinion = page.getByRole('textbox')
  const refusal = decide(false)
  await userEvent.fill(opinion, '缺少照片')
  // Leaves time for the draft to be stored before the form is left.
  await new Promise(done => setTimeout(done, 400))
  refusal.leave()

  const agreement = decide(true)
  await expect.element(opinion).toHaveValue('')
  // `query()` below looks only once, so the question gets time to appear; otherwise its absence
  // would prove nothing.
  await new Promise(done => setTimeout(done, 400))
  // The locator is looked up anew at each use, so it also finds the question in the third form.
  const question = page.getByRole('button', { name: '继续填写' })
  expect(question.query()).toBeNull()
  agreement.leave()

  decide(false)
  await userEvent.click(question)
  await expect.element(opinion).toHaveValue('缺少照片')
})
