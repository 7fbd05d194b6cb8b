/*
 * Declares the filter controls for lists of tasks and of records. The team pickers get their
 * choices from a Source, whose all method turns the server's teams into pairs of id and name. Both
 * pickers filter by the team's id and differ only in the label.
 */
import { objectTypes } from '@/api/endpoints/objectTypes'
import { xj_group_all, xj_group_list } from '@/api/endpoints/xunjian_group'
import type { Source } from '@/ui/pickers/pick'
import { choice, type Control } from '@/ui/records/filter'
import { typeNames } from './objects'

const teams: Source = {
  title: '验收班组',
  // Passes the rest of the reply on unchanged, so a failure still reaches the picker; a missing
  // list becomes an empty one.
  async all() {
    const { data, ...reply } = await xj_group_all({})
    return { ...reply, data: (data?.list ?? []).map(team => ({ id: team.id, name: team.merchant_group_name })) }
  },
}

export const teamControl: Control = { kind: 'pick', name: 'group_id', title: '验收班组', source: teams }

/** The filters for lists of tasks, besides their tabs. */
export const taskControls: Control[] = [
  { kind: 'text', name: 'plan_name', title: '验收计划' },
  teamControl,
  { kind: 'text', name: 'object_name', title: '验收对象' },
  { kind: 'days', name: 'xunjian_time', title: '任务时间' },
]

/** Teams, labelled with the names of their members. */
const teamsByMembers: Source = {
  title: '验收班组',
  async all() {
    // This endpoint takes a page and its size; one page of 999 is requested.
    const { data, ...reply } = await xj_group_list({ data: { page: 1, pageSize: 999 } })
    return { ...reply, data: (data?.list ?? []).map(({ id, merchant_names }) => ({ id, name: merchant_names })) }
  },
}

const { point, customer, department, machine, part } = objectTypes
/**
 * Maps each label to its number, such as 客户 to objectTypes.customer. The labels keep the order of
 * the array, so 点位 comes first. A type without a name in typeNames would get the key "undefined".
 */
const types = Object.fromEntries([point, customer, department, machine, part].map(type => [typeNames[type]!, type]))

export const recordControls: Control[] = [
  choice('object_type', '验收类型', types),
  { kind: 'text', name: 'object_name', title: '验收对象' },
  { kind: 'text', name: 'template_name', title: '验收项目' },
  { kind: 'pick', name: 'group_id', title: '验收班组', source: teamsByMembers },
  { kind: 'text', name: 'merchant_user_name', title: '验收人' },
  { kind: 'days', name: 'addtime', title: '验收时间' },
  { kind: 'text', name: 'customer_name', title: '客户名称' },
  { kind: 'text', name: 'equipment_code', title: '维修项目编号' },
  { kind: 'text', name: 'plan_name', title: '验收计划' },
]
