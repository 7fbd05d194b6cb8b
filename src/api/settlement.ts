/** The signed-in engineer's settlement statements. */
import { get } from '@/common/request'

export const getList = get('api/settlement/staff_settle/staff_order_list')
export const getDetail = get('api/settlement/staff_settle/staff_settle_detail')
