import { expect, test } from 'vitest'
import { regionText } from './place'

test.each([
  ['广东省', '广州市', '天河区', '广东省广州市天河区'],
  ['北京市', '北京市', '朝阳区', '北京市朝阳区'],
  ['湖北省', '省直辖县', '仙桃市', '湖北省仙桃市'],
  ['重庆市', '县', '城口县', '重庆市城口县'],
  ['广东省', undefined, undefined, '广东省'],
])('%s, %s, %s is the region %s', (province, city, district, text) =>
  expect(regionText({ province, city, district })).toBe(text),
)
