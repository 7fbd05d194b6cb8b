import { type CodeQuery, type CodeTarget, get_qr_data } from '@/api/endpoints/home'
import { codeOnLabel } from '@/api/label'
import type { Route } from '@/navigation/pages'
import { open, type Query } from '@/navigation/stack'
import { readTag } from '@/platform/nfc'
import { scan } from '@/platform/scanner'
import { ask, fetchCovered } from '@/ui/ask'
import { showToast } from '@/ui/toast'

const targets: Partial<Record<string, (found: CodeTarget) => [Route, Query]>> = {
  custome: ({ id }) => ['pages/application/customer/info', { customer_id: id }],
  depart: ({ id, depart_id }) => ['pages/application/customer/info', { customer_id: id, depart_id }],
  equipment: ({ id }) => ['pages/order/order_info', { equip_id: id }],
  spare: ({ id }) => ['pages/application/spare/spare/spare_info/spare_info', { id }],
  equip_part: ({ id }) => ['pages/application/money/unitDetail', { id }],
  xj_location: ({ id }) => ['pages/application/xunjian/point_detail', { id }],
}

/** What a code or a tag stands for. Undefined when the user was told that there is nothing, or has gone on meanwhile. */
export const findTarget = (query: CodeQuery) =>
  fetchCovered(async () => {
    const found = await ask(get_qr_data(query), 'silent')
    if (!found) showToast('未查到相关信息')
    return found
  }, '查询中')

let busy = false

/** Finds what a code or a tag stands for, as the user reads it. */
async function look(read: () => Promise<string | undefined>, query: (text: string) => CodeQuery) {
  if (busy) return
  busy = true
  try {
    const text = await read()
    return text ? await findTarget(query(text)) : undefined
  } finally {
    busy = false
  }
}

export const scanTarget = () => look(scan, text => ({ type: 'scan', qrcode_param: codeOnLabel(text) }))

function openTarget(found?: CodeTarget) {
  const target = found && targets[found.type]?.(found)
  if (target) void open(...target)
  else if (found) showToast('未查到相关信息')
}

/** Lets the user scan a code and opens the page of what it stands for. */
export const usingScan = async () => openTarget(await scanTarget())

/** The same with a tag. Spare parts carry none. */
export async function usingTag() {
  const found = await look(readTag, nfc_id => ({ type: 'nfc', nfc_id }))
  if (found?.type !== 'spare') openTarget(found)
}
