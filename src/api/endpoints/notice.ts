/** Notices. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface Notice {
  id: number
  title: string
  create_time: string
  /** What the list says of it. */
  des?: string
  /** No page chooses it; an edit gives it back as it came. */
  cate_id?: number
  /** HTML. */
  content?: string
  imgs?: string[]
  video?: string[]
  fujian?: string[]
  /** Who has read it. */
  watch_log?: { user_name: string; user_avatar?: string }[]
}

/** `type` 0 brings what the user has not read yet, 1 the others. */
export const notice_list = get<Notice[], { page: number; pageSize: number; type: 0 | 1 }>('api/repair_app/notice/index')
export const notice_detail = get<Notice, { id: Id }>('api/repair_app/notice/detail')
export const notice_add = post<unknown, Partial<Notice>>('api/repair_app/notice/add_post')
export const notice_edit = post<unknown, Partial<Notice>>('api/repair_app/notice/edit_post')
export const notice_del = post<unknown, { id: number }>('api/repair_app/notice/delete')
