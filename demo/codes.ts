import type { CodeTarget } from '../src/api/endpoints/home'
import { objectTypes } from '../src/api/endpoints/objectTypes.ts'
import { customers } from './customers/customers.ts'
import { departments } from './customers/departments.ts'
import { machines } from './machines/machines.ts'
import { machineParts } from './machines/parts.ts'
import { Refusal } from './answer.ts'
import { spares } from './stock/spares.ts'
import { perWorld } from './tools.ts'
import type { World } from './world.ts'

const label = (name: string, id: number) => btoa(`${name}=${id}`)

/** The codes on some labels, without the address before them. */
export const codes = {
  customer: label('customer_id', 3),
  department: label('depart_id', 30),
  equipment: label('equip_id', 300),
  spare: label('spare_id', 1),
  part: label('part_id', 1),
  point: label('point_id', 1),
}

/** The NFC tag on the first acceptance point. */
export const tag = '04A2B3C4D5E680'

const known = (list: { id: number }[], id: number) => list.some(one => one.id === id)

const boundTo: Record<number, string> = {
  [objectTypes.customer]: 'customer_id',
  [objectTypes.department]: 'depart_id',
  [objectTypes.machine]: 'equip_id',
  [objectTypes.point]: 'point_id',
}
/** The target of each NFC tag, by the tag's id, in the format of labels. */
const tags = perWorld(() => new Map([[tag, 'point_id=1']]))

export const bindTag = (world: World, id: string, type: number, object: number) =>
  tags(world).set(id, `${boundTo[type]}=${object}`)

/** The tag on a customer, a department, a machine or a point. */
export const tagOn = (world: World, type: number, object: number) =>
  [...tags(world)].find(([, name]) => name === `${boundTo[type]}=${object}`)?.[0]

const targets: Record<string, (id: number, world: World) => CodeTarget | false | undefined> = {
  customer_id: (id, world) => known(customers(world), id) && { type: 'custome', id },
  depart_id(id, world) {
    const found = departments(world).find(one => one.id === id)
    return found && { type: 'depart', id: found.customer_id, depart_id: id }
  },
  equip_id: (id, world) => known(machines(world), id) && { type: 'equipment', id },
  spare_id: id => known(spares, id) && { type: 'spare', id },
  part_id: (id, world) => known(machineParts(world), id) && { type: 'equip_part', id },
  point_id: id => ({ type: 'xj_location', id }),
}

/** Finds the target of a label, of a machine's or spare part's own code, or of a tag. */
export function targetOf(world: World, code: string): CodeTarget {
  const [name, id] = (tags(world).get(code) ?? decoded(code)).split('=')
  const found = targets[name]?.(Number(id), world) || byOwnCode(world, code)
  if (!found) throw new Refusal('未查到相关信息')
  return found
}

function byOwnCode(world: World, code: string): CodeTarget | undefined {
  const machine = machines(world).find(one => [one.equipment_code, one.batch_code].includes(code))
  const spare = spares.find(one => one.spare_code === code)
  return machine ? { type: 'equipment', id: machine.id } : spare && { type: 'spare', id: spare.id }
}

function decoded(code: string) {
  try {
    return atob(code)
  } catch {
    return ''
  }
}
