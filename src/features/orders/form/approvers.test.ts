/*
 * Checks how `load` treats two kinds of failed reply.
 */
import { expect, test, vi } from 'vitest'
import { get_cur_approve_node } from '@/api/endpoints/work_flow'
import { useApprovers } from './approvers'

vi.mock('@/api/endpoints/work_flow')

test('a form needs no approvers if the next approval is refused, but waits if no answer came', async () => {
  const approvers = useApprovers(1, () => ({}))
  // The data is null, not undefined, so `load` accepts the reply and leaves `kind` unset.
  vi.mocked(get_cur_approve_node).mockResolvedValueOnce({ code: 403, msg: '没有权限', data: null! })
  await approvers.load()
  expect(approvers.check()).toBeUndefined()

  // Undefined data counts as no answer, so `load` throws and the form can offer a retry.
  vi.mocked(get_cur_approve_node).mockResolvedValueOnce({ code: 0, msg: '', data: undefined! })
  await expect(approvers.load()).rejects.toThrow()
})
