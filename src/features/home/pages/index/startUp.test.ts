/*
 * Checks that watermarkText follows the order of watermark_choose and ends each part with a space.
 */
import { expect, test } from 'vitest'
import { watermarkText } from './startUp'

test('the screen watermark has the chosen parts in the chosen order', () => {
  const option = { is_open_watermark: 1, company_name: '安达', watermark_self_value: '内部' }
  const text = (watermark_choose?: string) =>
    watermarkText({ ...option, watermark_choose }, { name: '王海波', mobile: '13800138003' }, '2026-01-05')
  // The mobile number is cut to its last four digits, 8003.
  expect(text('date,name,mobile')).toBe('2026-01-05 王海波 8003 ')
  expect(text('self,logo,company')).toBe('内部 安达 ')
  expect(text()).toBe('')
})
