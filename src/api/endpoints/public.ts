/** Calls that need no login: SMS codes and the password reset. */
import { post } from '@/api/request'

export const check_tel = post<{ mobile: string }, { mobile: string }>('api/repair_app/public/find_user')
export const send_code = post<unknown, { mobile: string }>('api/repair_app/public/send')
export const is_right_code = post<unknown, { mobile: string; code: string }>('api/repair_app/public/is_right_code')
/** The code is sent again, as proof that the phone number is the user's. */
export const reset_pwd = post<unknown, { mobile: string; password: string; code?: string }>(
  'api/repair_app/public/pass_reset',
)
