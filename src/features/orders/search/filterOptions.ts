import { type ShallowRef, shallowReactive } from 'vue'
import { cached } from '@/api/cached'
import { get_gdlx_list, get_gzlx_list, get_repair_field, type OrderField, repair_man_list } from '@/api/endpoints/order'
import { stored } from '@/api/stored'
import { enabledMarks, marks } from '@/features/orders/card/cardSettings'
import type { FilterOptions } from './controls'
import type { Criteria } from './criteria'

const types = cached(get_gdlx_list)
const faults = cached(() => get_gzlx_list({ all_level: 1 }))
const fields = cached(get_repair_field)

type Engineer = FilterOptions['engineers'][number]
/**
 * Engineers chosen on other pages. The list of engineers may lack them, as it has only the first 99. Another user must
 * not see them, so each is kept with the login.
 */
const remembered = shallowReactive(new Map<Engineer['id'], { engineer: Engineer; login?: string }>())
export const rememberEngineer = (engineer: Engineer) =>
  void remembered.set(engineer.id, { engineer, login: stored.user_token })

/** Engineers by dealer; 0 stands for all engineers. */
const engineers: Record<number, () => ShallowRef<{ list: FilterOptions['engineers'] } | undefined>> = {}
const engineersOf = (network: number) =>
  (engineers[network] ??= cached(() =>
    repair_man_list({ page: 1, pageSize: 99, user_all: 1, ...(network && { network_id: network }) }),
  ))()

const systemFields = {
  channel: '购买渠道',
  remark: '备注',
  repair_content: '回执内容',
  visit_content: '回访概述',
  suggest: '客户建议',
  comment_content: '评价内容',
}
const system = Object.entries(systemFields).map(([id, name]) => ({ id, name }))

/** The company's own fields, each name once. */
function customFields(fields: OrderField[]) {
  const names = new Map<string, string>()
  for (const { defType, field, field_name } of fields)
    if (defType !== 'system' && !names.has(field_name)) names.set(field_name, field)
  return [...names].map(([name, id]) => ({ id, name }))
}

/** The company's options for the filters, loaded on first use. `network`: only the engineers of this dealer. */
export const filterOptions = (criteria: () => Criteria, network = 0): FilterOptions => ({
  get types() {
    return types().value ?? []
  },
  get nodes() {
    return types().value?.find(({ id }) => id === criteria().gdlx)?.gdlx_node_list ?? []
  },
  get faults() {
    return faults().value?.list ?? []
  },
  get engineers() {
    const list = engineersOf(network).value?.list ?? []
    const missing = [...remembered.values()].filter(
      ({ engineer, login }) => login === stored.user_token && !list.some(({ id }) => id === engineer.id),
    )
    return [...list, ...missing.map(({ engineer }) => engineer)]
  },
  /** All marks if the server has no settings for them. */
  get marks() {
    return (stored.abnormal_order_state ? enabledMarks() : marks).map(({ name }) => ({ id: name, name }))
  },
  fields: {
    system,
    get self() {
      return customFields(fields().value ?? [])
    },
  },
})
