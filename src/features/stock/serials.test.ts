import { expect, test, vi } from 'vitest'
import { find_spare_serial_num, get_spare_serial_list } from '@/api/endpoints/spare'
import { findSerial, serialFault, type SerialAsk } from './serials'

vi.mock('@/api/endpoints/spare')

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

const inStore: SerialAsk = { ...ask, from: { store_id: 1, name: '中心仓' } }
const at = (store_id: number, store_name: string) => ({
  code: 1,
  msg: '',
  data: { serial_num: 'A1', store_id, store_name },
})

test.each([
  ['A1', at(1, '中心仓'), { serial: { number: 'A1' } }],
  ['A1', at(2, '分仓'), { fault: '序列号A1在分仓' }],
  ['A1', { code: 0, msg: '没有数据', data: null }, { fault: '该物料序列号不存在' }],
  ['A1', { code: 0, msg: '网络异常', data: undefined }, { fault: '网络异常' }],
  ['T9', at(1, '中心仓'), { fault: '序列号T9已在其他行中' }],
  ['B1', at(1, '中心仓'), { fault: '序列号B1属于损耗' }],
])('%s is scanned, the server says %j', async (number, reply, found) => {
  vi.mocked(find_spare_serial_num).mockResolvedValue(reply as ReturnType<typeof at>)
  const list = [{ serial_num: 'B1' }, { serial_num: 'A11' }]
  vi.mocked(get_spare_serial_list).mockResolvedValue({ code: 1, msg: '', data: { list } })
  expect(await findSerial(inStore, number)).toEqual(found)
})
