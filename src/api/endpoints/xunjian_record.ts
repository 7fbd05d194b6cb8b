/** Acceptance records. */
import { get, post } from '@/api/request'

export const getDataDetail = get('api/xunjian/xunjian/equipdetail')
export const getTemplateDetail = get('api/xunjian/template/detail')
export const getXunEquipOrderList = get('api/xunjian/plan/onlinelist')
export const addXunRecord = post('api/xunjian/record/addpost')
export const getXunLog = post('api/xunjian/record/index')
export const getXunLogDetail = get('api/xunjian/record/detail')
export const get_xj_recorde_log = get('api/xunjian/xunjian/getrecordmsg')
