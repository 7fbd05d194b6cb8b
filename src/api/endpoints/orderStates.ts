/** Where an order stands, by the number that the server gives it. An order that goes its way passes them in turn. */
export const orderStates = {
  /** 待受理 */
  unaccepted: 0,
  /** 待指派 */
  unassigned: 1,
  /** 待接单: its engineer, or whoever is quicker, has yet to take it. */
  assigned: 2,
  /** 进行中 */
  underWay: 3,
  /** 已完成 */
  completed: 4,
  /** 已取消 */
  cancelled: 5,
  /** 已退回 */
  returned: 6,
} as const
