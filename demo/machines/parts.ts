/*
 * Builds the parts of each machine from the list for its category and answers requests about them.
 * Parts are made machine by machine, so ids run on across machines, and each part points back to
 * its machine by equip_id. Customer, position and visibility are found through that machine. Label
 * checks cover machines and parts together, and the fault table links orders under way to parts.
 */
import type { MachinePart } from '../../src/api/endpoints/equip_part'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { customerOf, maySeeCustomer } from '../customers/customers.ts'
import { machines } from './machines.ts'
import { partFields } from './machineFields.ts'
import { machineCategories, partsOf } from './machineCategories.ts'
import type { Order } from '../orders/orders.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { is, table } from '../tables.ts'
import { freeCode, perWorld, same } from '../tools.ts'
import { branchOf } from '../trees.ts'
import type { World } from '../world.ts'

/**
 * `more` fills in the three omitted fields from the machine, so a stored part has no copy of them
 * to keep in step.
 */
type StoredPart = Omit<MachinePart, 'custome_id' | 'custome_name' | 'equip_name'>

export const machineParts = perWorld(world => {
  const categories = machineCategories(world)
  const all: StoredPart[] = []
  for (const { id: equip_id, e_cate_id, sanbao_time, create_time = '', imgs } of machines(world)) {
    // The id of this machine's first part, from which `above` counts. With 5 parts already made,
    // `first` is 6 and an `above` of 0 gives parent 6, so 0 does not mean "no parent".
    const first = all.length + 1
    for (const { name, above } of partsOf(branchOf(categories, e_cate_id)?.name)) {
      const id = all.length + 1
      all.push({
        id,
        name,
        equip_part_code: `BJ${10_000 + id}`,
        equip_id,
        parent_id: above === undefined ? undefined : first + above,
        buy_time: create_time.slice(0, 10),
        sanbao_time,
        param: '',
        remark: '',
        imgs: above === undefined ? imgs : [],
        fujian: [],
        more: [],
        self_field_list: [],
        is_show_part_msg: 1,
        create_time,
      })
    }
  }
  return all
})

/** Whether a preprinted label is used on another machine or part. */
export const isLabelTaken = (world: World, batch_code: unknown, row?: object) =>
  !!batch_code && [...machines(world), ...machineParts(world)].some(one => one !== row && one.batch_code === batch_code)

/**
 * An empty label passes. For an edit, `row` must be the stored object itself, since it is skipped
 * by reference; a copy would clash with its own label.
 */
export function refuseTakenLabel(world: World, { batch_code }: { batch_code?: string }, row?: object) {
  if (isLabelTaken(world, batch_code, row)) throw new Refusal('该二维码已关联其他维修项目')
}

/** The parts that can cause each type of fault. */
const partsByFault: Record<string, string[]> = {
  不制冷: ['压缩机'],
  异响: ['风机', '压缩机'],
  门机故障: ['门机', '层门'],
  平层不准: ['曳引机', '驱动主机'],
  运行抖动: ['曳引机', '扶手带'],
  按钮失灵: ['轿厢', '控制柜'],
  点火失败: ['燃烧器'],
  压力异常: ['压力控制器', '安全阀'],
  水温异常: ['循环水泵', '换热器'],
}

export const isAboutPart = (world: World, { equip_id, gzlx_name = '' }: Order, part_id: unknown) => {
  const part = machineParts(world).find(({ id }) => same(id, part_id))
  // One matching fault is enough: “异响，不制冷” concerns a 压缩机 through either name. Without a fault
  // name the split gives one empty string, which has no entry, so the result is false.
  return part?.equip_id === equip_id && gzlx_name.split('，').some(fault => partsByFault[fault]?.includes(part.name))
}

export function partHandlers(world: World): Handlers {
  const rows = machineParts(world)
  const machineOf = ({ equip_id }: Pick<StoredPart, 'equip_id'>) => machines(world).find(({ id }) => same(id, equip_id))
  return {
    ...table<StoredPart>(world, 'api/government/equippart', {
      rows,
      fields: partFields,
      search: ['name', 'equip_part_code'],
      filters: { equip_id: is },
      isVisible: (row, member) => maySeeCustomer(world, member, machineOf(row)?.custome_id),
      more(row) {
        const { name, custome_id, custome_name, lat, lng, address } = machineOf(row) ?? {}
        const { contact, mobile } = customerOf(world, custome_id) ?? {}
        return {
          equip_name: name,
          custome_id,
          custome_name,
          cus_contact: contact,
          cus_mobile: mobile,
          equip: { lat, lng, address },
          qrcode: `${FILES}part/${row.id}.svg`,
          state: Number(
            world.orders.some(order => order.status === orderStates.underWay && isAboutPart(world, order, row.id)),
          ),
        }
      },
      check(sent, _, row) {
        // Sent values override the stored row, so an edit without equip_id is checked against the
        // machine the part already has.
        const machine = machineOf({ ...row, ...sent } as StoredPart)
        if (!machine) throw new Refusal('维修项目不存在或已被删除')
        refuseTakenLabel(world, sent, row)
        // Uses the machine's own id, because isAboutPart compares with === and an id sent as text
        // would not match.
        sent.equip_id = machine.id
      },
    }),
    'api/government/equip_part_field/index': () => ({ list: partFields }),
    'api/government/equippart/get_equip_part_code': () => freeCode(rows, 'equip_part_code', 'BJ', 10_001),
  }
}
