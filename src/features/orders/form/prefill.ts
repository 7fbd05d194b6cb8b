import { customer_detail, depart_info } from '@/api/endpoints/customer'
import { unit_detail } from '@/api/endpoints/equip_part'
import { equip_detail } from '@/api/endpoints/equipment'
import { order_detail } from '@/api/endpoints/order_detail'
import { xj_point_detial } from '@/api/endpoints/xunjian_point'
import type { Answers } from '@/api/fields'
import { is } from '@/api/flags'
import { ask, askRequired } from '@/ui/ask'
import { put } from '@/ui/forms/answers'
import { contactOf, followDepartment, nameWithin, placeOf } from './customer'
import { updateAddress } from './destination'
import type { OrderFormAnswers } from './formAnswers'
import { feesOf, machineLine } from './machines'
import { orderAnswers } from './record'

/** The records that a new order can be for. */
interface Origin {
  customer_id?: string
  equip_id?: string
  unit_id?: string
  depart_id?: string
  point_id?: string
}

async function readMachine(id: string) {
  const machine = await ask(equip_detail({ id }))
  if (!machine) return undefined
  const { custome_id, custome_name, cus_contact: contact, cus_mobile, department_id } = machine
  const answers: OrderFormAnswers = {
    custome_id,
    custome_name,
    ...contactOf({ contact, mobile: cus_mobile }),
    customerPlace: placeOf({
      address: machine.cus_address,
      detail: machine.cus_detail,
      lat: machine.cus_lat,
      lng: machine.cus_lng,
    }),
    equipment_id: [machineLine(machine)],
  }
  if (!Number(department_id)) return answers
  put(answers, { depart_id: department_id, depart_name: machine.depart_name })
  // Engineers may open a machine although they may not read its department.
  const department = await ask(depart_info({ id: department_id! }), 'silent')
  if (department) followDepartment(answers, department)
  return answers
}

const loaders = {
  async customer_id(id: string) {
    const customer = await ask(customer_detail({ id }))
    return (
      customer && {
        custome_id: customer.id,
        custome_name: customer.name,
        ...contactOf(customer),
        customerPlace: placeOf(customer),
      }
    )
  },
  equip_id: readMachine,
  async unit_id(id: string) {
    const part = await ask(unit_detail({ id }))
    if (!part) return undefined
    const { name, equip_part_code: part_code = '', custome_id, custome_name, cus_contact: contact, cus_mobile } = part
    const machine = await readMachine(String(part.equip_id))
    // A part is repaired at its machine's address.
    const place = machine?.equipment_id?.[0]?.place
    return {
      ...contactOf({ contact, mobile: cus_mobile }),
      ...machine,
      custome_id,
      custome_name,
      equipment_id: [{ id: part.id, name, part_code, custome_id, custome_name, place }],
    }
  },
  async depart_id(id: string) {
    const department = await ask(depart_info({ id }))
    if (!department) return undefined
    const { customer_id, customer_name, name, parent_depart_name } = department
    const answers: OrderFormAnswers = {
      // The customer's data fills in what the department lacks.
      ...(customer_id && (await loaders.customer_id(String(customer_id)))),
      depart_id: Number(id),
      depart_name: nameWithin(parent_depart_name, name),
      custome_id: customer_id,
      custome_name: customer_name,
    }
    followDepartment(answers, department)
    return answers
  },
  async point_id(id: string) {
    const point = await ask(xj_point_detial({ id }))
    return point && { customerPlace: placeOf(point), network_id: Number(point.network_id) || undefined }
  },
}

/**
 * Loads the first answers of a new order from the records that it is for; later ones in `loaders` take precedence.
 * Records that the user may not read are left out.
 */
export async function prefill(origin: Origin): Promise<Answers> {
  const ids = { ...origin, unit_id: origin.equip_id ? undefined : origin.unit_id }
  const names = (Object.keys(loaders) as (keyof Origin)[]).filter(name => Number(ids[name]))
  const replies = await Promise.all(names.map(name => loaders[name](ids[name]!)))
  const answers: OrderFormAnswers = Object.assign({}, ...replies)
  updateAddress(answers)
  return answers
}

/**
 * Loads the answers for a copy of an order, without past appointments and serial numbers, and with the current daily
 * rates.
 */
export async function loadCopy(id: string): Promise<Answers> {
  const order = await askRequired(order_detail({ id }))
  const { spare_list, select_goods_list, equipment_id, ...answers } = orderAnswers(order)
  const isPast = new Date(String(answers.fuwu_time).replace(' ', 'T')) < new Date()
  return {
    ...answers,
    spare_list: spare_list?.map(line => ({ ...line, serial_arr: [], huaijian_serial_arr: [], recycle_num: 0 })),
    select_goods_list: select_goods_list?.map(line => ({ ...line, product_code: '' })),
    equipment_id: equipment_id?.map(line => {
      const levels = feesOf(line).filter(({ title }) => title === line.fee?.title)
      return { ...line, fee: levels.find(({ content }) => is(content, line.fee?.content)) ?? levels[0] }
    }),
    // The copy isn't assigned to a dealer yet.
    network_id: undefined,
    ...(isPast && { fuwu_time: undefined }),
  }
}
