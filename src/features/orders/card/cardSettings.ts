import { type CompanyMark, get_card_set } from '@/api/endpoints/setting'
import { is } from '@/api/flags'
import { stored, type Stored } from '@/api/stored'
import { askForUser } from '@/features/account/session'

/** Warnings on order cards. The company switches each on or off; the two about rework share one switch. */
export const marks = [
  { id: 'jinji', name: '紧急', color: '#FA5151' },
  { id: 'zanting', name: '暂停', color: '#f98115' },
  { id: 'cengzhuandan', name: '曾转单', color: '#6467F0' },
  { id: 'cengzanting', name: '曾暂停', color: '#666666' },
  { id: 'cengchaoshi', name: '曾超时', color: '#FFC300' },
  { id: 'yichaoshi', name: '已超时', color: '#FA5151' },
  { id: 'chong', name: '重', color: '#FFC300' },
  { id: 'weiqianzi', name: '未签字', color: '#95EC69' },
  { id: 'fanxiu', name: '已返修', color: '#14c9c9' },
  { id: 'fanxiu', name: '返修订单', color: '#14c9c9' },
]

export const enabledMarks = (): CompanyMark[] =>
  marks.filter(({ name }) => stored.abnormal_order_state?.includes(name)).map(mark => ({ ...mark, isOpen: 1 }))

/** Loads the company's marks and its layout of order cards. All cards update at once. */
export function refreshCardSettings() {
  return Promise.all([refreshMarks(), refreshLayout()])
}

async function refreshMarks() {
  const settings = await askForUser(get_card_set({ type: 'abnormal_order_state' }))
  if (!settings?.length) return
  const off = new Set(settings.filter(({ isOpen }) => !is(isOpen, 1)).map(({ id }) => id))
  saveSetting(
    'abnormal_order_state',
    marks.filter(({ id }) => !off.has(id)).map(({ name }) => name),
  )
}

async function refreshLayout() {
  const layout = await askForUser(get_card_set({ type: 'card' }))
  if (layout?.length) saveSetting('card', layout)
}

/** Skips unchanged values: each write redraws cards. */
function saveSetting<Name extends 'card' | 'abnormal_order_state'>(name: Name, value: Stored[Name]) {
  if (JSON.stringify(value) !== JSON.stringify(stored[name])) Object.assign(stored, { [name]: value })
}
