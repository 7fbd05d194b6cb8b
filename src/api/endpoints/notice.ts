/** Notices. */
import { get, post } from '@/api/request'

export const notice_list = get('api/repair_app/notice/index')
export const notice_detail = get('api/repair_app/notice/detail')
export const notice_add = post('api/repair_app/notice/add_post')
export const notice_edit = post('api/repair_app/notice/edit_post')
export const notice_del = post('api/repair_app/notice/delete')
