/** Acceptance teams. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface TeamRow {
  id: number
  merchant_group_name: string
  /** The members' names as one text. */
  merchant_names: string
  create_time: string
  user_name: string
}

interface Team {
  id: number
  merchant_group_name: string
  /** Ids, joined by commas. */
  merchant_uids: string
  network_id?: number
  network_name?: string
  /**
   * Keys not declared here stay readable as `unknown`, so an edit can carry them over into
   * `SentTeam`.
   */
  [more: string]: unknown
}

/** An edit sends back everything that the server has about the team. */
export interface SentTeam {
  /**
   * Optional because adding and editing share this type, so the compiler doesn't notice an edit
   * that lacks it.
   */
  id?: number
  merchant_group_name: string
  network_id?: Id
  merchant_group_names: string
  /**
   * An array, whereas `Team` holds one text: "4,9" has to be split into two ids first. Splitting a
   * blank text gives one blank entry, not an empty array.
   */
  merchant_uids: Id[]
  [more: string]: unknown
}

interface ListQuery {
  page: number
  pageSize: number
  keyword?: string
}

export const xj_group_list = post<{ list: TeamRow[] }, ListQuery | { data: ListQuery }>(
  'api/xunjian/XunjianMerchantGroup/index',
)
export const xj_group_all = post<{ list: Pick<TeamRow, 'id' | 'merchant_group_name'>[] }, object>(
  'api/xunjian/xunjian_merchant_group/get_group_list',
)
export const add_xj_group = post<unknown, SentTeam>('api/xunjian/XunjianMerchantGroup/add_post')
export const edit_xj_group = post<unknown, SentTeam>('api/xunjian/XunjianMerchantGroup/edit_post')
/**
 * `detail` has only the members' ids; their names come beside it in `users`.
 */
export const xj_group_detial = get<{ detail: Team; users: { name: string }[] }, { id: Id }>(
  'api/xunjian/XunjianMerchantGroup/detail',
)
export const del_xj_group = get<unknown, { id: Id }>('api/xunjian/XunjianMerchantGroup/delete', { writes: true })
