/*
 * Checks `answersUnder` together with `rowsOf`, which drops empty answers.
 */
import { expect, test } from 'vitest'
import type { FieldDef } from '@/api/fields'
import { rowsOf } from '@/ui/forms/rows'
import { answersUnder } from './fields'

test('0 counts as an answer only in fields that an option adds', () => {
  const field = (fieldName: string, more?: Partial<FieldDef>): FieldDef => {
    return { id: 1, name: fieldName, fieldName, fieldType: 'number', defType: 'self', display: 1, ...more }
  }
  const fields = [field('leaks', { rules: [undefined!, [field('litres'), field('drops')]] }), field('noise')]
  // `litres` is a child field, so its 0 becomes '0' and stays. `noise` keeps the number 0 and is
  // dropped, as is `drops`, which has no answer.
  const self_field_list = answersUnder(fields, { leaks: 'B', litres: 0, noise: 0 })
  expect(rowsOf([], { self_field_list }).map(({ name }) => name)).toEqual(['leaks', 'litres'])
})
