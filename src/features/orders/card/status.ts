/** The names of an order's `status`. */
export const orderStatus = ['待受理', '待指派', '待接单', '进行中', '已完成', '已取消', '已退回']
