import type { DepartmentRecord } from '../../src/api/endpoints/customer'
import { firstCustomers } from '../company.ts'
import { customers } from './customers.ts'
import { seededRows } from '../tools.ts'

/** A department as stored. Replies add values from other lists. */
export type StoredDepartment = Omit<DepartmentRecord, 'floor' | 'parent_id' | 'contact_list'> & {
  customer_id: number
  parent_id: number
  contact_ids: number[]
}

/** The initial values of a department. */
export const emptyDepartment = {
  address: '',
  detail: '',
  lat: '',
  lng: '',
  expire_time: '0000-00-00',
  self_field_list: [],
}

/** Subdepartments by the name of their parent, and the branches of a chain. */
const below: Record<string, string[]> = {
  后勤保障部: ['设备科', '保洁班'],
  设备科: ['锅炉班', '空调班'],
  工程部: ['强电组', '暖通组'],
  老广味餐饮公司: ['天河店', '越秀店'],
  天河店: ['前厅', '后厨'],
  越秀店: ['前厅', '后厨'],
}

/** Parents come before their subdepartments. */
export const departments = seededRows((world): StoredDepartment[] => {
  let nextId = 50_000
  const grow = (customer_id: number, parent_id: number, id: number, name: string, place = {}): StoredDepartment[] => [
    { ...emptyDepartment, ...place, id, name, customer_id, parent_id, contact_ids: [] },
    ...(below[name] ?? []).flatMap(child => grow(customer_id, id, nextId++, child)),
  ]
  const ofFirstCustomers = firstCustomers.flatMap(({ id, departments }) =>
    departments.flatMap(department => grow(id, 0, department.id, department.name, department.place)),
  )
  const shopIds = Array.from({ length: 40 }, (_, index) => 20 + index * 7)
  return [
    ...ofFirstCustomers,
    ...shopIds.flatMap(id => ['前厅', '后勤'].flatMap(name => grow(id, 0, nextId++, name))),
    ...customers(world).flatMap(({ id, name }) => (below[name] ?? []).flatMap(branch => grow(id, 0, nextId++, branch))),
  ]
})
