/*
 * Keeps the catalogue of spare parts and the stores of a world, changing the arrays from
 * `catalogue` in place. Spare parts are added and edited through a general table with extra
 * checks; the handlers here take the product links out of the request first and set them after the
 * table has accepted the rest. Stores have no table: their handlers check the right, the store and
 * its name themselves. Whatever is not allowed is thrown as a refusal.
 */
import type { SpareItem } from '../../src/api/endpoints/spare'
import { required, self, system } from '../fields.ts'
import { may } from '../people.ts'
import { products } from '../products/products.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { catalogue } from './spares.ts'
import { stock } from './stock.ts'
import { table } from '../tables.ts'
import { freeCode, listOf, nextId, perWorld, same } from '../tools.ts'
import { treeHandlers } from '../trees.ts'
import type { Member, World } from '../world.ts'

/**
 * Used both by the table and as the answer of `spare_field/index`, so a change here affects both.
 */
const spareFields = [
  system('spare_name', '物料名称', 'text', { ...required, byte_limit: 60 }),
  system('spare_cate_id', '物料分类', 'select', required),
  system('spare_code', '物料编号', 'text', { ...required, byte_limit: 30 }),
  system('img', '物料图片', 'image'),
  system('brand', '品牌', 'text'),
  system('param', '规格', 'text'),
  system('model', '型号', 'text'),
  system('unit', '单位', 'text'),
  system('money', '成本价格', 'decimal'),
  system('sale_price', '总造价', 'decimal', required),
  system('yujing', '库存预警', 'number', { fieldContent: '良品总库存低于此数时提醒仓库补货' }),
  system('store_ids', '关联仓库', 'select'),
  system('is_open_spare_strict', '严密模式', 'radio', { fieldContent: '开启后每一件都要登记序列号' }),
  system('is_recycle', '回收旧件', 'radio'),
  self('baozhiqi', '是否有保质期', 'radio', {
    value: '有,没有',
    defaultValue: '没有',
    rules: [[self('baozhi_yue', '保质期（月）', 'number', required)], []],
  }),
]

/** The decisions about low stock, by spare part: 2 handled, 3 ignored. */
export const warningStates = perWorld(() => new Map<number, 2 | 3>([[40, 2]]))

/**
 * `product_ids` is not a field of the spare part, so it must not reach the table.
 */
type SentSpare = SpareItem & { product_ids?: unknown[] }

interface Store {
  id: number
  name: string
  address: string
}

/** Editing the catalogue of spare parts, its categories, and the stores. */
export function catalogueHandlers(world: World): Handlers {
  const { spares, categories, stores } = catalogue(world)
  const path = 'api/repair/sparemsg'
  const family = table<SpareItem>(world, path, {
    rows: spares,
    module: 'spare',
    fields: spareFields,
    defaults: { store_ids: '', img: [] },
    check(sent, { user }, row) {
      if (user.network_id) throw new Refusal('经销商不能维护总部物料')
      // The edited row may keep its own code. Without a row, the code is compared with all spare
      // parts.
      if (spares.some(one => one.id !== row?.id && one.spare_code === sent.spare_code))
        throw new Refusal(`物料编号“${sent.spare_code}”已存在`)
      // Stores are kept as one text with commas, such as "1,3". If none were sent, the field stays
      // undefined instead of becoming an empty text.
      if (sent.store_ids !== undefined) sent.store_ids = listOf(sent.store_ids).join(',')
    },
  })

  /** Links a spare part to products, which store the links. Without `product_ids`, nothing changes. */
  function link(spare_id: number, product_ids?: unknown[]) {
    // An empty list is different from a missing one: it removes the part from all products.
    for (const product of product_ids ? products(world) : []) {
      // The part is taken out first, so it can't be in the list twice. With `[4, 7]` and part 7,
      // this leaves `[4]`; a chosen product gets `[4, 7]` again.
      const others = product.spare_ids.filter(id => !same(id, spare_id))
      product.spare_ids = product_ids!.some(id => same(id, product.id)) ? [...others, spare_id] : others
    }
  }

  const requireRight = (member: Member, code: string) => {
    if (!may(member, 'spare', code)) throw new Refusal('您没有此操作的权限')
  }
  // Returns the stored object itself, so that editing can change it directly.
  function findStore(id: unknown) {
    const store = stores.find(one => same(one.id, id))
    if (!store) throw new Refusal('仓库不存在或已被删除')
    return store
  }
  /** Refuses an empty or taken name. */
  function checkedName({ id, name = '' }: Partial<Store>) {
    if (!name.trim()) throw new Refusal('请输入仓库名称')
    // When a store is edited, its own name doesn't count as taken.
    if (stores.some(one => one.name === name.trim() && !same(one.id, id ?? 0))) throw new Refusal('仓库名称已存在')
    return name.trim()
  }
  const storePath = 'api/merchant_store/merchantstore'

  return {
    ...treeHandlers('api/repair/spare_category', 'spare', categories, id =>
      spares.some(({ spare_cate_id }) => same(spare_cate_id, id)),
    ),
    [`${path}/add_post`]({ product_ids, ...sent }: SentSpare, member) {
      // If the table refuses, this throws and no link changes.
      const answer = family[`${path}/add_post`](sent as never, member)
      // Relies on the table putting a new row at the front of `spares`.
      link(spares[0].id, product_ids)
      return answer
    },
    [`${path}/edit_post`]({ product_ids, ...sent }: SentSpare, member) {
      const answer = family[`${path}/edit_post`](sent as never, member)
      link(sent.id, product_ids)
      return answer
    },
    [`${path}/get_spare_code`]: () => freeCode(spares, 'spare_code', 'WL', 1001),
    'api/repair/spare_field/index': () => ({ list: spareFields }),
    [`${path}/update_spare_msg`]({ ids, spare_warning_status }: { ids: number[]; spare_warning_status: 2 | 3 }) {
      // The map's keys are numbers, so "40" would be a different key from 40. A later decision
      // replaces the earlier one.
      for (const id of ids) warningStates(world).set(Number(id), spare_warning_status)
      return new Success('已忽略')
    },

    [`${storePath}/addpost`](sent: Store, member) {
      requireRight(member, 'add_storage')
      const id = nextId(stores)
      // The name is checked while the new store is put together, so a refused name adds nothing.
      stores.push({
        id,
        name: checkedName(sent),
        address: sent.address ?? '',
        default: 0,
        network_id: member.user.network_id,
      })
      return new Success('添加成功')
    },
    [`${storePath}/editpost`](sent: Store, member) {
      requireRight(member, 'edit_storage')
      // Both the store and the name are checked before anything is assigned. A missing address
      // empties the old one.
      Object.assign(findStore(sent.id), { name: checkedName(sent), address: sent.address ?? '' })
      return new Success('修改成功')
    },
    [`${storePath}/delete`]({ id }: Store, member) {
      requireRight(member, 'delete_storage')
      const store = findStore(id)
      if (store.default) throw new Refusal('默认仓库不能删除')
      const { ledger } = stock(world)
      // `sparesAt` also gives spares that the store once had, so the quantities must be looked up.
      const held = ledger.sparesAt(`store:${store.id}`).map(spare => ledger.held(`store:${store.id}`, spare))
      // Any quantity but 0 counts, damaged parts and negative stock included: `{ good: 0, damaged:
      // 2 }` keeps the store from being deleted.
      if (held.some(({ good, damaged }) => good || damaged)) throw new Refusal('仓库还有库存，不能删除')
      stores.splice(stores.indexOf(store), 1)
      return new Success('删除成功')
    },
  }
}
