/** An amount as it is written and sent: with two decimals. */
export const money = (amount?: number | string) => (Number(amount) || 0).toFixed(2)

/** An amount as a record says it; of one that is missing, nothing. */
export const yuan = (amount?: number | string | null) => (String(amount ?? '') ? `￥${money(amount!)}` : '')
