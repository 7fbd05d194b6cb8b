import { cached } from '@/api/cached'
import {
  my_stock,
  type OwnStock,
  spare_all,
  spare_cate_list,
  spare_detail,
  spare_list,
  spare_stock_list,
  type SpareItem,
  staffindexgoods,
  store_spare_list,
  type StoreStock,
} from '@/api/endpoints/spare'
import { type Reply, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import type { Holder } from './lines'

/** A spare part with the stock of its holder or, without one, of the whole company. */
export interface FoundSpare {
  spare: SpareItem
  holder?: Holder
  /** The company doesn't manage its stock. */
  stockUnknown?: true
}

interface SpareQuery {
  page: number
  keyword: string
  /** 0: all. */
  category: number
  holder?: Holder
}

/** Loads a page of the spare parts that a document offers. */
export type SpareSource = (query: SpareQuery) => Promise<Reply<{ list: FoundSpare[]; total?: number }>>

/** Converts the rows of a request's reply. */
export async function convertRows<Row>(
  request: Promise<Reply<{ list: Row[]; total?: number }>>,
  read: (row: Row) => FoundSpare,
) {
  const reply = await request
  return { ...reply, data: reply.data && { ...reply.data, list: reply.data.list.map(read) } }
}

const pageSize = 10

/** Converts a row of a store's stock. Rows may leave out the store if the request names it. */
export const ofStore =
  (requested?: Holder) =>
  (row: StoreStock): FoundSpare => ({
    spare: { ...row, id: row.spare_id },
    holder: row.store_id ? { store_id: row.store_id, name: row.store_name ?? '' } : requested,
  })

/** Converts a row of an engineer's stock. Its `spare` is missing if it was deleted; the price may be in either. */
export const ofEngineer = ({
  spare,
  spare_id,
  user_id,
  user,
  stock,
  huaijian_stock,
  ...row
}: OwnStock): FoundSpare => ({
  spare: {
    spare_name: '',
    spare_code: '',
    ...spare,
    sale_price: spare?.sale_price ?? row.sale_price,
    id: spare_id,
    stock,
    huaijian_stock,
  },
  holder: { user_id, name: user?.name ?? '' },
})

export const sources = {
  /** The catalogue, with the stock of the document's store. */
  all: ({ category, holder, ...query }) =>
    convertRows(
      spare_all({ spare_cate_id: category, ...query, pageSize, store_id: Number(holder?.store_id ?? 0) }),
      row => ({
        spare: row,
        holder,
      }),
    ),
  /** Only the catalogue. */
  catalogue: ({ category, page, keyword }) =>
    convertRows(spare_list({ spare_cate_id: category, page, pageSize, keyword }), row => ({ spare: row })),
  /** The stock of the document's store. */
  store: ({ category, holder, ...query }) =>
    convertRows(
      store_spare_list({ spare_cate_id: category, ...query, pageSize, store_id: holder?.store_id ?? 0 }),
      ofStore(holder),
    ),
  /** The stock of all stores, or of a chosen one. */
  stores: ({ category, page, keyword, holder }) =>
    convertRows(
      staffindexgoods({ cate_id: category, page, pageSize, keyword, store_id: holder?.store_id ?? '' }),
      ofStore(holder),
    ),
  /** The stock of an engineer. */
  own: ({ category, page, keyword, holder }) =>
    convertRows(
      my_stock({
        page,
        pageSize,
        keyword,
        spare_cate_id: category,
        ...(holder?.user_id && { repair_man_id: holder.user_id }),
        ...(holder?.store_id && { store_id: holder.store_id }),
      }),
      ofEngineer,
    ),
  /** The stock that an engineer can transfer. */
  usable: ({ category, page, keyword, holder }) =>
    convertRows(
      my_stock({
        page,
        pageSize,
        keyword,
        repair_man_id: holder?.user_id,
        get_list_type: 'use_spare',
        spare_cate_id: category,
      }),
      ofEngineer,
    ),
} satisfies Record<string, SpareSource>

export async function loadStoreStock(spare: SpareItem, holder: Holder): Promise<Reply<FoundSpare>> {
  const reply = await spare_stock_list({ store_id: holder.store_id, spare_id: spare.id })
  const { stock = 0, huaijian_stock = 0 } = reply.data?.list[0] ?? {}
  return { ...reply, data: reply.data && { spare: { ...spare, stock, huaijian_stock }, holder } }
}

/**
 * Loads an engineer's stock of a spare part. The search for its code also finds longer codes, so on a full page it may
 * be missing. Then its own record is loaded, which doesn't count damaged pieces.
 */
export async function loadEngineerStock(
  spare: SpareItem,
  holder: Holder,
  source: SpareSource = sources.own,
): Promise<Reply<FoundSpare>> {
  const reply = await source({ page: 1, keyword: spare.spare_code, category: 0, holder })
  if (!succeeded(reply)) return reply as Reply<never>
  const { list } = reply.data
  const row = list.find(row => row.spare.id === spare.id)
  if (row) return { ...reply, data: row }
  const { user_id = stored.user!.id, name } = holder
  const record = list.length < pageSize ? undefined : await spare_detail({ id: spare.id, user_id })
  if (record && !succeeded(record)) return record as Reply<never>
  const stock = record?.data.stock ?? 0
  return { ...reply, data: { spare: { ...spare, stock, huaijian_stock: 0 }, holder: { user_id, name } } }
}

const categories = cached(() => spare_cate_list())
export const spareCategories = () => categories().value?.list ?? []
