/*
 * Checks which sections and entries remain for different menus of the user.
 */
import { expect, test } from 'vitest'
import { stored, type RouteNode } from '@/api/stored'
import { grantedSections } from './sections'

const node = (router: string, ...children: RouteNode[]): RouteNode => ({ router, children })

// The last section is expected in every case, even when empty.
test.each([
  ['a menu without sub-menus', [{ router: 'repair_order' }], { 其他相关: [] }],
  [
    'entries shown only beside others',
    [node('repair_order', node('GDOrderList')), node('spare', node('inventoryStock'))],
    { 其他相关: [] },
  ],
  [
    'one right for two pages',
    [node('repair_order', node('userMap'), node('GDOrderList'))],
    { 订单管理: ['人员状态', '师傅轨迹', '订单归档'], 其他相关: [] },
  ],
  [
    'a page only at its own menu path',
    [node('repair_order', node('wait')), node('notice', node('NoticeList'))],
    { 其他相关: ['通知公告'] },
  ],
])('%s', (_, routes, shown) => {
  // `grantedSections` takes no arguments, so the menu has to be stored before the call.
  stored.routes = routes
  const sections = grantedSections().map(({ title, entries }) => [title, entries.map(({ title }) => title)])
  expect(Object.fromEntries(sections)).toEqual(shown)
})
