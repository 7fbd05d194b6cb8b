import { liucheng } from '@/api/endpoints/order'
import type { SpareOptions } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import { lasting } from '@/api/lasting'
import type { Reply } from '@/api/request'

const options = lasting(() => liucheng({ type: 'spare' }) as Promise<Reply<SpareOptions>>)
const on = (flag: unknown) => is(flag, 1)
/** For settings that are on until the company switches them off, which only this text does, and no number. */
const notOff = (flag: unknown) => flag !== '0'

/** How the company works with spare parts. */
export interface StockRules {
  /** Pieces can have serial numbers. */
  serialized: boolean
  /** The app knows which numbers lie where. */
  systemStock: boolean
  /** Documents are issued in steps. */
  inSteps: boolean
  /** The price of a stock-in can be changed. */
  averaged: boolean
  /** Engineers have no stock of their own: parts of an order come from stores. */
  ownStockClosed: boolean
  /** Parts of an order name the store that they come from. */
  fromStores: boolean
  /** Parts of an order belong to a machine. */
  linked: boolean
  /** Damaged parts are always taken back, as many as are used. */
  allRecycled: boolean
}

const rulesOf = (options: SpareOptions): StockRules => ({
  serialized: on(options.is_open_spare_serialize),
  systemStock: on(options.is_open_system_stock),
  inSteps: on(options.is_open_batch_outbound),
  averaged: on(options.is_open_costprice_avg),
  ownStockClosed: on(options.is_close_personal_spare),
  fromStores: notOff(options.is_open_system_stock),
  linked: notOff(options.is_spare_connected_equip),
  allRecycled: notOff(options.is_open_force_recycle),
})

/** What is known so far; without an answer yet, everything is as the company would have it by default. */
export const stockRules = (): StockRules => rulesOf(options().value ?? {})

/** How the company works with spare parts; undefined when the server does not say. */
export async function loadStockRules(): Promise<StockRules | undefined> {
  const loaded = await options.loaded()
  return loaded && rulesOf(loaded)
}
