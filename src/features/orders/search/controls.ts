/*
 * Describes the order filters as data and derives from it what is selected, what a tap changes and
 * how active filters read as text. A control names the criterion it edits, and its options are
 * either fixed here or taken by name from the company's lists when needed. The functions take the
 * criteria or a value and return a new one without changing what they were given. The order of
 * `controls` decides the order of the panel as well as that of the texts.
 */
import type { Id } from '@/api/id'
import { isSet } from '@/ui/records/filter'
import type { Criteria, Search } from './criteria'

/**
 * The id is the value stored in the criteria, while the name is only shown.
 */
export interface Option {
  id: Id | boolean
  name: string
}

/** The company's options for the filters. */
export interface FilterOptions {
  types: Option[]
  /** The steps of the chosen type. */
  nodes: Option[]
  faults: Option[]
  marks: Option[]
  engineers: Option[]
  /** Order fields, by the kind of search. */
  fields: Record<string, Option[]>
}

/** The options of a control, or the name of the company's. */
type Options = Option[] | Exclude<keyof FilterOptions, 'fields'>

/** `one`: exactly one option, `orNone`: a second tap clears it, `many`: any number of options. */
type Choose = 'one' | 'orNone' | 'many'

/**
 * `kind` decides which further properties exist. Only 'choice' and 'pick' have `options`, which
 * `textsOf` relies on to tell them apart.
 */
export type Control = { name: keyof Criteria; title: string } & (
  | { kind: 'choice'; choose: Choose; options: Options }
  /** A choice from a long list. */
  | { kind: 'pick'; options: Options }
  | { kind: 'text' | 'days' }
  | { kind: 'search'; kinds: Record<string, string> }
)

function choice(
  name: keyof Criteria,
  title: string,
  options: Record<string, Option['id']> | Exclude<Options, Option[]>,
  choose: Choose = 'one',
): Control {
  // A string is kept as the name of a company list. A record turns into options in its written
  // order, so { 高: 3 } becomes { id: 3, name: '高' }.
  const optionList = typeof options === 'string' ? options : Object.entries(options).map(([name, id]) => ({ id, name }))
  return { kind: 'choice', name, title, choose, options: optionList }
}

/**
 * The empty id makes the first option appear chosen while the criterion is unset, since `isChosen`
 * reads undefined as ''. The other ids are the names of query parameters: 'my_order' is sent as
 * my_order: 1.
 */
const classes = { 全部: '', 维修计划订单: 'is_fuwu_order', 验收订单: 'is_xunjian_order', 我的订单: 'my_order' }

/**
 * These ids are names of query parameters, too, so one criterion can stand for different
 * parameters.
 */
const reviews = {
  取消审核中: 'cancel_order_status',
  回执审核中: 'receipt_shenhe',
  暂停审核中: 'zanting_shenhe',
  回访审核中: 'huifang_shenhe',
}

/** The filter panel, from top to bottom. */
export const controls: Control[] = [
  choice('orderCate', '', classes),
  choice('gdlx', '订单类型', 'types', 'orNone'),
  choice('cur_node_ids', '订单节点', 'nodes', 'many'),
  choice('gzlx', '维修问题类型', 'faults'),
  choice('priority', '优先级', { 高: 3, 中: 2, 低: 1 }),
  choice('is_remote_solve', '维修方式', { 上门维修: 0, 远程维修: 1 }, 'many'),
  choice('review', '审核中', reviews, 'orNone'),
  choice('is_return_visit', '回访', { 待回访: 2, 已回访: 1 }),
  choice('is_comments', '评价状态', { 已评价: 1, 待评价: 2 }),
  choice('dueStep', '订单部分状态', { 待报价: 'is_offer', 待预约: 'is_appointment', 待检测: 'is_check' }),
  choice('is_pay', '支付状态', { 待支付: 2, 部分支付: 3, 已支付: 1 }),
  choice('is_jiesuan', '订单是否结算', { 未结算: 0, 已结算: 1 }),
  choice('jiesuan_status', '客户是否结算', { 待对账: 1, 待开票: 2, 待结算: 3, 已结算: 4 }),
  choice('is_staff_settle', '师傅是否结算', { 未结算: 0, 部分结算: 2, 已结算: 1 }),
  choice('is_xietong', '', { 协同订单: true }, 'orNone'),
  choice('marks', '异常标记', 'marks', 'many'),
  { kind: 'text', name: 'product_name', title: '安装产品' },
  { kind: 'text', name: 'equip_name', title: '维修项目名称' },
  { kind: 'text', name: 'equip_code', title: '维修项目编号' },
  { kind: 'text', name: 'customer_name', title: '客户名称' },
  { kind: 'text', name: 'depart_name', title: '部门名称' },
  { kind: 'pick', name: 'repair_man_id', title: '维修人员', options: 'engineers' },
  { kind: 'search', name: 'tag', title: '', kinds: { bqlx_name: '订单标签', cus_tags_name: '客户标签' } },
  { kind: 'text', name: 'author', title: '制单人' },
  { kind: 'pick', name: 'paidan_user_name', title: '派单人', options: 'engineers' },
  { kind: 'pick', name: 'xietong_man_id', title: '协同人员', options: 'engineers' },
  { kind: 'text', name: 'leave_msg', title: '留言内容' },
  { kind: 'search', name: 'field', title: '', kinds: { system: '系统字段', self: '自定义字段' } },
  { kind: 'days', name: 'create_time', title: '提交时间' },
  { kind: 'days', name: 'lastest_dengji_time', title: '维修时间' },
  { kind: 'days', name: 'complete_time', title: '完成时间' },
  { kind: 'days', name: 'yjsm_time', title: '预约时间' },
  { kind: 'days', name: 'fuwu_time', title: '期望维修时间' },
]

/**
 * Looks up a named list at each call, so the current company options are used.
 */
export const optionsOf = (options: Options, companyOptions: FilterOptions) =>
  typeof options === 'string' ? companyOptions[options] : options

/**
 * A single value is compared as text, so '3' matches the id 3, and 0 stays different from an unset
 * value. In a list, the id must be contained with the same type.
 */
export const isChosen = (value: unknown, { id }: Option) =>
  Array.isArray(value) ? value.includes(id) : String(value ?? '') === String(id)

/** Returns the value after a tap on an option. */
export function toggleOption(value: unknown, option: Option, choose: Choose) {
  const { id } = option
  // A second tap changes nothing here; such a filter is cleared with `removeFilter`.
  if (choose === 'one') return id
  const wasChosen = isChosen(value, option)
  if (choose === 'orNone') return wasChosen ? undefined : id
  // An unset value starts as an empty list. Both results are new arrays, so the criteria that hold
  // the old one stay unchanged.
  const list = (value ?? []) as unknown[]
  return wasChosen ? list.filter(other => other !== id) : [...list, id]
}

/**
 * Goes through the controls and not the criteria, so a criterion without a control, such as the
 * keyword, is ignored.
 */
const controlsInUse = (criteria: Criteria) => controls.filter(({ name }) => isSet(criteria[name]))

export const isFiltered = (criteria: Criteria) => controlsInUse(criteria).length > 0

/** Removes a filter. With the order type, the filter for its steps is removed, too. */
export const removeFilter = (criteria: Criteria, name: keyof Criteria): Criteria => ({
  ...criteria,
  [name]: undefined,
  ...(name === 'gdlx' && { cur_node_ids: undefined }),
})

/** The active filters, as short texts for chips. */
export const filterTexts = (criteria: Criteria, companyOptions: FilterOptions) =>
  controlsInUse(criteria).map(control => ({
    name: control.name,
    text: textsOf(control, criteria[control.name], companyOptions).join('：'),
  }))

/**
 * Returns the title and the value as separate parts, which `filterTexts` joins with a colon. A
 * part that would be empty is left out, so no stray colon appears.
 */
function textsOf(control: Control, value: unknown, companyOptions: FilterOptions): string[] {
  // These controls have no title of their own. The name of the chosen field serves as one, else
  // that of the kind: a tag of kind 'cus_tags_name' gives ['客户标签', '大客户'].
  if (control.kind === 'search') {
    const { kind, name, value: text } = value as Search
    return [name ?? control.kinds[kind]!, text]
  }
  // An id that matches no option adds no text. Values without options are made a list, so a single
  // text and a pair of days are handled alike.
  const texts =
    'options' in control
      ? optionsOf(control.options, companyOptions).flatMap(option => (isChosen(value, option) ? option.name : []))
      : [value].flat()
  // The filter drops an empty title or text: is_xietong has no title and gives just '协同订单', while
  // an unknown engineer leaves only the title.
  return [control.title, texts.join(control.kind === 'days' ? ' 至 ' : '、')].filter(Boolean)
}
