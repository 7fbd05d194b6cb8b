/*
 * Checks that parseAddress splits copied messages correctly, whatever the order of their parts.
 */
import { expect, test } from 'vitest'
import { parseAddress } from './pastedAddress.ts'

test.each([
  [
    '陈经理 138 0013 8000 广东省广州市天河区体育西路103号维多利广场B塔12楼，空调不制冷',
    ['陈经理', '13800138000', '广东省', '广州市', '天河区', '体育西路103号维多利广场B塔12楼'],
  ],
  ['李敏，13922210001，广州市越秀区北京路168号', ['李敏', '13922210001', '', '广州市', '越秀区', '北京路168号']],
  [
    '广东省 广州市天河区 体育西路103号 B塔12楼\n陈经理 13800138000',
    ['陈经理', '13800138000', '广东省', '广州市', '天河区', '体育西路103号 B塔12楼'],
  ],
  ['13922210001', ['', '13922210001', '', '', '', '']],
])('%s', (text, expected) => {
  // `text` and `town` aren't compared. Parts that the message lacks must be '', as the province in
  // the second row.
  const { person, phonenum, province, city, county, detail } = parseAddress(text)
  expect([person, phonenum, province, city, county, detail]).toEqual(expected)
})
