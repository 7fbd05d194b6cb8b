import type { Message } from '@/api/endpoints/home'
import { shortMoment } from '@/ui/moments'
import { kindOf } from './routes'

/** The texts of a message. */
interface Row {
  title?: string
  lines: (string | undefined)[]
}

/** The titles of order messages, by their `order_type`. */
const orderTitles: Record<string, string> = {
  1: '订单取消审核结果',
  2: '回执订单审核结果',
  3: '报价审核',
  4: '支付审核',
  6: '订单节点审核',
}

/** The texts of messages by kind. A message without `content` gets a fixed text. */
const kinds: Record<string, (message: Message) => Row | undefined> = {
  1: ({ order_type, content }) => ({
    title: orderTitles[String(order_type)],
    lines: [content || `您提交的订单${order_type === 1 ? '取消' : '回执'}已有审核结果，请尽快点击查看。`],
  }),
  2: ({ customer_name, customer, des, content }) => ({
    title: customer_name,
    lines: [des, content || `客户：${customer?.customer_name ?? ''}，已到期，请及时处理`],
  }),
  3: ({ depart_name, des, content }) => ({
    title: depart_name,
    lines: [des, content || `部门：${depart_name ?? ''}，即将到期，请及时处理`],
  }),
  4: ({ equip_name, equip, des, content }) => ({
    title: equip_name,
    lines: [des, content || `维修项目：${equip?.equip_name ?? ''}，已到期，请及时处理`],
  }),
  5: ({ knowledge, content, create_time }) => ({
    title: `知识库：${knowledge?.knowledge_title ?? ''}`,
    lines: [content || `发布时间：${shortMoment(create_time)}`],
  }),
  6: ({ notice, content, create_time }) => ({
    title: `公告：${notice?.notice_title ?? ''}`,
    lines: [content || `发布时间：${shortMoment(create_time)}`],
  }),
  '7/4': ({ content, create_time }) => ({ title: content, lines: [`通知时间：${shortMoment(create_time)}`] }),
  '7/6': ({ spare, create_time }) => ({
    title: `库存预警：${spare?.spare_name ?? ''}，物料库存不足，请及时处理`,
    lines: [`通知时间：${shortMoment(create_time)}`],
  }),
  8: ({ contract, content, create_time }) =>
    contract && {
      title: content || `合同名称：${contract.contract_name ?? ''}，即将到期，请及时查看`,
      lines: [`合同时间：${shortMoment(create_time)}`],
    },
  9: ({ notice_type, content }) => (notice_type === 8 ? { lines: [content] } : undefined),
}

/** Returns the texts of a message; undefined for unknown kinds. */
export const rowOf = (message: Message) => kinds[kindOf(message)]?.(message)

/**
 * Returns a message in one line. For orders, customers, departments and machines, the last line says more than the
 * title.
 */
export function textOf(message: Message) {
  const row = rowOf(message)
  return message.content || (Number(message.type) < 5 ? row?.lines.at(-1) : row?.title)
}
