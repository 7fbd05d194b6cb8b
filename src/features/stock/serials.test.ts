/*
 * Runs typed numbers through `serialError` and scanned ones through `findSerial`, with the
 * endpoint mocked so that each row supplies the server's reply.
 */
import { expect, test, vi } from 'vitest'
import { get_spare_serial_list } from '@/api/endpoints/spare'
import { findSerial, serialError, type SerialAsk } from './serials'

vi.mock('@/api/endpoints/spare')

const spare = { id: 7, spare_name: '驱动板', spare_code: 'W7' }
const ask: SerialAsk = { spare, condition: 'good', serials: [], from: 'new', taken: ['T9'] }

test.each([
  [['A1', ' '], '请填写序列号'],
  [['A1,A2'], '序列号“A1,A2”不能包含逗号'],
  [['A1', 'B1', 'A1'], '序列号A1重复'],
  [['T9'], '序列号T9已在其他行添加'],
  [['A1', 'B1'], undefined],
])('typed serial numbers %j: %s', (numbers, error) => {
  const serials = numbers.map(number => ({ number }))
  expect(serialError(serials, ask, '请填写序列号')).toBe(error)
})

/**
 * A holder in `from` makes `findSerial` ask the server; with 'new' it would accept the number at
 * once.
 */
const inStore: SerialAsk = { ...ask, from: { store_id: 1, name: '中心仓' } }
const found = (...numbers: string[]) => ({
  code: 1,
  msg: '',
  data: { list: numbers.map(serial_num => ({ serial_num })) },
})

// The search for A1 also finds A11, so only a trimmed, exact match counts, and 'A1 ' keeps its
// space in the result. T9 is refused before any request.
test.each([
  ['A1', found('A11', 'A1'), { serial: { number: 'A1' } }],
  ['A1', found('A11', 'A1 '), { serial: { number: 'A1 ' } }],
  ['A1', found('A11'), { error: '该物料序列号不存在' }],
  ['A1', { code: 0, msg: '网络异常', data: undefined }, { error: '网络异常' }],
  ['T9', found('T9'), { error: '序列号T9已在其他行添加' }],
])('%s is scanned, the server says %j', async (number, reply, expected) => {
  vi.mocked(get_spare_serial_list).mockResolvedValue(reply as ReturnType<typeof found>)
  expect(await findSerial(inStore, number)).toEqual(expected)
})
