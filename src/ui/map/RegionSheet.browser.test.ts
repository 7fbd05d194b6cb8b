/*
 * Opens the region sheet with a known region or an address, taps options, confirms, and compares
 * all regions that it reports.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import type { Region } from '@/api/endpoints/order'
import { mount } from '@/navigation/mount'
import RegionSheet from './RegionSheet.vue'

/** Taps the options in turn and returns the result. */
async function choose(known: { region?: Region; address?: string }, ...options: string[]) {
  // Collects every report, so an empty list proves that confirming reported nothing, and a double
  // report would fail.
  const results: Region[] = []
  const { leave } = mount({
    render: () => h(RegionSheet, { ...known, onChosen: (chosen: Region) => results.push(chosen) }),
  })
  for (const option of options) await userEvent.click(page.getByText(option, { exact: true }))
  await userEvent.click(page.getByRole('button', { name: '确定' }))
  leave()
  return results
}

const known = { province: '广东省', city: '广州市', district: '天河区' }
// An untouched region is confirmed as it is, an empty one gives no result. '全部区县' drops the
// district and keeps province and city.
test.each<[Region, string[], Region[]]>([
  [{}, [], []],
  [{}, ['天津市'], [{ province: '天津市' }]],
  [{ province: '广东省' }, [], [{ province: '广东省' }]],
  [{ province: '广东省' }, ['广州市'], [{ province: '广东省', city: '广州市' }]],
  [known, [], [known]],
  [known, ['海珠区'], [{ ...known, district: '海珠区' }]],
  [{ ...known, district: '荔湾区' }, ['全部区县'], [{ province: '广东省', city: '广州市' }]],
])('from %o, tapping %o gives %o', async (region, options, chosen) => {
  expect(await choose({ region }, ...options)).toEqual(chosen)
})

// An address only prepares the choice: the same Beijing address gives a region after a district is
// tapped, but nothing without a tap. '广州市荔湾区' also shows that a missing province is added.
test.each<[string, string[], Region[]]>([
  ['广东省广州市天河区体育东路128号', ['海珠区'], [{ ...known, district: '海珠区' }]],
  ['广州市荔湾区', ['全部区县'], [{ province: '广东省', city: '广州市' }]],
  ['北京市朝阳区建国路1号', ['丰台区'], [{ province: '北京市', city: '北京市', district: '丰台区' }]],
  ['北京市朝阳区建国路1号', [], []],
  // Several cities have this district.
  ['朝阳区建国路1号', [], []],
])('from the address %s, tapping %o gives %o', async (address, options, chosen) =>
  expect(await choose({ address }, ...options)).toEqual(chosen),
)
