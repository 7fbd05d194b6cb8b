import { expect, test } from 'vitest'
import { doorAt, regionText } from './place'

const region = '广州市天河区'
const house = { address: region, detail: '体育东路128号5楼' }

test.each([
  // Of the same house.
  [house, { address: region, detail: '体育东路128号3楼' }, '体育东路128号3楼'],
  [house, { address: region, detail: '3楼前台' }, '体育东路128号3楼前台'],
  [house, { address: region, detail: '2号电梯' }, '体育东路128号2号电梯'],
  [house, { address: region, detail: '3楼302号' }, '体育东路128号3楼302号'],
  [house, { address: region, detail: '' }, '体育东路128号5楼'],
  [house, { address: region, detail: '体育东路128' }, '体育东路128'],
  [{ address: region, detail: '天河北路233号中信广场' }, { address: region, detail: '中信广场58楼' }, '中信广场58楼'],
  // However it is split.
  [house, { address: '广州市', detail: '天河区体育东路128号' }, '体育东路128号'],
  [{ address: `${region}体育东路128号` }, { address: region, detail: '体育东路128号3楼' }, '3楼'],
  // Of another one.
  [house, { address: region, detail: '体育东路12号' }, undefined],
  [house, { address: region, detail: '体育东路' }, undefined],
  [house, { address: region, detail: '万达广场3楼' }, undefined],
  [house, { address: region, detail: '人民医院住院部' }, undefined],
  [house, { address: '广州市番禺区', detail: '体育东路128号' }, undefined],
  [{ address: `${region}体育东路128号` }, { address: `${region}体育东路128号`, detail: '天河路1号' }, undefined],
  [{ address: region, detail: '太古汇3楼' }, { address: region, detail: '天河路1号' }, undefined],
  // A place that names no house has room for each.
  [{ address: region }, { address: region, detail: '天河路1号' }, '天河路1号'],
])('at %o, %o is the door %s', (place, said, door) => expect(doorAt(place, said)).toBe(door))

test.each([
  ['广东省', '广州市', '天河区', '广东省广州市天河区'],
  ['北京市', '北京市', '朝阳区', '北京市朝阳区'],
  ['湖北省', '省直辖县', '仙桃市', '湖北省仙桃市'],
  ['重庆市', '县', '城口县', '重庆市城口县'],
  ['广东省', undefined, undefined, '广东省'],
])('%s, %s, %s is the region %s', (province, city, district, text) =>
  expect(regionText({ province, city, district })).toBe(text),
)
