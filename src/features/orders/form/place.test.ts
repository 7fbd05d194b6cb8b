/*
 * Checks how Chinese addresses are joined, recognized, compared and cut off at the house, with
 * cases where a name or number looks like something else.
 */
import { expect, test } from 'vitest'
import { houseOf, isAddressAt, isLocatable, regionText } from './place'

test.each([
  ['广东省', '广州市', '天河区', '广东省广州市天河区'],
  ['北京市', '北京市', '朝阳区', '北京市朝阳区'],
  ['湖北省', '省直辖县', '仙桃市', '湖北省仙桃市'],
  ['重庆市', '县', '城口县', '重庆市城口县'],
  ['广东省', undefined, undefined, '广东省'],
])('%s, %s, %s is the region %s', (province, city, district, text) =>
  expect(regionText({ province, city, district })).toBe(text),
)

// Without a city, a number counts only after 路, 大道 or 大街, so 美食街12号铺 doesn't pass.
test.each([
  ['黑龙江省齐齐哈尔市建华区', true],
  ['佛山市万达广场3楼', true],
  ['越秀区东风西路9号3楼', true],
  ['南海万达广场3楼', false],
  ['超市生鲜区', false],
  ['农贸市场2楼', false],
  ['负一层美食街12号铺', false],
])('whether %s is an address of its own: %s', (address, expected) => expect(isLocatable({ address })).toBe(expected))

// In the last case the space between 88 and 1203 must survive normalizing: joined to 881203, the
// number would no longer match 88.
test.each([
  ['内蒙古自治区包头市昆都仑区钢铁大街1号3楼', '昆都仑区钢铁大街1号', true],
  ['昆都仑区钢铁大街1号3楼', '内蒙古自治区包头市昆都仑区钢铁大街1号', true],
  ['四川省凉山彝族自治州西昌市航天大道12号2楼', '西昌市航天大道12号', true],
  ['东莞市碧桂园东区3栋802房', '东莞市碧桂园', true],
  ['广州市番禺区万达广场3楼', '佛山市南海区万达广场', false],
  ['东莞市中山路1号', '中山市中山路1号', false],
  ['大连市中山区万达广场3楼', '中山市万达广场', false],
  ['天河区体育东路128号', '天河区体育东路12', false],
  ['广东省 广州市 天河区体育东路 128号3楼', '广东省广州市天河区体育东路128号', true],
  ['天河区体育东路128号3楼', '天河区体育东路１２８号', true],
  ['北京朝阳区建国路1号', '北京市朝阳区建国路1号', true],
  ['北京市朝阳区建国路 88 1203', '北京市朝阳区建国路88', true],
])('whether %s is at %s: %s', (text, place, expected) => expect(isAddressAt(text, place)).toBe(expected))

// The door follows without a separator, so `houseOf` has to find the end of the house itself.
test.each([
  ['芳村大道西46号', '3栋802房'],
  ['东区2号路15号', '3楼'],
  ['105国道88号', '2栋'],
  ['延安西路1088弄', '3号'],
  ['天河城', '3楼12号铺'],
  ['上海中心', 'B1层'],
])('the house is %s, without %s', (house, door) => expect(houseOf(house + door)).toBe(house))
