import { get_spare_serial_list } from '@/api/endpoints/spare'
import type { StockRules } from '@/features/stock/options'
import { ask } from '@/ui/ask'
import type { SpareLine } from './lines'

/** Whether the piece with this number still lies in the store that its line names. */
async function isInStore({ spare_id, store_id }: SpareLine, number: string) {
  const asked = { spare_id, store_id, keyword: number, status: 0, page: 1, pageSize: 50 }
  const found = await ask(get_spare_serial_list(asked), 'silent')
  return !!found?.list.some(({ serial_num }) => serial_num === number)
}

/**
 * The spare parts of a receipt. Engineers with a stock of their own use pieces out of that, whatever store they were
 * planned from: numbers of pieces that never left their store are no longer on the lines, and told.
 */
export async function usedFromOwnStock(lines: SpareLine[], { fromStores, ownStockClosed }: StockRules) {
  if (!fromStores || ownStockClosed) return { lines, gone: [] }
  const numbers = lines.flatMap(line =>
    Number(line.store_id) ? line.serial_arr.map(number => ({ line, number })) : [],
  )
  const inStores = await Promise.all(numbers.map(({ line, number }) => isInStore(line, number)))
  const gone = numbers.filter((_, place) => inStores[place]).map(({ number }) => number)
  const own = lines.map(line => ({
    ...line,
    store_id: undefined,
    store_name: undefined,
    serial_arr: line.serial_arr.filter(number => !gone.includes(number)),
  }))
  return { lines: own, gone }
}
