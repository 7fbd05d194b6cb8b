/*
 * Answers requests about machines, their categories, labels and places on a map. `machineTable`
 * holds the rules for visibility, filters, derived values and checks; it feeds both the generic
 * table handlers and the special requests that call `findRows` directly, so they agree on what a
 * member may see. Values such as repair state, warranty and order count are computed from orders,
 * records and customers at each request rather than stored. Labels come from fixed batches and are
 * offered until something uses them.
 */
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import type { MachineQuery } from '../../src/api/endpoints/equipment'
import type { PlacedRow, Region } from '../../src/api/endpoints/order'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { customerOf, customers, isVisibleTo, maySeeCustomer } from '../customers/customers.ts'
import { templates } from '../inspections/acceptance.ts'
import { recordsOfObject } from '../inspections/acceptanceRecords.ts'
import { targetOf } from '../codes.ts'
import { departments } from '../customers/departments.ts'
import { articles } from '../knowledge/knowledge.ts'
import { machineFields } from './machineFields.ts'
import { machineCategories } from './machineCategories.ts'
import { machines, type StoredMachine } from './machines.ts'
import { detailsOf } from '../orders/orderDetails.ts'
import { listedOrders } from '../orders/orders.ts'
import { FILES } from '../pictures.ts'
import { isLabelTaken, machineParts, refuseTakenLabel } from './parts.ts'
import { products } from '../products/products.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { findRows, includesText, inPeriod, is, table, type Table } from '../tables.ts'
import { freeCode, pageOf, same } from '../tools.ts'
import { type Branch, branchOf, everyBranch, isWithin, treeHandlers } from '../trees.ts'
import type { Member, World } from '../world.ts'

/** Batches of preprinted labels, each for the machines of one product; 0: for any machine. */
const batches = [
  { id: 1, name: '2026 年 12 月 冷水机组', product_id: 1, first: 'QR2612' },
  { id: 2, name: '2026 年 11 月 客梯', product_id: 7, first: 'QR2611' },
  { id: 3, name: '空白标签', product_id: 0, first: 'QR0001' },
]
/**
 * Builds twelve codes by adding 101 to 112 to the prefix: the first batch runs from QR2612101 to
 * QR2612112.
 */
const codesOf = ({ first, product_id }: (typeof batches)[number]) =>
  Array.from({ length: 12 }, (_, index) => ({ batch_code: `${first}${index + 101}`, product_id }))

/** Machines, their categories, and preprinted labels. */
export function machineHandlers(world: World): Handlers {
  const rows = machines(world)
  const categories = machineCategories(world)
  // The date part alone, taken once when the handlers are created.
  const today = world.at(0).slice(0, 10)
  // Compares strictly, so callers must pass a number; the spare parts request converts its id for
  // this reason.
  const ordersOf = (id: number) => world.orders.filter(order => order.equip_id === id)
  const inRepair = (id: number) => Number(ordersOf(id).some(({ status }) => status === orderStates.underWay))
  // Compares dates as text. A warranty ending today is not over yet, and a machine without a date
  // counts as not expired.
  const isWarrantyOver = ({ sanbao_time = '' }: StoredMachine) => Number(!!sanbao_time && sanbao_time < today)

  /** The number of inspections, and whether the last one was abnormal. */
  function inspectionsOf(id: number) {
    // The newest record comes first, so index 0 is the last inspection. Without records the status
    // is 0.
    const records = recordsOfObject(world, { object_type: objectTypes.machine, object_id: id })
    return { xj_record_count: records.length, xj_status: Number(records[0]?.status ?? 0) }
  }

  /** The contact and address of the machine's customer. */
  function contactOf({ custome_id }: StoredMachine) {
    // If the customer can't be found, the fields are present but undefined.
    const { contact, mobile, address, detail, lat, lng } = customerOf(world, custome_id) ?? {}
    return {
      cus_contact: contact,
      cus_mobile: mobile,
      cus_address: address,
      cus_detail: detail,
      cus_lat: lat,
      cus_lng: lng,
    }
  }
  const partsOf = ({ id }: StoredMachine) =>
    machineParts(world)
      .filter(part => part.equip_id === id)
      .map(({ id, name, equip_part_code }) => ({ id, name, equip_part_code }))
  // A machine is also found by the name or number of one of its parts.
  const matches = (row: StoredMachine, text: string) =>
    [row.name, row.equipment_code, ...partsOf(row).flatMap(part => [part.name, part.equip_part_code])].some(value =>
      includesText(value, text),
    )

  const machineTable: Table<StoredMachine> = {
    rows,
    module: 'equipment',
    fields: machineFields,
    idAs: 'equip_id',
    // A machine has no visibility of its own: it follows its customer.
    isVisible: ({ custome_id }, member) => maySeeCustomer(world, member, custome_id),
    search: ['name', 'equipment_code', 'custome_name', 'depart_name'],
    defaults: {
      status: 1,
      is_public: 0,
      spare_ids: [],
      knowledge_ids: [],
      imgs: [],
      more: [],
      fujian: [],
      self_field_list: [],
    },
    filters: {
      status: is,
      remark: includesText,
      batch_code: includesText,
      tixing_time: inPeriod,
      // `cate_id` is a key of the request, not of the machine, so the first argument is ignored
      // and the row's `e_cate_id` is tested. Zero stands for all categories; any other id includes
      // the categories below it.
      cate_id: (_, wanted, { e_cate_id }) => same(wanted, 0) || isWithin(categories, e_cate_id, wanted),
      // The state isn't stored, so it is derived from the orders here just as in `more`.
      state: (_, wanted, { id }) => same(inRepair(id), wanted),
      // 0: expired, unlike in `is_daoqi`.
      is_expire: (_, wanted, row) => same(isWarrantyOver(row) ? 0 : 1, wanted),
      customer_id: (_, wanted, { custome_id }) => same(custome_id, wanted),
      customer_ids: (_, wanted: unknown[], { custome_id }) => wanted.some(id => same(id, custome_id)),
      depart_id: (_, wanted, { department_id }) => same(department_id, wanted),
      e_cate_id: (own, wanted) => isWithin(categories, own, wanted),
      province: inAddress,
      city: inAddress,
      district: inAddress,
    },
    // These values exist only in answers. `order_count` is limited to orders listed for this
    // member, so two members can see different numbers for one machine.
    more: (row, member) => ({
      cate_name: branchOf(categories, row.e_cate_id)?.name ?? '',
      custom_name: row.custome_name,
      state: inRepair(row.id),
      is_daoqi: isWarrantyOver(row),
      order_count: listedOrders({ orders: ordersOf(row.id) }, member).length,
      qrcode: `${FILES}code/${row.id}.svg`,
      ...inspectionsOf(row.id),
      ...contactOf(row),
      knowledge_list: articles(world)
        .filter(({ id }) => row.knowledge_ids.some(one => same(one, id)))
        .map(({ id, title, create_time, hits }) => ({ id, title, create_time, hits })),
    }),
    // Completes `sent` in place after the checks. Customer and department names are taken from the
    // stored rows, not from the request, so that they match the ids.
    check(sent, _, row) {
      const code = sent.equipment_code
      // `one !== row` lets a machine keep its own number when it is edited. For a new machine
      // `row` is missing, so every existing one is compared.
      if (code && rows.some(one => one !== row && one.equipment_code === code))
        throw new Refusal(`编号 ${code} 已被其他维修项目使用`)
      refuseTakenLabel(world, sent, row)
      if (sent.custome_id) {
        const customer = customerOf(world, sent.custome_id)
        if (!customer) throw new Refusal('客户不存在')
        Object.assign(sent, { custome_id: customer.id, custome_name: customer.name })
      }
      // A sent name is dropped. Without a `department_id` in the request no name is set at all; an
      // unknown id gives an empty name.
      delete sent.depart_name
      if (sent.department_id !== undefined)
        sent.depart_name = departments(world).find(({ id }) => same(id, sent.department_id))?.name ?? ''
    },
    // Gives either false or the text of the refusal. An order that has reached the completed state
    // no longer prevents deletion.
    inUse: ({ id }) =>
      ordersOf(id).some(({ status }) => status < orderStates.completed) && '该维修项目有未完成的订单，不能删除',
    paths: { delete: 'api/repair_app/equip_ment/delete' },
  }

  /** Adds the number of machines in `found` to each category. */
  function withCounts(tree: Branch[], found: StoredMachine[]): (Branch & { equip_count: number })[] {
    // A machine counts for its own category and for each one above it: two machines directly in a
    // category and three in a child give 5 and 3. Every level returns new objects, so the shared
    // tree stays free of counts.
    return tree.map(one => {
      const below = new Set(everyBranch([one]).map(({ id }) => id))
      const inside = found.filter(({ e_cate_id }) => below.has(Number(e_cate_id)))
      return { ...one, children: withCounts(one.children, inside), equip_count: inside.length }
    })
  }

  /** Requests name the customer by one of three keys. */
  const machinesOfCustomer = (
    { id, custome_id = id, customer_id = custome_id, keyword = '', ...query }: Params,
    member: Member,
  ) => {
    // This field is compared after `more` has been merged in, so computed values such as the
    // customer's contact can be searched as well as stored ones.
    const { system_field: name, system_field_val: value } = query
    const found = findRows(machineTable, { ...query, customer_id }, member)
      .filter(row => matches(row, String(keyword).trim()))
      .map(row => ({ ...row, ...machineTable.more!(row, member), equip_part_list: partsOf(row) }))
      .filter(row => !name || includesText(row[name as keyof typeof row], String(value)))
    return { list: pageOf(found, query), total: found.length }
  }

  // Handlers listed after the two spreads take the place of generic ones with the same path, so
  // the spreads must stay on top.
  return {
    ...table(world, 'api/government/equipment', machineTable),
    ...treeHandlers('api/government/equipment_category', 'equipment', categories, id =>
      rows.some(({ e_cate_id }) => same(e_cate_id, id)),
    ),
    'api/government/equipment_category/index'(query: MachineQuery, member) {
      // `customer_id` is cleared, so the counts aren't narrowed to one customer. Visibility still
      // applies.
      const found = findRows(machineTable, { ...query, customer_id: undefined }, member)
      return { list: withCounts(categories, found), total: found.length }
    },
    'api/government/equipment_category/equip_list'({ customer_id, depart_id }: Params, member) {
      const found = findRows(machineTable, { customer_id, depart_id }, member)
      // A parent's count includes its children, so dropping a category with 0 can't hide a machine
      // further down.
      const withoutEmpty = (tree: ReturnType<typeof withCounts>): typeof tree =>
        tree
          .filter(({ equip_count }) => equip_count)
          .map(one => ({ ...one, children: withoutEmpty(one.children as typeof tree) }))
      return withoutEmpty(withCounts(categories, found))
    },
    'api/government/equipment/get_equip_detail_by_qrcode'({ qrcode_param }: { qrcode_param: string }, member) {
      const target = targetOf(world, qrcode_param)
      // A code that belongs to something other than a machine leaves `row` false, and so ends in
      // the same refusal as an unknown machine or a hidden customer.
      const row = target.type === 'equipment' && rows.find(({ id }) => id === target.id)
      if (!row || !maySeeCustomer(world, member, row.custome_id)) throw new Refusal('未查到该维修项目')
      return { equip_data: { ...row, ...machineTable.more!(row, member) } }
    },
    'api/government/equipment_category/list_order'({ id, list_order }: { id: number; list_order: string }) {
      // Accepts digits alone: an empty text, "-1" and "1.5" are refused.
      if (!/^\d+$/.test(list_order)) throw new Refusal('排序请输入数字')
      // The top level has no parent to hold it, so it is added to the lists of children. The
      // search gives the list in which the category itself stands.
      const siblings = [categories, ...everyBranch(categories).map(({ children }) => children)].find(list =>
        list.some(one => same(one.id, id)),
      )
      if (!siblings) throw new Refusal('该分类不存在或已被删除')
      siblings.find(one => same(one.id, id))!.list_order = Number(list_order)
      // Sorts the stored list, so the new order lasts. Categories without a number count as 0 and
      // keep their order among themselves: giving one of them 5 moves it behind the rest.
      siblings.sort((one, other) => (one.list_order ?? 0) - (other.list_order ?? 0))
      return new Success('排序成功')
    },
    'api/government/equipment_field/index': () => ({ list: machineFields }),
    'api/government/equipment/customer_equip_list': machinesOfCustomer,
    'api/repair_app/equip_ment/index': ({ page_size = 10, ...query }: Params, member) =>
      pageOf(findRows(machineTable, query, member), { ...query, pageSize: Number(page_size) }),
    'api/government/equipment/get_equip_code': () => freeCode(rows, 'equipment_code', 'SB', 9001),
    'api/government/equip_models/equip_models_list': ({ id }: { id: number }) =>
      products(world)
        .filter(({ e_cate_id }) => isWithin(categories, e_cate_id, id))
        .map(({ id, name, model, param, more }) => ({ id, name: `${name} ${model}`, param, more })),

    'api/repair/sparemsg/get_order_spare_by_equipid'({ equip_id, ...query }: Params & { equip_id: number }) {
      const found = ordersOf(Number(equip_id)).flatMap(order => {
        const { used, receipts } = detailsOf(world, order)
        // Spares are listed once the order has a receipt.
        if (!receipts.length) return []
        // The first receipt supplies the name and time for all spares of the order.
        const [{ receipt_user_name: user_name, receipt_time: create_time }] = receipts
        // A line that names no machine is counted for the requested one; a line for another
        // machine of the order is left out.
        return used
          .filter(line => same(line.equip_id || equip_id, equip_id))
          .map(({ spare }) => ({
            spare_name: spare?.spare_name,
            img: [],
            user_name,
            create_time,
            order_sn: order.order_sn,
          }))
      })
      // Paged after the orders are joined, so a page holds spares, not orders.
      return { spare_list: pageOf(found, query) }
    },

    'api/government/equipment/batch_list': () => ({ list: world.settings.isNew ? [] : batches }),
    'api/government/equipment/search_batch_code': ({ batch_id }: { batch_id: number }) => ({
      list: batches
        .filter(({ id }) => same(id, batch_id))
        .flatMap(codesOf)
        .filter(({ batch_code }) => !isLabelTaken(world, batch_code)),
    }),
    'api/government/equipment/get_equip_code_by_qrcode'({ qrcode_param }: { qrcode_param: string }) {
      // Codes aren't stored but built again for each batch, so a label is recognised by comparing
      // it with all of them.
      const batch = batches.find(one => codesOf(one).some(({ batch_code }) => batch_code === qrcode_param))
      if (!batch) throw new Refusal('该二维码不属于任何批次')
      // No row is passed here, so a label in use by any machine or part is refused; when a machine
      // is saved, its own row is passed along.
      refuseTakenLabel(world, { batch_code: qrcode_param })
      return { batch_data: { batch_id: batch.id, name: batch.name, batch_code: qrcode_param } }
    },

    'api/xunjian/template/index': () => ({
      list: Object.values(templates).map(({ template_id, template_name }) => ({ id: template_id, template_name })),
    }),
    'api/repair/xunjian/get_xunjian_list': () => ({
      list: ['每月例行保养', '每季度深度保养', '年度检修'].map((name, index) => ({ id: index + 1, name })),
    }),

    'api/government/equipment/map_equip_list': (region: Region, member) => ({
      list: around(findRows(machineTable, withoutPosition(region), member), region).map(toMapRow),
    }),
    'api/repair/repair_customer/map_customer_list': (region: Region, member) => ({
      list: around(customers(world), region)
        .filter(one => isVisibleTo(member, one))
        .filter(({ address }) => Object.values(withoutPosition(region)).every(name => !name || address?.includes(name)))
        .map(toMapRow),
    }),
  }
}

/**
 * Region names are looked up in the address text, so the row's own value is ignored. A machine
 * without an address fits no region.
 */
const inAddress = (_: never, name: string, { address = '' }: { address?: string }) => address.includes(name)

/**
 * Leaves the coordinates to `around`, which measures in degrees: 0.1 off in both directions is
 * about 0.14 and stays, while 0.3 off in one is dropped.
 */
const withoutPosition = ({ province, city, district }: Region) => ({ province, city, district })

/** The rows within some 20 kilometres of a position; all rows if there is none. */
const around = <Row extends { lat?: string; lng?: string }>(rows: Row[], { lat, lng }: Region) =>
  rows.filter(row => !lat || Math.hypot(Number(row.lat) - Number(lat), Number(row.lng) - Number(lng)) < 0.2)

/**
 * The province is the start of the address up to the first 省: "浙江省杭州市" gives "浙江省". An address
 * without that character gives an empty text.
 */
const toMapRow = ({
  id,
  name,
  lat = '',
  lng = '',
  address = '',
}: Omit<PlacedRow, 'lat' | 'lng'> & Partial<StoredMachine>) => ({
  id,
  name,
  lat,
  lng,
  province: /^.+?省/.exec(address)?.[0] ?? '',
})
