/*
 * Answers the requests for the choices behind order forms: order types, the fields of their steps,
 * fault types, tags and channels. The handlers read constants of the demo company and change
 * nothing, so a reply doesn't depend on who asks or on earlier calls.
 */
import type { OrderField, OrderType } from '../src/api/endpoints/order'
import { channels, faultTypes, orderTags } from './company.ts'
import { approvalFields, orderFields, receiptFields } from './fields.ts'
import { fieldsOf, orderTypes } from './orderTypes.ts'
import { type Handlers, Refusal } from './server.ts'
import { same } from './tools.ts'

/** Work-order types with their steps and fields, fault types, tags and purchase channels. */
export function dictionaryHandlers(): Handlers {
  return {
    'api/repair/repair_gdlx/repair_gdlx_list': (): OrderType[] =>
      orderTypes.map(({ id, name, img, gdlx_node_list, order_basics_set }) => ({
        ...{ id, name, img, gdlx_node_list, order_basics_set },
      })),
    'api/repair/repair_gdlx/detail'({ id }: { id: number }) {
      // `same` compares the ids, and an unknown one is refused instead of answered with nothing.
      const type = orderTypes.find(one => same(one.id, id))
      if (!type) throw new Refusal('订单类型不存在')
      return type
    },
    'api/repair/repair_gdlx_process/get_node_field': ({ true_id, node_id }: Record<string, string>) =>
      fieldsOf[true_id || node_id] ?? [],
    'api/work_flow/work_flow_field/get_node_field': () => approvalFields,
    'api/repair/repair_gzlx/index'({ all_level, gdlx_id }: { all_level?: number; gdlx_id?: number }) {
      const tree = faultTypes.filter(({ id }) => !gdlx_id || same(id, gdlx_id))
      // With `all_level`, the tree becomes one flat list: a parent without its `children`, then
      // those children. The filter above looks at top-level ids only, so a child's id finds
      // nothing.
      return { list: all_level ? tree.flatMap(({ children, ...parent }) => [parent, ...children]) : tree }
    },
    'api/repair/repair_order_excel/get_repair_field': (): OrderField[] =>
      [...orderFields, ...receiptFields].map(({ fieldName, name, defType }) => ({
        ...{ field: fieldName, field_name: name, defType },
      })),
    'api/repair/repair_bqlx/repair_bqlx_list': () => orderTags,
    'api/repair/install_order/repair_channel_list': () => channels,
  }
}
