import { computed, reactive, shallowRef } from 'vue'
import { type ApprovalNode, type Candidate, get_cur_approve_node } from '@/api/endpoints/work_flow'
import type { Answers } from '@/api/fields'
import type { Id } from '@/api/id'
import { RequestError, succeeded } from '@/api/request'
import { type Kind, kinds } from '@/features/approvals/people'
import { put } from '@/ui/forms/answers'
import type { FieldError } from '@/ui/forms/errors'

/**
 * Lets the user choose who approves an order's form, or who gets copies, if the next approval asks for that. The choice
 * is saved among the form's answers. Load it with the form, so that a retry reloads both.
 */
export function useApprovers(order_id: Id, answers: () => Answers) {
  const node = shallowRef<ApprovalNode>()
  const kind = shallowRef<Kind>()
  const people = computed(() => (answers().approvers as Candidate[] | undefined) ?? [])
  const error = shallowRef<FieldError>()

  /** Loads the next approval. Users who may not see it choose nobody. */
  async function load() {
    const reply = await get_cur_approve_node({ order_id })
    if (reply.data === undefined) throw new RequestError(reply.msg)
    node.value = succeeded(reply) ? reply.data?.cur_approval_node_data : undefined
    const { approval_type, copy_type } = node.value?.data ?? {}
    // 2: the user chooses the approvers.
    kind.value = approval_type === 2 ? 'approvers' : Number(copy_type) ? 'copies' : undefined
  }

  function check() {
    const text = kind.value && !people.value.length ? kinds[kind.value].title : undefined
    error.value = text ? { text, fieldName: 'approvers' } : undefined
    return text
  }

  const ids = () => people.value.map(({ id }) => id)
  return reactive({
    node,
    kind,
    people,
    error,
    answers,
    load,
    choose: (approvers: Candidate[]) => put(answers(), { approvers }),
    check,
    build: () => (kind.value === 'approvers' ? { approval_users: ids() } : kind.value ? { copy_users: ids() } : {}),
  })
}

export type Approvers = ReturnType<typeof useApprovers>
