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
import { lasting } from '@/api/lasting'
import { type Reply, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import type { Holder } from './lines'

/** A spare with what one place has of it. */
export interface FoundSpare {
  spare: SpareItem
  holder?: Holder
}

interface SpareQuery {
  page: number
  keyword: string
  /** 0 for all. */
  category: number
  /** Whose pieces are wanted. */
  holder?: Holder
}

/** Brings the spares that a document can be about, page by page. */
export type SpareSource = (query: SpareQuery) => Promise<Reply<{ list: FoundSpare[]; total?: number }>>

export async function findSpares<Row>(
  asked: Promise<Reply<{ list: Row[]; total?: number }>>,
  read: (row: Row) => FoundSpare,
) {
  const reply = await asked
  return { ...reply, data: reply.data && { ...reply.data, list: reply.data.list.map(read) } }
}

const pageSize = 10

/** Rows may leave out the store that was asked for. */
export const ofStore =
  (asked?: Holder) =>
  (row: StoreStock): FoundSpare => ({
    spare: { ...row, id: row.spare_id },
    holder: row.store_id ? { store_id: row.store_id, name: row.store_name ?? '' } : asked,
  })

/** The price stands on the row or with the spare, which is missing once it was deleted. */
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
  /** The catalogue, with what the document's store has. */
  all: ({ category, holder, ...asked }) =>
    findSpares(
      spare_all({ spare_cate_id: category, ...asked, pageSize, store_id: Number(holder?.store_id ?? 0) }),
      row => ({
        spare: row,
        holder,
      }),
    ),
  /** The catalogue alone. */
  catalogue: ({ category, page, keyword }) =>
    findSpares(spare_list({ spare_cate_id: category, page, pageSize, keyword }), row => ({ spare: row })),
  /** What the document's store has. */
  store: ({ category, holder, ...asked }) =>
    findSpares(
      store_spare_list({ spare_cate_id: category, ...asked, pageSize, store_id: holder?.store_id ?? 0 }),
      ofStore(holder),
    ),
  /** What any store has, or a chosen one. */
  stores: ({ category, page, keyword, holder }) =>
    findSpares(
      staffindexgoods({ cate_id: category, page, pageSize, keyword, store_id: holder?.store_id ?? '' }),
      ofStore(holder),
    ),
  /** What an engineer has. */
  own: ({ category, page, keyword, holder }) =>
    findSpares(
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
  /** What an engineer can hand on. */
  usable: ({ category, page, keyword, holder }) =>
    findSpares(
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

/** A spare with what a store has of it. */
export async function inStore(spare: SpareItem, holder: Holder): Promise<Reply<FoundSpare>> {
  const reply = await spare_stock_list({ store_id: holder.store_id, spare_id: spare.id })
  const { stock = 0, huaijian_stock = 0 } = reply.data?.list[0] ?? {}
  return { ...reply, data: reply.data && { spare: { ...spare, stock, huaijian_stock }, holder } }
}

/**
 * A spare with what an engineer has of it. Lists find it by its code, which stands in those of others, too: a full page
 * without it proves nothing. Then the spare itself is asked about, which does not tell how many are damaged.
 */
export async function withEngineer(
  spare: SpareItem,
  holder: Holder,
  source: SpareSource = sources.own,
): Promise<Reply<FoundSpare>> {
  const reply = await source({ page: 1, keyword: spare.spare_code, category: 0, holder })
  if (!succeeded(reply)) return reply as Reply<never>
  const { list } = reply.data
  const found = list.find(one => one.spare.id === spare.id)
  if (found) return { ...reply, data: found }
  const { user_id = stored.user!.id, name } = holder
  const own = list.length < pageSize ? undefined : await spare_detail({ id: spare.id, user_id })
  if (own && !succeeded(own)) return own as Reply<never>
  const stock = own?.data.stock ?? 0
  return { ...reply, data: { spare: { ...spare, stock, huaijian_stock: 0 }, holder: { user_id, name } } }
}

const categories = lasting(() => spare_cate_list())
export const spareCategories = () => categories().value?.list ?? []
