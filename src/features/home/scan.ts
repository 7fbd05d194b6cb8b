import { type CodeTarget, get_qr_data } from '@/api/endpoints/home'
import type { Route } from '@/navigation/pages'
import { open, type Query } from '@/navigation/stack'
import { scan } from '@/platform/scanner'
import { ask } from '@/ui/ask'
import { showToast, whileBusy } from '@/ui/toast'

const targets: Partial<Record<string, (found: CodeTarget) => [Route, Query]>> = {
  custome: ({ id }) => ['pages/application/customer/info', { customer_id: id }],
  depart: ({ id, depart_id }) => ['pages/application/customer/info', { customer_id: id, depart_id }],
  equipment: ({ id }) => ['pages/order/order_info', { equip_id: id }],
  spare: ({ id }) => ['pages/application/spare/spare/spare_info/spare_info', { id }],
  equip_part: ({ id }) => ['pages/application/money/unitDetail', { id }],
  xj_location: ({ id }) => ['pages/application/xunjian/point_detail', { id }],
}

/** The company's own codes are addresses; what stands behind the last marker names the thing. */
const named = (text: string) => text.replace(/.*customer\/index\/index\//, '')

let scanning = false

/** Lets the user scan a code and opens the page of what it stands for. */
export async function usingScan() {
  if (scanning) return
  scanning = true
  try {
    const text = await scan()
    if (!text) return
    const lookup = get_qr_data({ type: 'scan', qrcode_param: named(text) })
    const found = await whileBusy('查询中', ask(lookup, 'silent'))
    const target = found && targets[found.type]?.(found)
    if (target) void open(...target)
    else showToast('未查到相关信息')
  } finally {
    scanning = false
  }
}
