import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { order_detail } from '@/api/endpoints/order_detail'
import {
  my_stock,
  spare_cate_list,
  spare_list,
  spare_stock_list,
  type SpareCategory,
  type Store,
  store_list,
} from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import type { Id } from '@/api/id'
import { stored } from '@/api/stored'
import type { Holder } from '@/features/stock/lines'
import { convertRows, ofEngineer, ofStore, type SpareSource } from '@/features/stock/sources'
import { loadStockRules, stockRules } from '@/features/stock/stockRules'
import { ask } from '@/ui/ask'
import { latest } from '@/ui/latest'
import { isAt } from '../detail/order'

interface StockQuery {
  order_id?: Id
  /** If set, spare parts come from stores, even for users with their own stock. */
  spare_stock?: string
  /** The engineer whose own stock is offered; by default the user. */
  man_id?: Id
  customer_id?: Id
}

/** The source of an order's spare parts: the catalogue, an engineer's stock or a store, as the company decides. */
export function useOrderStock({ order_id, spare_stock, man_id, customer_id }: StockQuery) {
  /** The list's filters: a dealer, its stores and categories, and the machine that the pieces are for. */
  const chosen = reactive<{ network_id?: Id; store_id?: number; category: number; equip_id?: number }>({ category: 0 })
  const stores = shallowRef<Store[]>([])
  const categories = shallowRef<SpareCategory[]>()
  const prefersStores = ref(!!spare_stock)
  const sourceKind = computed(() => {
    const { usesStock, ownStockClosed } = stockRules()
    return !usesStock ? 'catalogue' : ownStockClosed || prefersStores.value ? 'stores' : 'own'
  })

  const loadStores = latest(
    () => store_list({ page: 1, pageSize: 500, network_id: chosen.network_id }),
    ({ list }) => {
      stores.value = list
      chosen.store_id = (list.find(store => is(store.default, 1)) ?? list[0])?.id
    },
  )
  const loadCategories = latest(
    () => spare_cate_list({ network_id: chosen.network_id ?? 0 }),
    ({ list }) => (categories.value = list),
  )
  const loadDealer = () => Promise.all([loadStores(), loadCategories()])
  /** The list waits for this: without the dealer's stores, it would look empty at first. */
  let dealerLoaded = loadDealer()
  watch(
    () => chosen.network_id,
    () => {
      chosen.category = 0
      chosen.store_id = undefined
      stores.value = []
      dealerLoaded = loadDealer()
    },
  )

  async function begin() {
    const orderReply = Number(order_id) && !spare_stock ? ask(order_detail({ id: order_id! })) : undefined
    const [order] = await Promise.all([orderReply, loadStockRules(), dealerLoaded])
    // Quotes offer the stores' spare parts.
    if (order && isAt(order, 'fwbj')) prefersStores.value = true
  }
  const ready = begin()

  const source: SpareSource = async ({ category, ...search }) => {
    await ready
    await dealerLoaded
    const { network_id, store_id, equip_id } = chosen
    const query = { ...search, holder: undefined, pageSize: 10, spare_cate_id: category, network_id, equip_id }
    const customerQuery = { ...query, customer_id: Number(customer_id) || undefined }
    if (sourceKind.value === 'catalogue')
      return convertRows(spare_list(customerQuery), spare => ({ spare, stockUnknown: true }))
    if (sourceKind.value === 'own')
      return convertRows(my_stock({ ...customerQuery, get_list_type: 'use_spare', repair_man_id: man_id }), ofEngineer)
    if (!store_id) return { code: 1, msg: '', data: { list: [] } }
    const store = { store_id, name: stores.value.find(({ id }) => id === store_id)?.name ?? '' }
    return convertRows(spare_stock_list({ ...customerQuery, store_id }), ofStore(store))
  }

  const holder = computed((): Holder | undefined =>
    sourceKind.value === 'own' ? { user_id: Number(man_id) || stored.user?.id, name: '' } : undefined,
  )
  return { chosen, stores, categories, sourceKind, holder, ready, source }
}
