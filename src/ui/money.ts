/** Formats an amount with two decimals, to show or send it. */
export const money = (amount?: number | string) => (Number(amount) || 0).toFixed(2)

/** Formats an amount with its currency; empty if it is missing. */
export const yuan = (amount?: number | string | null) => (String(amount ?? '') ? `￥${money(amount!)}` : '')
