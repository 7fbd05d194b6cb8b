import type { Order } from './orders.ts'

/** With a type, only orders of that type stand there. */
export type State = Partial<Order> & Pick<Order, 'status'>

/** Every way in which an open order can stand in a list. */
export const open: State[] = [
  { status: 1, is_top: 1, is_jiaji: 1, priority: '高' },
  { status: 3, is_sign: 2, is_overrun: 1, tags: ['已超时'] },
  { status: 2 },
  { status: 3 },
  { status: 2, is_pond: 1 },
  { status: 0 },
  { status: 3, receipt_shenhe: 1 },
  { status: 1, is_accept: 2 },
  { status: 3, is_offer: 2, priority: '中' },
  { status: 1, add_shenhe: 1 },
  { status: 3, is_check: 2 },
  { status: 2, tags: ['曾转单'] },
  { status: 1 },
  { status: 3, is_appointment: 2 },
  { status: 3, is_stop: 1, tags: ['曾暂停'] },
  { status: 1, add_shenhe: 3 },
  { status: 3, is_recipt: 2, tags: ['返修订单'] },
  { status: 3, is_pay: 2 },
  { status: 2, priority: '低' },
  { status: 3, zanting_shenhe: 1 },
  { status: 3, receipt_shenhe: 2 },
  { status: 2, is_pond: 1, is_jiaji: 1 },
  { status: 2, cancel_order_status: 1 },
  { status: 3, cancel_order_status: 3 },
  { status: 3, quote_order_status: 2 },
  { status: 3, pay_shenhe: 1, is_pay: 1 },
  { status: 3, pay_shenhe: 3, is_pay: 2 },
  { status: 1, tags: ['重'], chong_abnormal_tags: '联系方式、上门地址' },
  { status: 3, is_pond: 1 },
  { status: 3, tags: ['曾超时'], is_remote_solve: 1 },
  {
    status: 3,
    is_xunjian_order: 1,
    description: '逐台检查运行声音、温度和安全装置，异常处拍照。',
  },
  { status: 3, is_fuwu_order: 1 },
  { status: 3, receipt_shenhe: 1, type: 3 },
  { status: 1, add_shenhe: 1, type: 3 },
  { status: 3, pay_shenhe: 1, is_pay: 1, type: 3 },
  { status: 3, step: 'own_trial', type: 3 },
  { status: 3, step: 'own_parts', type: 3 },
]

const paid = { is_pay: 1, is_recipt: 1 }

export const closed: State[] = [
  { status: 4, ...paid, is_comments: 1, star: 5, comment_content: '师傅很准时，修得很快' },
  { status: 4, ...paid, is_return_visit: 2 },
  { status: 4, ...paid, is_comments: 2 },
  { status: 4, ...paid, is_return_visit: 1, visit_content: '设备运行正常，客户满意' },
  { status: 4, is_pay: 3, jiesuan_status: 1 },
  { status: 4, ...paid, is_jiesuan: 1, jiesuan_status: 4, jiesuan_user_name: '林嘉仪', is_staff_settle: 1 },
  { status: 4, ...paid, is_return_visit: 2, huifang_shenhe: 1 },
  { status: 4, ...paid, tags: ['未签字'], is_staff_settle: 2 },
  { status: 4, ...paid, is_comments: 1, star: 4, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1 },
  { status: 5 },
  { status: 4, ...paid, is_return_visit: 2, huifang_shenhe: 3 },
  { status: 4, is_pay: 2, jiesuan_status: 3, tags: ['已返修'] },
  { status: 4, ...paid, jiesuan_status: 2, star: 3, is_comments: 1, suggest: '希望周末也能上门' },
  { status: 6 },
  { status: 4, ...paid, is_jiesuan: 1, jiesuan_status: 4, is_archive: 1, is_staff_settle: 1 },
]
