import { reactive, shallowRef } from 'vue'
import type { Id } from '@/api/endpoints/order_detail'
import { type ApprovalNode, type Candidate, get_cur_approve_node } from '@/api/endpoints/work_flow'
import { is } from '@/api/flags'
import { type Kind, kinds } from '@/features/approvals/people'
import { ask } from '@/ui/ask'

/** Who decides about what a form of an order sends, or gets a copy: only where the next approval leaves that open. */
export function useApprovers(order_id: Id) {
  const node = shallowRef<ApprovalNode | null>()
  const kind = shallowRef<Kind>()
  const people = shallowRef<Candidate[]>([])

  async function load() {
    const now = await ask(get_cur_approve_node({ order_id }), 'silent')
    node.value = now?.cur_approval_node_data
    const { approval_type, copy_type } = node.value?.data ?? {}
    kind.value = is(approval_type, 2) ? 'approvers' : Number(copy_type) ? 'copies' : undefined
  }
  void load()

  const ids = () => people.value.map(({ id }) => id)
  return reactive({
    ...{ node, kind, people },
    choose: (chosen: Candidate[]) => void (people.value = chosen),
    check: () => (kind.value && !people.value.length ? kinds[kind.value].title : undefined),
    build: () => (kind.value === 'approvers' ? { approval_users: ids() } : kind.value ? { copy_users: ids() } : {}),
  })
}

export type Approvers = ReturnType<typeof useApprovers>
