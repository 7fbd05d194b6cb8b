import { get_network_list } from '@/api/endpoints/order'
import {
  bqlxtags_list,
  export_pdf,
  type Order,
  order_to_order,
  print_list,
  tag_choice,
  xietong_edit,
  xietong_list,
} from '@/api/endpoints/order_detail'
import { is } from '@/api/flags'
import { type Reply, succeeded } from '@/api/request'
import { askFirst } from '@/ui/ask'
import { downfile } from '@/ui/media/files'
import type { Action } from '@/ui/records/actions'
import { chooses } from '@/ui/records/choose'
import { refuseChanged } from '@/ui/records/refuseChanged'
import { type Dispatched, showEngineers } from './forms'
import { loadOrder } from './order'

/**
 * Assigns an order to a dealer, or opens the dealer's engineers with `show`. `refuse` returns a refusal if the order
 * can no longer be assigned.
 */
export const assignsToDealer = (
  show: (dealer: number, order: Dispatched) => unknown,
  missing = '请选择经销商',
  refuse?: () => Promise<Reply | undefined>,
) =>
  chooses((order: Dispatched) => ({
    source: {
      title: '选择经销商',
      placeholder: '输入名称搜索',
      pageSize: 999,
      page: (page, keyword) => get_network_list({ page, pageSize: 999, keyword, province: '', city: '', area: '' }),
      note: ({ province, city, area }) => [province, city, area].filter(Boolean).join('/'),
    },
    missing,
    send: async ([dealer]) => (await refuse?.()) ?? order_to_order({ network_id: dealer!.id, order_ids: [order.id] }),
    beside: {
      text: '查看经销商人员',
      go: ([dealer]) => show(dealer!.id, order),
    },
  }))

/** The dealer and the engineer of an order; 0 for none. */
const assigneesOf = ({ network_id, repair_man_id }: Order) => [network_id, repair_man_id].map(id => Number(id ?? 0))

export const chooseDealer: Action<Order>['run'] = (shownOrder, context) => {
  const refuse = () => refuseChanged(shownOrder, () => loadOrder(shownOrder.id), assigneesOf, '经销商或师傅')
  return assignsToDealer((dealer, order) => showEngineers(order, dealer), undefined, refuse)(shownOrder, context)
}

/** Saving replaces all tags, so the order is reloaded to keep those that colleagues have added. */
export const chooseTags: Action<Order>['run'] = async (order, context) => {
  const current = await askFirst(() => loadOrder(order.id))
  if (!current) return
  return chooses(({ id }: Order) => ({
    source: {
      title: '选择标签',
      placeholder: '输入名称搜索',
      pageSize: 15,
      page: (page, keyword) => bqlxtags_list({ data: { page, pageSize: 15, keyword } }),
    },
    many: true,
    chosen: current.tags_list ?? [],
    send: tags => tag_choice({ order_ids: [id], tags_list: tags.map(({ id }) => id) }),
  }))(order, context)
}

/** Chooses coworkers. The server's list marks the order's current ones. */
export const chooseCoworkers: Action<Order>['run'] = async (order, context) => {
  const engineers = await askFirst(() => xietong_list({ id: order.id }))
  if (!engineers) return
  return chooses(({ id: order_id }: Order) => ({
    source: { title: '协同人员', placeholder: '请输入协同人员名称', all: engineers },
    many: true,
    chosen: engineers.filter(({ is_checked }) => is(is_checked, 1)),
    send: chosen => xietong_edit({ order_id, repair_man_ids: chosen.map(({ id }) => id) }),
  }))(order, context)
}

/** Exports an order by one of the company's templates and opens the file. */
export const chooseTemplate = chooses(({ id: order_id, type: gdlx_id, is_xunjian_order: type }: Order) => {
  let url = ''
  return {
    source: {
      title: '打印模板',
      all: () => print_list({ data: { page: 1, pageSize: 100, template_type: 0, gdlx_id, type } }),
    },
    async send([template]) {
      const reply = await export_pdf({ order_id, print_id: template?.id ?? '' })
      if (succeeded(reply)) url = reply.data.url
      return reply
    },
    next: () => downfile(url),
  }
})
