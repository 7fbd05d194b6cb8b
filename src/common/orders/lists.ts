/*
 * Turns server lists, card settings and fixed names into the choices for searching orders. Each
 * server list sits in one shared ref per module, so pages that use the same list share one
 * request. The computed result starts with empty lists and fills in as the answers arrive.
 */
import { computed, type ComputedRef, shallowRef, type ShallowRef } from 'vue'
import { get_gdlx_list, get_gzlx_list, get_repair_field, type OrderField, repair_man_list } from '@/api/order'
import { enabledMarks } from '../cardSettings'
import type { Reply } from '../request'
import { askForUser } from '../session'
import { stored } from '../stored'
import type { Lists } from './controls'
import type { Criteria } from './criteria'

/** What seldom changes: asked for once in each login, and again only after a failure. */
function once<Data>(fetch: () => Promise<Reply<Data>>) {
  const answer = shallowRef<Data>()
  // The token that the answer belongs to. Without a login both sides are undefined, so nothing is
  // asked.
  let login: string | undefined
  return () => {
    const { user_token } = stored
    if (login === user_token) return answer
    login = user_token
    answer.value = undefined
    void askForUser(fetch()).then(data => {
      // A failure frees the slot, so the next call asks again; a newer login's request is left
      // alone.
      if (data) answer.value = data
      else if (login === user_token) login = undefined
    })
    return answer
  }
}

const useTypes = once(get_gdlx_list)
const useFaults = once(() => get_gzlx_list({ all_level: 1 }))
const useFields = once(get_repair_field)

/** Engineers by dealer; the head office has all of them. */
const engineers: Record<number, () => ShallowRef<{ list: Lists['engineers'] } | undefined>> = {}
/**
 * Network 0 spreads to nothing, so no `network_id` is sent.
 */
const useEngineers = (network: number) =>
  (engineers[network] ??= once(() =>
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
function ownFields(fields: OrderField[] = []) {
  const names = new Map<string, string>()
  // The first field of a name wins: ids a and b, both named X, give only a.
  for (const { defType, field, field_name } of fields)
    if (defType !== 'system' && !names.has(field_name)) names.set(field_name, field)
  return [...names].map(([name, id]) => ({ id, name }))
}

/** What the company has to choose from. `network` limits the engineers to those of a dealer. */
export function useOrderLists(criteria: () => Criteria, network = 0): ComputedRef<Lists> {
  // Called outside the computed, so the requests start at once and not on first reading.
  const [types, faults, fields, staff] = [useTypes(), useFaults(), useFields(), useEngineers(network)]
  return computed(() => ({
    types: types.value ?? [],
    nodes: types.value?.find(({ id }) => id === criteria().gdlx)?.gdlx_node_list ?? [],
    faults: faults.value?.list ?? [],
    engineers: staff.value?.list ?? [],
    marks: enabledMarks().map(({ name }) => ({ id: name, name })),
    fields: { system, self: ownFields(fields.value) },
  }))
}
