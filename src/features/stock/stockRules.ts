import { cached } from '@/api/cached'
import { liucheng } from '@/api/endpoints/order'
import type { SpareOptions } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Reply } from '@/api/request'

const options = cached(() => liucheng({ type: 'spare' }))
const isOn = (flag: unknown) => is(flag, 1)
/** For settings that are on by default. Only the text '0' switches them off, not the number 0. */
const isNotOff = (flag: unknown) => flag !== '0'

/** The company's settings for spare parts. */
export interface StockRules {
  /** Pieces can have serial numbers. */
  serialized: boolean
  /** The server knows which serial number is where. */
  systemStock: boolean
  /** Documents are issued in steps. */
  inSteps: boolean
  /** The price of a stock-in can be changed. */
  pricesEditable: boolean
  /** Engineers have no stock of their own: an order's spare parts come from stores. */
  ownStockClosed: boolean
  /** An order's spare parts are taken from stock, a store's or an engineer's. If not, from the catalogue. */
  usesStock: boolean
  /** An order's spare parts are linked to machines. */
  linked: boolean
  /** Damaged parts are always taken back, as many as are used. */
  allRecycled: boolean
}

const rulesOf = (options: SpareOptions): StockRules => ({
  serialized: isOn(options.is_open_spare_serialize),
  systemStock: isOn(options.is_open_system_stock),
  inSteps: isOn(options.is_open_batch_outbound),
  pricesEditable: isOn(options.is_open_costprice_avg),
  ownStockClosed: isOn(options.is_close_personal_spare),
  // The same setting as for `systemStock`, but orders use stock even if it is missing.
  usesStock: isNotOff(options.is_open_system_stock),
  linked: isNotOff(options.is_spare_connected_equip),
  allRecycled: isNotOff(options.is_open_force_recycle),
})

/** The settings; the defaults until they have loaded. */
export const stockRules = (): StockRules => rulesOf(options().value ?? {})

/** Loads the settings. */
export async function loadStockRules(): Promise<Reply<StockRules>> {
  const reply = await options.loaded()
  return { ...reply, data: reply.data && rulesOf(reply.data) }
}
