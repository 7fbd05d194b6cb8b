/** Calls that need no login: SMS codes and the password reset. */
import { post } from '@/common/request'

export const check_tel = post('api/repair_app/public/find_user')
export const send_code = post('api/repair_app/public/send')
export const is_right_code = post('api/repair_app/public/is_right_code')
export const reset_pwd = post('api/repair_app/public/pass_reset')
