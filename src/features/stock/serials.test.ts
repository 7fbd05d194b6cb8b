import { expect, test } from 'vitest'
import { serialFault, type SerialAsk } from './serials'

const spare = { id: 7, spare_name: '驱动板', spare_code: 'W7' }
const ask: SerialAsk = { spare, side: 'good', serials: [], from: 'new', taken: ['T9'] }

test.each([
  [['A1', ' '], '请填写序列号'],
  [['A1,A2'], '序列号“A1,A2”不能包含逗号'],
  [['A1', 'B1', 'A1'], '序列号A1重复'],
  [['T9'], '序列号T9已在其他行中'],
  [['A1', 'B1'], undefined],
])('%j: %s', (numbers, fault) => {
  const serials = numbers.map(number => ({ number }))
  expect(serialFault(serials, ask, '请填写序列号')).toBe(fault)
})
