import type { OrderItem } from '@/api/endpoints/order'
import type { ApprovalOrder } from '@/api/endpoints/work_flow'

/** Converts an archived order, or one under approval, for the card. */
export const asOrderItem = ({ tags_list, xietong_man_list, ...order }: ApprovalOrder): OrderItem => ({
  ...order,
  tags_list: tags_list?.map(({ id, tags_name, tags_color }) => ({ id, name: tags_name, color: tags_color })),
  xietong_man_list: xietong_man_list?.map(({ name }) => name).join('，'),
})
