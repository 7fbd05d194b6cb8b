import { type CodeQuery, type CodeTarget, get_qr_data } from '@/api/endpoints/home'
import { codeOnLabel } from '@/api/label'
import type { Route } from '@/navigation/pages'
import { open, type Query } from '@/navigation/stack'
import { readTag } from '@/platform/nfc'
import { scan } from '@/platform/scanner'
import { ask, fetchWithLoading } from '@/ui/ask'
import { showToast } from '@/ui/toast'

const pages: Partial<Record<string, (target: CodeTarget) => [Route, Query]>> = {
  custome: ({ id }) => ['pages/application/customer/info', { customer_id: id }],
  depart: ({ id, depart_id }) => ['pages/application/customer/info', { customer_id: id, depart_id }],
  equipment: ({ id }) => ['pages/order/order_info', { equip_id: id }],
  spare: ({ id }) => ['pages/application/spare/spare/spare_info/spare_info', { id }],
  equip_part: ({ id }) => ['pages/application/money/unitDetail', { id }],
  xj_location: ({ id }) => ['pages/application/xunjian/point_detail', { id }],
}

/**
 * Finds the record of a code or tag. If there is none, the user is told. Undefined then, and if the user has moved on.
 */
export const findTarget = (query: CodeQuery) =>
  fetchWithLoading(async () => {
    const target = await ask(get_qr_data(query), 'silent')
    if (!target) showToast('未查到相关信息')
    return target
  }, '查询中')

let busy = false

/** Reads a code or tag, and finds its record. */
async function readTarget(read: () => Promise<string | undefined>, query: (text: string) => CodeQuery) {
  if (busy) return
  busy = true
  try {
    const text = await read()
    return text ? await findTarget(query(text)) : undefined
  } finally {
    busy = false
  }
}

export const scanTarget = () => readTarget(scan, text => ({ type: 'scan', qrcode_param: codeOnLabel(text) }))

function openTarget(target?: CodeTarget) {
  const page = target && pages[target.type]?.(target)
  if (page) void open(...page)
  else if (target) showToast('未查到相关信息')
}

/** Lets the user scan a code, and opens the page of its record. */
export const usingScan = async () => openTarget(await scanTarget())

/** Lets the user read an NFC tag, and opens the page of its record. Spare parts have no tags. */
export async function usingTag() {
  const target = await readTarget(readTag, nfc_id => ({ type: 'nfc', nfc_id }))
  if (target?.type !== 'spare') openTarget(target)
}
