import type { ChosenMachine, OrderableMachine, Place } from '@/api/endpoints/equipment'
import { isPart } from './lines'

/** How a form treats machines. */
export interface MachineRule {
  /** Choosing machines requires a customer. */
  ofCustomer?: boolean
  /** Scanning requires a customer. */
  scanAfterCustomer?: boolean
  /** Adding new ones requires a customer. */
  addAfterCustomer?: boolean
  /** All must belong to one customer and allow new orders. */
  oneCustomer?: boolean
  /** Only whole machines can be chosen, no parts. */
  wholeOnly?: boolean
  /** Prepaid machines can still be chosen, or only be removed; by default they are read-only. */
  prepaid?: 'chosen' | 'removable'
}

export const machineRules = {
  create: { oneCustomer: true, prepaid: 'chosen' },
  edit: { scanAfterCustomer: true, oneCustomer: true },
  node: { ofCustomer: true, prepaid: 'removable' },
  receipt: { ofCustomer: true, addAfterCustomer: true, wholeOnly: true },
} satisfies Record<string, MachineRule>

/** The prices per day, by the engineer's level. */
export const feesOf = ({ fee_standard = [] }: ChosenMachine) =>
  fee_standard.filter(({ content }) => Number(content) > 0)

/** The place of a machine; undefined if it has no address. */
const locationOf = ({ address, detail, lat, lng }: Partial<Place>): Place | undefined =>
  address ? { address, detail: detail ?? '', lat, lng } : undefined

export const machineLine = (row: OrderableMachine): ChosenMachine => ({
  id: row.id,
  name: row.name,
  equipment_code: row.equipment_code,
  custome_id: row.custome_id,
  custome_name: row.custom_name ?? row.custome_name,
  fee_standard: row.fee_standard,
  department_id: row.department_id ?? 0,
  depart_name: row.depart_name,
  place: locationOf(row),
})

export function partLines(machine: OrderableMachine): ChosenMachine[] {
  const { custome_id, custom_name, department_id = 0, depart_name, equip_part_list = [] } = machine
  return equip_part_list.map(({ id, name, equip_part_code: part_code = '' }) => ({
    id,
    name,
    part_code,
    custome_id,
    custome_name: custom_name,
    department_id,
    depart_name,
  }))
}

export const isSame = (one: ChosenMachine, other: ChosenMachine) => one.id === other.id && isPart(one) === isPart(other)

/** Whether a machine or part belongs to another customer. */
const isForeign = (line: ChosenMachine, chosen: ChosenMachine[]) =>
  chosen.some(({ custome_id }) => custome_id && line.custome_id && Number(custome_id) !== Number(line.custome_id))

interface Limits {
  /** At most one machine: choosing another one replaces it. */
  single?: boolean
  /** All must belong to one customer; parts always must. */
  oneCustomer?: boolean
}

/** Returns what is chosen after a tap on this line, or the reason why it can't be chosen. */
export function toggleMachine(chosen: ChosenMachine[], line: ChosenMachine, limits: Limits): ChosenMachine[] | string {
  const others = chosen.filter(other => !isSame(other, line))
  if (isPart(line)) {
    if (isForeign(line, others)) return '请选择同一个客户的部件'
  } else {
    if (limits.oneCustomer && isForeign(line, others)) return '请选择同一个客户的维修项目'
    if (limits.single) return [...chosen.filter(isPart), line]
  }
  return others.length < chosen.length ? others : [...others, line]
}
