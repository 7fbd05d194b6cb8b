import type { Machine, Pair, Place } from '../../src/api/endpoints/equipment'
import { firstCustomers } from '../company.ts'
import { articles } from '../knowledge/knowledge.ts'
import { products, type StoredProduct } from '../products/products.ts'
import { same, seededRows } from '../tools.ts'
import type { World } from '../world.ts'

export type StoredMachine = Machine & {
  depart_name?: string
  e_cate_id: number
  custome_id: number
  spare_ids: number[]
  knowledge_ids: number[]
}

const grades: Pair[] = [
  { title: '初级工程师', content: 300 },
  { title: '中级工程师', content: 480 },
  { title: '高级工程师', content: 760 },
]

/** Places a machine some metres from its customer's position, and removes the door number from the address. */
function addressOf(id: number, { address, detail, lat, lng }: Place) {
  return {
    address,
    // This one has only a region and a position.
    detail: id === 900 ? '' : detail.replace(/\d+房$/, ''),
    lat: (Number(lat) + 0.0001).toFixed(4),
    lng,
  }
}

function makeMachines(world: World): StoredMachine[] {
  const day = (days: number) => world.at(days).slice(0, 10)
  const library = products(world)
  const rows = firstCustomers.flatMap(customer =>
    customer.machines.map(({ id, name, code, department, ...machine }): StoredMachine => {
      const product = library.find(one => one.name === machine.product)!
      // Between two months and four years ago, the same in every run.
      const bought = -60 - ((id * 137) % 1400)
      const ends = bought + Number(product.sanbao_time) * 365
      return {
        id,
        name,
        equipment_code: code,
        product_id: product.id,
        spare_ids: [...product.spare_ids],
        knowledge_ids: articlesFor(world, name),
        e_cate_id: product.e_cate_id!,
        param: product.param,
        more: product.more,
        remark: '',
        fujian: [],
        custome_id: customer.id,
        custome_name: customer.name,
        department_id: department?.id ?? 0,
        depart_name: department?.name ?? '',
        ...addressOf(id, department?.place?.lat ? department.place : { ...customer, address: customer.region }),
        buy_time: day(bought),
        sanbao_time: day(ends),
        tixing_time: day(ends - 30),
        create_time: world.at(bought, 10),
        imgs: product.img,
        fee_standard: id % 4 ? [] : grades,
        status: 1,
        is_public: id % 2,
        self_field_list: [
          { fieldName: 'weizhi', name: '安装位置', fieldType: 'text', field_value: placeOf(product), is_array: false },
        ],
      }
    }),
  )
  // This estate has a second lift with the same name and address.
  const lift = rows.find(({ id }) => id === 1000)!
  return [...rows, { ...lift, id: 1002, equipment_code: 'SB2002' }]
}

/** Pairs the names of machines with the titles of articles about them. */
const subjects: [machine: RegExp, article: RegExp][] = [
  [/空调|冷却塔/, /空调|冷却塔/],
  [/梯/, /门机|轿/],
  [/炉|蒸汽/, /锅炉/],
]
const articlesFor = (world: World, machine: string) =>
  articles(world)
    .filter(({ title, audit_status }) =>
      subjects.some(([one, other]) => audit_status === 1 && one.test(machine) && other.test(title)),
    )
    .map(({ id }) => id)

const placeOf = ({ name }: StoredProduct) =>
  name.includes('冷却塔') ? '屋面西侧' : name.includes('梯') ? '主楼电梯厅' : '地下一层设备房'

export const machines = seededRows(makeMachines)

/** The ids of the spare parts linked to a machine or a product; undefined without an id. */
export function linkedSpares(world: World, { equip_id, product_id }: { equip_id?: unknown; product_id?: unknown }) {
  const [rows, id] = equip_id ? [machines(world), equip_id] : [products(world), product_id]
  return id ? new Set(rows.find(row => same(row.id, id))?.spare_ids.map(Number)) : undefined
}
