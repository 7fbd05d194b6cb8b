import { type ApprovalNode, type Candidate, get_userList } from '@/api/endpoints/work_flow'
import type { Source } from '@/ui/pickers/source'

/** The kinds of people that a step can ask for. */
export const kinds = {
  approvers: { title: '请选择审核人', placeholder: '请输入审核人' },
  copies: { title: '请选择抄送人', placeholder: '请输入抄送人' },
}
export type Kind = keyof typeof kinds

/**
 * Returns the people to choose from: those that the step names, those with its roles, or else everybody. If the step
 * asks for copies only, everybody can get one, unless `restrictsCopies` is set.
 */
export function candidatesOf(kind: Kind, node?: ApprovalNode, restrictsCopies?: boolean): Source<Candidate> {
  const { approval_type, approval_range_users, approval_range_roles } = node?.data ?? {}
  const [users, roles] = restrictsCopies || Number(approval_type) ? [approval_range_users, approval_range_roles] : []
  const common = {
    title: kinds[kind].title,
    note: ({ depart_name }: Candidate) => depart_name,
    avatar: ({ avatar }: Candidate) => avatar,
  }
  if (users?.length) return { ...common, all: users }
  const role_ids = roles?.length ? roles.map(({ id }) => id) : undefined
  const page = (page: number, keyword: string) => get_userList({ data: { page, pageSize: 10, keyword, role_ids } })
  return { ...common, page, pageSize: 10 }
}
