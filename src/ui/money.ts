/** Formats an amount with two decimals, to show or send it. */
export const money = (amount?: number | string) => (Number(amount) || 0).toFixed(2)

/** Formats an amount with its currency; empty if it is missing. Texts such as 面议 stay as they are. */
export function yuan(amount?: number | string | null) {
  if (typeof amount === 'string' && Number.isNaN(Number(amount))) return amount
  return String(amount ?? '') ? `￥${money(amount!)}` : ''
}
