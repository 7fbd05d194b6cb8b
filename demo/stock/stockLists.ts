/*
 * Answers stock queries from the catalogue and the ledger, without booking any moves itself. Most
 * lists take the same path: search narrows the catalogue, a further filter looks at what the
 * chosen places hold, the total is counted, and pageOf cuts the page. Quantities come from
 * stockOf, which adds up ledger holdings over places written as `store:3` or `user:7`. A member
 * with a network_id of their own is held to that network's stores by visibleStores, whatever the
 * query asks for.
 */
import type { OwnStock, SerialRecord, SpareItem, StoreStock } from '../../src/api/endpoints/spare'
import { linkedSpares } from '../machines/machines.ts'
import { type Piece, type Place, rounded } from './ledger.ts'
import { type Account, isEngineer } from '../people.ts'
import { products } from '../products/products.ts'
import { Refusal } from '../answer.ts'
import type { Handlers } from '../answer.ts'
import { catalogue } from './spares.ts'
import { warningStates } from './catalogueHandlers.ts'
import { placeName, spareOf, stock, userName } from './stock.ts'
import { listOf, pageOf, same } from '../tools.ts'
import { branchOf, isWithin } from '../trees.ts'
import type { Member, World } from '../world.ts'

/**
 * Ids may arrive as numbers or text, so they go through Number or same before use. A missing id
 * becomes NaN, which is falsy and so switches its filter off.
 */
interface Query {
  page?: number
  pageSize?: number
  keyword?: string
  spare_cate_id?: number | string
  cate_id?: number | string
  store_id?: number | string
  user_id?: number | string
  repair_man_id?: number | string
  spare_id?: number | string
  status?: number | string
  network_id?: number | string
  equip_id?: number | string
  product_id?: number | string
  qrcode_param?: string
  select_type?: 'warning'
  spare_warning_status?: number | string
}

/** The catalogue, and the stock by store, engineer and serial number. */
export function stockListHandlers(world: World): Handlers {
  // The handlers keep these very arrays, so a later change to the catalogue shows here only if it
  // is made in place.
  const { spares, categories, stores } = catalogue(world)
  const { ledger } = stock(world)

  // A part must pass all four conditions, and a condition without a value lets everything through.
  // The code must match exactly, while the keyword may occur in any of four columns, in either
  // case.
  function search(query: Query): SpareItem[] {
    const linked = linkedSpares(world, query)
    // A category of 0 or NaN means no category filter. Otherwise isWithin decides, so the category
    // is looked up in the tree and not merely compared.
    const category = Number(query.spare_cate_id ?? query.cate_id)
    const text = (query.keyword ?? '').trim().toLowerCase()
    const code = query.qrcode_param
    return spares.filter(
      ({ id, spare_cate_id, spare_name, param, model, spare_code }) =>
        (!linked || linked.has(id)) &&
        (!category || isWithin(categories, spare_cate_id, category)) &&
        (!code || spare_code === code) &&
        (!text || [spare_name, param, model, spare_code].some(part => part?.toLowerCase().includes(text))),
    )
  }

  const cateName = (id: unknown) => branchOf(categories, id)?.name ?? ''

  // Adds good and damaged pieces separately and rounds once, after adding. Two stores with 2 good
  // and 1 damaged, and 3 good and 0 damaged, give stock 5 and huaijian_stock 1. Without places,
  // both sums start and end at 0.
  function stockOf(places: Place[], spare: number) {
    const held = places.map(place => ledger.held(place, spare))
    const sum = (condition: 'good' | 'damaged') => rounded(held.reduce((all, one) => all + one[condition], 0))
    return { stock: sum('good'), huaijian_stock: sum('damaged') }
  }

  // Damaged pieces count too, so a part with 0 good and 1 damaged still appears in the lists.
  function isHeld(place: Place, spare: number) {
    const { good, damaged } = ledger.held(place, spare)
    return !!good || !!damaged
  }

  const visibleStores = ({ user }: Member, network?: unknown) =>
    stores.filter(({ network_id }) => {
      // This test comes first so that a dealer's member can't reach another network's stores by
      // sending its id.
      if (user.network_id) return network_id === user.network_id
      // Only a missing or empty network means all stores; a 0 is compared like any other id.
      return network === undefined || network === '' || same(network_id, network)
    })
  // The return type keeps the template a Place; without it, the result would be a list of plain
  // strings.
  const placesOf = (list: { id: number }[]) => list.map(({ id }): Place => `store:${id}`)

  /** A spare part with its stock in one store, or in all. */
  const spareRow =
    (member: Member, { store_id, network_id }: Query = {}) =>
    (spare: SpareItem) => ({
      ...spare,
      cate_name: cateName(spare.spare_cate_id),
      ...stockOf(
        Number(store_id) > 0 ? [`store:${Number(store_id)}`] : placesOf(visibleStores(member, network_id)),
        spare.id,
      ),
    })

  /** The catalogue, or a dealer's spare parts. */
  const catalogueRows = (member: Member, query: Query) => {
    // Undefined, unlike an empty list, means no restriction. A dealer's member who sends no
    // network_id therefore sees the whole catalogue, with quantities from their own stores.
    const ofDealer = Number(query.network_id) > 0 ? placesOf(visibleStores(member, query.network_id)) : undefined
    const found = search(query).filter(({ id }) => !ofDealer || ofDealer.some(place => isHeld(place, id)))
    // The total is taken before paging, and quantities are worked out just for the rows of the
    // page.
    return { list: pageOf(found, query).map(spareRow(member, query)), total: found.length }
  }

  // Here the quantities decide which rows stay, so they are computed for every match before
  // paging. With yujing 5, a stock of 4 is listed and a stock of 5 isn't. The default state 1 is
  // filled in before the status filter, so parts without a recorded state are found under 1.
  function lowStockRows(member: Member, query: Query) {
    const states = warningStates(world)
    const found = search(query)
      .map(spareRow(member, query))
      .filter(({ stock, yujing }) => stock < Number(yujing))
      .map(spare => ({ ...spare, spare_warning_status: states.get(spare.id) ?? 1 }))
      .filter(one => !query.spare_warning_status || same(one.spare_warning_status, query.spare_warning_status))
    return { list: pageOf(found, query), total: found.length }
  }

  /** A row for each spare part in each store that has any; for a single spare part, in every store. */
  function storeRows(query: Query, member: Member) {
    // The store is picked from the visible ones, so the id of a store the member can't see gives
    // no rows.
    const chosen = visibleStores(member, query.network_id).filter(
      ({ id }) => !Number(query.store_id) || same(id, query.store_id),
    )
    const found = search(query)
      .filter(({ id }) => !query.spare_id || same(id, query.spare_id))
      .flatMap(spare =>
        chosen.flatMap(store => {
          const held = stockOf([`store:${store.id}`], spare.id)
          // An empty array makes flatMap drop the pair. A query for one part keeps its stores with
          // zeros.
          return held.stock || held.huaijian_stock || query.spare_id ? [{ spare, store, held }] : []
        }),
      )
    // The row id replaces the part's own, since one part can fill several rows: part 12 in store 3
    // gets 1203. The ids stay distinct while store ids are below 100.
    const list = pageOf(found, query).map(({ spare, store, held }): StoreStock => ({
      ...spare,
      ...held,
      id: spare.id * 100 + store.id,
      spare_id: spare.id,
      store_id: store.id,
      store_name: store.name,
    }))
    return { list, total: found.length }
  }

  // The id combines part and user, as in 12007 for part 12 and user 7, and stays distinct while
  // user ids are below 1000.
  function ownRows(query: Query, user_id: number): { list: OwnStock[]; total: number } {
    const place: Place = `user:${user_id}`
    const found = search(query).filter(({ id }) => isHeld(place, id))
    const list = pageOf(found, query).map((spare): OwnStock => ({
      id: spare.id * 1000 + user_id,
      spare_id: spare.id,
      user_id,
      spare,
      sale_price: spare.sale_price,
      ...stockOf([place], spare.id),
      user: { name: userName(world, user_id) },
    }))
    return { list, total: found.length }
  }

  const engineers = ({ user }: Member) =>
    world.accounts.filter(
      account => isEngineer(account) && (!user.network_id || account.user.network_id === user.network_id),
    )

  // Calls stockOf for one part at a time, then adds over the parts; storeless engineers with
  // nothing in hand get zeros.
  function totals({ user: { id, name, mobile } }: Account) {
    const place: Place = `user:${id}`
    const held = ledger.sparesAt(place).map(spare => stockOf([place], spare))
    const sum = (key: 'stock' | 'huaijian_stock') => rounded(held.reduce((all, one) => all + one[key], 0))
    return { id, name, mobile, stock: sum('stock'), huaijian_stock: sum('huaijian_stock') }
  }

  // Splits `store:3` into kind and id. Spreading false adds nothing, so a record has store keys or
  // user keys, and a piece that is `outside` has neither.
  function record({ number, photo = '', place }: Piece & { place: Place }): SerialRecord {
    const [kind, id] = place.split(':')
    return {
      serial_num: number,
      img: photo,
      ...(kind === 'store' && { store_id: Number(id), store_name: placeName(world, place) }),
      ...(kind === 'user' && { user_id: Number(id), user_name: userName(world, id) }),
    }
  }

  return {
    'api/repair/spare/detail'({ id, user_id }: { id: number; user_id?: number }, member) {
      const spare = spareOf(world, id)
      const linked = listOf(spare.store_ids)
      // A dealer's member sees all stores of their network; others see just the stores linked to
      // the part.
      const shownStores = visibleStores(member).filter(
        one => member.user.network_id || linked.some(id => same(id, one.id)),
      )
      return {
        ...spareRow(member, { network_id: member.user.network_id })(spare),
        product_list: products(world)
          .filter(({ spare_ids }) => spare_ids.some(one => same(one, spare.id)))
          .map(({ id, name }) => ({ id, name })),
        // With a `user_id`, `stock` is that engineer's.
        ...(user_id && { stock: ledger.held(`user:${user_id}`, spare.id).good }),
        store_stash: shownStores.map(({ id, name, address }) => {
          const { good, damaged } = ledger.held(`store:${id}`, spare.id)
          return { name, address, storenum: `CK0${id}`, liangpin_num: good, huaijian_num: damaged }
        }),
      }
    },
    'api/repair/sparemsg/spare_list': (query: Query, member) =>
      query.select_type === 'warning' ? lowStockRows(member, query) : catalogueRows(member, query),
    'api/repair/spare/spareAll': (query: Query, member) => catalogueRows(member, query),

    'api/merchant_store/merchantstore/index'(query: Query & { name?: string }, member) {
      const text = query.keyword ?? query.name ?? ''
      const found = visibleStores(member, query.network_id).filter(({ name }) => name.includes(text))
      const list = pageOf(found, query).map(store => {
        // Adds over the parts held in this store, and runs only for stores on the page.
        const held = ledger.sparesAt(`store:${store.id}`).map(spare => ledger.held(`store:${store.id}`, spare))
        return {
          ...store,
          liangpin_num: rounded(held.reduce((sum, { good }) => sum + good, 0)),
          huaijian_num: rounded(held.reduce((sum, { damaged }) => sum + damaged, 0)),
        }
      })
      return { list, total: found.length }
    },
    'api/repair/spare/index': storeRows,
    'api/repair/spare/indexgoods': storeRows,
    'api/repair/spare/staffindexgoods': storeRows,

    'api/repair/spare/my_stock_list': (query: Query, member) =>
      ownRows(query, Number(query.repair_man_id) || member.user.id),
    'api/repair/spare/user_stock_list': (query: Query) => ownRows(query, Number(query.user_id)),
    'api/repair/spare/user_sparemsg'(query: Query, member) {
      const found = engineers(member).filter(({ user }) => user.name.includes(query.keyword ?? ''))
      return { list: pageOf(found, query).map(totals), total: found.length }
    },

    'api/repair/spare_serial_num/index'(query: Query) {
      const { spare_id, keyword = '', status = '', store_id, user_id } = query
      // If both ids are sent, the engineer wins over the store.
      const place = Number(user_id) ? `user:${user_id}` : Number(store_id) > 0 ? `store:${store_id}` : undefined
      // Status 0 selects good pieces and any other value damaged ones. The comparison with empty
      // text, rather than a test for truth, lets the number 0 work as a filter.
      const found = stock(world)
        .ledger.pieces(Number(spare_id))
        .filter(
          piece =>
            piece.number.toLowerCase().includes(keyword.trim().toLowerCase()) &&
            (!place || piece.place === place) &&
            (String(status) === '' || piece.condition === (same(status, 0) ? 'good' : 'damaged')),
        )
      return { list: pageOf(found, query).map(record), total: found.length }
    },
    'api/repair/spare_serial_num/find_serial_num'({ spare_id, serial_num }: { spare_id: number; serial_num: string }) {
      // Needs the exact number, including case, and looks only among the pieces of the given part.
      const piece = ledger.pieces(Number(spare_id)).find(({ number }) => number === serial_num)
      if (!piece) throw new Refusal('该物料序列号不存在')
      return record(piece)
    },
  }
}
