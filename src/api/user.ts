/** The signed-in user, the user centre and the agreements. */
import { get, post } from '@/common/request'

export const user_center = get('api/repair_app/user/index')
export const user_logout = post('api/repair_app/login/logout')
export const user_question = get('api/repair_app/user/question_list')
export const user_suggest = post('api/repair_app/user/add_suggest')
export const user_update_status = post('api/repair_app/user/update_status')
/**
 * Same path as `get_article` in home.ts, but with the login headers present and the token empty.
 * While a token is stored, a reply to this call can't end the login.
 */
export const xieyi = get('api/repair_app/public/get_article', { token: 'empty' })
export const user_data = get('api/repair/index/get_user_data')
export const mer_user_list = post('api/merchant_user/user/index')
