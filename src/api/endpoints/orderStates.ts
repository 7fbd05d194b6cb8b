/** The server's numbers for an order's states. Normally, an order passes through the first five in turn. */
export const orderStates = {
  /** 待受理 */
  unaccepted: 0,
  /** 待指派 */
  unassigned: 1,
  /** 待接单: not accepted yet by its engineer or, in the pool, by anybody. */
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
