/*
 * Answers requests for the choices used in orders. Order types and fields are read from shared
 * constants, while fault types, tags and channels come from `dictionaries`, which holds copies
 * made for a world. Handlers that add entries check the name first and then change those lists in
 * place, so that later requests find the additions.
 */
import type { FaultType, OrderField, OrderType } from '../../src/api/endpoints/order'
import { channels, faultTypes, orderTags, type Trade } from '../company.ts'
import { orderFields, receiptFields } from '../fields.ts'
import { fieldsOf, orderTypes, tradeOf } from '../orders/orderTypes.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { table } from '../tables.ts'
import { listOf, nextId, perWorld, same } from '../tools.ts'
import type { World } from '../world.ts'

/** Lists that staff can extend. */
export const dictionaries = perWorld(({ at }) => ({
  faults: structuredClone(faultTypes) as (FaultType & { trade?: Trade })[],
  tags: orderTags.map(tag => ({ ...tag, create_time: at(-300) })),
  channels: channels.map((channel, index) => ({ ...channel, list_order: index })),
}))

/** The tags with these ids, in the format of orders. */
export const tagsOf = (world: World, chosen: unknown) =>
  dictionaries(world)
    .tags.filter(({ id }) => listOf(chosen).some(one => same(one, id)))
    .map(({ id, name, color }) => ({ id, name, color }))

/** A fault type and all types below it. */
export const withDescendants = (type: FaultType): FaultType[] => [
  type,
  ...(type.children ?? []).flatMap(withDescendants),
]

/** Order types with their steps and fields, fault types, tags and purchase channels. */
export function dictionaryHandlers(world: World): Handlers {
  // This `channels` hides the imported constant, so additions go to the world's list.
  const { faults, tags, channels } = dictionaries(world)
  // `known` sets the scope in which a name must be unique. Names are compared after trimming, so
  // callers must store the trimmed name too.
  const checkNewName = (name: string, known: { name: string }[]) => {
    if (!name?.trim()) throw new Refusal('请输入名称')
    if (known.some(one => one.name === name.trim())) throw new Refusal(`“${name.trim()}”已存在`)
  }
  return {
    'api/repair/repair_gdlx/repair_gdlx_list': (): OrderType[] =>
      orderTypes.map(({ id, name, img, gdlx_node_list, order_basics_set }) => ({
        id,
        name,
        img,
        gdlx_node_list,
        order_basics_set,
      })),
    'api/repair/repair_gdlx/detail'({ id }: { id: number }) {
      const type = orderTypes.find(one => same(one.id, id))
      if (!type) throw new Refusal('订单类型不存在')
      return type
    },
    'api/repair/repair_gdlx_process/get_node_field': ({ true_id, node_id }: Record<string, string>) =>
      fieldsOf[true_id || node_id] ?? [],
    'api/repair/repair_gzlx/index'({ all_level, gdlx_id }: { all_level?: number; gdlx_id?: number }) {
      // Without an order type, `trade` is falsy and the filter below keeps all fault types.
      const trade = gdlx_id && tradeOf({ type: Number(gdlx_id) })
      // Top-level fault types added by staff are for all order types.
      const tree = faults.filter(one => !trade || !one.trade || one.trade === trade)
      // The flat form lists a type directly before its descendants and drops `children`; the other
      // form is the nested tree.
      return { list: all_level ? tree.flatMap(withDescendants).map(({ id, name }) => ({ id, name })) : tree }
    },
    'api/repair/repair_gzlx/add_post'({ name, parent_id }: { name: string; parent_id?: number }) {
      // Flattened for two reasons: a parent can be at any depth, and the new id must be unique in
      // the whole tree, not just among siblings.
      const all = faults.flatMap(withDescendants)
      const above = parent_id ? all.find(({ id }) => same(id, parent_id)) : undefined
      // The number 0 counts as no parent, and the type is then added at the top level.
      if (parent_id && !above) throw new Refusal('上级维修问题类型不存在')
      // `??=` attaches the new list to a parent without children. With `??`, the push below would
      // fill a list that isn't part of the tree.
      const siblings = above ? (above.children ??= []) : faults
      checkNewName(name, siblings)
      // Without a `trade`, a new top-level type passes the filter of the index above for every
      // order type. A child follows its top-level type instead.
      siblings.push({ id: nextId(all), name: name.trim(), children: [] })
      return new Success('添加成功')
    },
    'api/repair/repair_order_excel/get_repair_field': (): OrderField[] =>
      [...orderFields, ...receiptFields].map(({ fieldName, name, defType }) => ({
        field: fieldName,
        field_name: name,
        defType,
      })),
    ...table(world, 'api/repair/repair_bqlx', {
      rows: tags,
      search: ['name'],
      // Leaves out the edited row, so that a tag can be saved under its unchanged name. A missing
      // name becomes empty and is refused.
      check: ({ name = '' }, _, row) =>
        checkNewName(
          name,
          tags.filter(tag => tag !== row),
        ),
    }),
    'api/repair/repair_bqlx/repair_bqlx_list': () => tags,
    'api/repair/install_order/repair_channel_list': () =>
      channels.toSorted((one, other) => one.list_order - other.list_order),
    'api/repair/repair_channel/add_post'({ name, list_order }: { name: string; list_order: number }) {
      checkNewName(name, channels)
      // A missing or non-numeric position becomes 0. The channel then comes after the first
      // initial one, which also has 0, because sorting keeps the order of equals.
      channels.push({ id: channels.length + 1, name: name.trim(), list_order: Number(list_order) || 0 })
      return new Success('添加成功')
    },
  }
}
