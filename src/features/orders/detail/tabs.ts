/*
 * Lists the tabs of an order's page and picks those that apply to a given order. Acceptance orders
 * get a fixed list of their own; for others, the settings of the order type remove tabs by key.
 */
import type { Component } from 'vue'
import type { Order } from '@/api/endpoints/order_detail'
import { isShown } from '@/ui/forms/definition'
import AcceptanceInfo from './AcceptanceInfo.vue'
import AcceptanceItems from './AcceptanceItems.vue'
import OrderApprovals from './OrderApprovals.vue'
import OrderCharges from './OrderCharges.vue'
import OrderEvaluations from './OrderEvaluations.vue'
import OrderFlow from './OrderFlow.vue'
import OrderInfo from './OrderInfo.vue'
import OrderMessages from './OrderMessages.vue'
import OrderProgress from './OrderProgress.vue'
import OrderStages from './OrderStages.vue'
import OrderVisits from './OrderVisits.vue'
import ServiceRecords from './ServiceRecords.vue'
import { isAcceptance } from './conditions'

const tab = <Panel extends Component>(key: string, name: string, panel: Panel) => ({ key, name, panel })

/** The keys are the server's, which order types use to hide tabs. */
const orderTabs = [
  tab('xinxi', '订单信息', OrderInfo),
  tab('liucheng', '订单流程', OrderFlow),
  tab('shenpi', '订单审核', OrderApprovals),
  tab('jilu', '维修记录', ServiceRecords),
  tab('huizhi', '订单进度', OrderProgress),
  tab('shoufei', '收费清单', OrderCharges),
  tab('liuyan', '订单留言', OrderMessages),
  tab('shijian', '订单时间轴', OrderStages),
  tab('pingjia', '验收评价', OrderEvaluations),
  tab('huifang', '回访记录', OrderVisits),
]

/**
 * Shares some keys with the list above, but `xinxi` leads to another panel here, so a key alone
 * doesn't identify a panel.
 */
const acceptanceTabs = [
  tab('yanshou', '验收维修项目', AcceptanceItems),
  tab('shijian', '订单时间轴', OrderStages),
  tab('xinxi', '订单信息', AcceptanceInfo),
  tab('liucheng', '订单流程', OrderFlow),
]

/** The tabs of an order. Its type can hide some; those of an acceptance order are always shown. */
export function tabsOf(order: Order) {
  if (isAcceptance(order)) return acceptanceTabs
  // Names the tabs to remove, not those to keep. If the settings hold just a hidden `huifang`, the
  // other nine tabs stay. If the type or its settings are missing, the list is empty and all ten
  // are shown.
  const hidden = order.gdlx?.tabs_app_set?.filter(field => !isShown(field)).map(({ fieldName }) => fieldName) ?? []
  return orderTabs.filter(({ key }) => !hidden.includes(key))
}
