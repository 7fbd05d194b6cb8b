/** The signed-in user, the user centre and the agreements. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag, User } from '@/api/stored'
import type { ServerText } from './home'

/** The signed-in user's profile. */
export interface Profile {
  name: string
  mobile: string
  com_name: string
  avatar: string
  /** 1: on duty. */
  is_work: Flag
}

interface Suggestion {
  /** 1 complaint, 2 suggestion. */
  type: number
  content: string
  imgs: string[]
}

export const user_center = get<{ user_data: Profile; kf_tel: string }>('api/repair_app/user/index')
export const user_logout = post('api/repair_app/login/logout')
/** Questions; `ask` is the answer, as HTML. */
export const user_question = get<{ question: string; ask: string }[]>('api/repair_app/user/question_list')
export const user_suggest = post<unknown, Suggestion>('api/repair_app/user/add_suggest')
export const user_update_status = post<unknown, { is_work: 0 | 1 }>('api/repair_app/user/update_status')
export const xieyi = get<ServerText, { article_id: Id }>('api/repair_app/public/get_article', {
  token: 'empty',
})
/** `level_value` 0: the company has no dealers. */
export const user_data = get<{ user: User; merchant_data: { level_value: Flag } }>('api/repair/index/get_user_data')
export const mer_user_list = post<
  { list: { id: number; name: string }[] },
  { data: { page: number; pageSize: number; keyword: string } }
>('api/merchant_user/user/index')
