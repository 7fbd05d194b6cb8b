/** Home page: counters, messages, calendar, positions, analysis and code lookup. */
import { get, post } from '@/common/request'

/**
 * `examine` in work_flow.ts posts to the same path, so a change of the address concerns both.
 */
export const home = post('api/repair_app/index/new_index')
export const get_repair_data = get('api/repair_app/index/get_repair_data')
export const update_user_addr = post('api/repair_app/index/update_address')
export const update_user_cid = get('api/repair_app/index/update_cid')
export const get_analysis = get('api/repair_app/analysis/get_analysis')
/**
 * Sent without login headers, so it works before signing in. A reply with code 10001 can't end the
 * login either, since no token was sent that could equal the stored one.
 */
export const get_article = get('api/repair_app/public/get_article', { token: 'none' })
export const get_qr_data = get('api/repair_app/index/get_qrcode_data')
export const get_message_list = get('api/repair/index/notice_list')
export const message_read = get('api/repair/index/update_notice_read')
export const upload_addr_log = post('api/repair_app/Index/offlineUpdateAddress')
export const get_new_index = get('api/repair_app/index/get_new_index')
export const update_user_guide = get('api/repair_app/index/update_user_guide')
export const get_calendar_order_list = get('api/repair_app/order/get_calendar_order_list')
