import type { Id } from '@/api/id'
import { get, post } from '@/api/request'

export interface Notice {
  id: number
  title: string
  create_time: string
  /** The summary in lists. */
  des?: string
  /** Not editable in the app; edits send it back unchanged. */
  cate_id?: number
  /** HTML. */
  content?: string
  imgs?: string[]
  video?: string[]
  fujian?: string[]
  /** Its readers. */
  watch_log?: { user_name: string; user_avatar?: string }[]
}

/** `type`: 0 unread, 1 read. */
export const notice_list = get<Notice[], { page: number; pageSize: number; type: 0 | 1 }>('api/repair_app/notice/index')
export const notice_detail = get<Notice, { id: Id }>('api/repair_app/notice/detail')
export const notice_add = post<unknown, Partial<Notice>>('api/repair_app/notice/add_post')
export const notice_edit = post<unknown, Partial<Notice>>('api/repair_app/notice/edit_post')
export const notice_del = post<unknown, { id: number }>('api/repair_app/notice/delete')
