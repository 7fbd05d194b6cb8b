import type { OrderItem } from '@/api/endpoints/order'
import { is } from '@/api/flags'
import type { CardColumn } from '@/api/stored'
import { shortMoment } from '@/ui/moments'
import { readablePhone } from '@/ui/phone'

/** One field on an order card. */
export interface Cell {
  label: string
  text: string
  /** Shown after the text, on one line with its call button. */
  phone?: string
  /** A control beside the text, or a link on it. */
  tool?: 'customer' | 'phone' | 'map' | 'progress' | 'pay'
  /** Stays on one line. */
  clipped?: boolean
}

/** Options of the page that shows the card. */
interface CardExtras {
  showDistance?: boolean
  /** 1: in a settlement statement, which shows the engineer's pay. */
  pageType?: number
}

/** `crowded`: the cell shares its row. A contact's phone number then has no buttons. */
type CellContext = CardExtras & { crowded: boolean }

const column = (title: string, fieldName: string): CardColumn => ({ title, fieldName })

const defaultLayout: CardColumn[][] = [
  [column('', 'trouble_des')],
  [column('订单类型', 'gdlx_name')],
  [column('客户名称', 'custome_name')],
  [column('部门名称', 'depart_name')],
  [column('维修问题类型', 'gzlx_name')],
  [column('提交时间', 'create_time')],
  [column('联系方式', 'contact_mobile')],
  [column('上门地址', 'address_detail')],
  [column('维修人员', 'repair_man_id'), column('协同', 'xietong_man_list')],
]

const joinParts = (...parts: unknown[]) => parts.filter(Boolean).join(' ')
/** Returns the text for a server's value, which counts from 1. */
const textFor = (value: unknown, texts: string[], otherwise = '') => texts[Number(value) - 1] ?? otherwise

type Formatter = (order: OrderItem, extras: CellContext) => Pick<Cell, 'text' | 'phone' | 'tool'>

/** Shows these parts of the address, with the distance if the page asks for it. */
function addressFormatter(...names: ('address' | 'detail')[]): Formatter {
  return (order, { showDistance }) => {
    const parts = names.map(name => order[name]).filter(Boolean)
    const distance = showDistance && !!String(order.distance ?? '') && `(距离：${order.distance}公里)`
    return parts.length ? { text: joinParts(...parts, distance), tool: 'map' } : { text: '' }
  }
}

/** Fields that aren't shown as their plain value. */
const formatters: Record<string, Formatter> = {
  custome_name: order => ({ text: order.custome_name!, tool: 'customer' }),
  contact_mobile: ({ contact, mobile }, { crowded }) => ({
    text: contact ?? '',
    phone: readablePhone(mobile),
    tool: mobile && !crowded ? 'phone' : undefined,
  }),
  mobile: ({ mobile }) => ({ text: '', phone: readablePhone(mobile), tool: 'phone' }),
  address_detail: addressFormatter('address', 'detail'),
  address: addressFormatter('address'),
  detail: addressFormatter('detail'),
  is_free: ({ is_free }) => ({ text: textFor(is_free, ['在保免费', '在保收费', '保外免费', '保外收费']) }),
  is_jiesuan: ({ is_jiesuan }) => ({ text: textFor(is_jiesuan, ['已结算'], '未结算') }),
  jiesuan_user_id: order => ({ text: order.jiesuan_user_name ?? '' }),
  jiesuan_status: ({ jiesuan_status, is_jiesuan }) => ({
    text: textFor(jiesuan_status, ['待对账', '待开票', '待结算'], is(is_jiesuan, 1) ? '已结算' : '待结算'),
  }),
  repair_man_id: order => ({ text: order.repair_man_name ?? '' }),
  gdlx_name: ({ gdlx_name }, { pageType }) => ({ text: gdlx_name!, tool: pageType === 1 ? 'pay' : undefined }),
}

/** Fields that are shown even if empty. */
const shownIfEmpty = ['contact_mobile', 'address_detail', 'is_jiesuan']

/** Returns the cell for a column, or none if it has no value. */
function toCells(
  order: OrderItem,
  { title = '', fieldName = '', fieldType, overflow }: CardColumn,
  extras: CellContext,
) {
  const value = order[fieldName as keyof OrderItem]
  const isEmpty = !value || value === '0' || (Array.isArray(value) && !value.length)
  if (!fieldName || (isEmpty && !shownIfEmpty.includes(fieldName))) return []
  const text = fieldType === 'textarea' ? String(value).replace('\n', '') : String(value)
  return [
    {
      label: title,
      clipped: overflow === 'hidden',
      ...(formatters[fieldName]?.(order, extras) ?? { text: shortMoment(text) }),
    },
  ]
}

/** Returns the rows of a card, in the company's layout. */
export function rowsOf(order: OrderItem, layout?: CardColumn[][], extras: CardExtras = {}): Cell[][] {
  if (is(order.is_xunjian_order, 1)) return acceptanceRows(order)
  return (layout?.length ? layout : defaultLayout)
    .map(columns => {
      const context = { ...extras, crowded: !!columns[1]?.fieldName }
      return columns.flatMap(column => toCells(order, column, context))
    })
    .filter(cells => cells.length)
}

/** The rows of a periodic acceptance order, with progress. */
function acceptanceRows(order: OrderItem): Cell[][] {
  const { custome_name = '', xj_data, equipment_xjcount, equipment_count, description = '' } = order
  const cells: Cell[] = [
    { label: '客户名称', text: custome_name, tool: 'customer' },
    { label: '验收时间', text: shortMoment(xj_data?.xunjian_time) },
    { label: '完成情况', text: `${equipment_xjcount || 0} / ${equipment_count || 0}`, tool: 'progress' },
    { label: '计划名称', text: xj_data?.plan_name ?? '' },
    { label: '验收要求', text: description },
  ]
  return cells.filter(({ text }) => text).map(cell => [cell])
}
