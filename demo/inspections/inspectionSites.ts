/*
 * Answers the API calls for acceptance points, teams, plans and records, as a map from path to
 * handler for one world. Points and teams go through the generic table with hooks for visibility
 * and checks; the other paths are written out. Handlers refuse by throwing Refusal and change the
 * seeded arrays in place, so those lists must hand back the same array on every call. The check
 * before an inspection and the final upload share orderToInspect, and an upload for an order also
 * updates that order's progress.
 */
import type { Plan, PublicPlan } from '../../src/api/endpoints/xunjian_plan'
import type { Point } from '../../src/api/endpoints/xunjian_point'
import type { RecordRow } from '../../src/api/endpoints/xunjian_record'
import type { FieldDef } from '../../src/api/fields'
import type { Reference } from '../../src/api/id'
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { acceptanceTasks, templates } from './acceptance.ts'
import {
  acceptanceRecords,
  machinesToInspect,
  madeBy,
  recordError,
  recordInOrder,
  type StoredRecord,
} from './acceptanceRecords.ts'
import { firstCustomers } from '../company.ts'
import { customerOf, customers, dealerFor, isVisibleTo, maySeeCustomer } from '../customers/customers.ts'
import { departments } from '../customers/departments.ts'
import { machines } from '../machines/machines.ts'
import { required, self, system } from '../fields.ts'
import { machineCategories } from '../machines/machineCategories.ts'
import { machineParts } from '../machines/parts.ts'
import { findOrder } from '../orders/orderLists.ts'
import { inspectionProgress, ordersOf } from '../orders/orders.ts'
import { orderTypes } from '../orders/orderTypes.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { includesText, inPeriod, is, table } from '../tables.ts'
import { listOf, nextId, pageOf, same, seededRows } from '../tools.ts'
import { isWithin } from '../trees.ts'
import type { Member, World } from '../world.ts'

const pointFields: FieldDef[] = [
  system('location_name', '点位名称', 'text', required),
  system('address', '点位地址', 'text', required),
  self('leixing', '点位类型', 'radio', { value: '机房,走道,屋面', defaultValue: '机房' }),
  self('shuoming', '到达方式', 'textarea'),
]

/**
 * Ids and names follow the same formula as the point objects in acceptance.ts. customerIdOf looks
 * a point up by its object_id, so the two have to stay in step.
 */
const points = seededRows((world): Point[] =>
  firstCustomers.slice(0, 8).map((customer, index) => ({
    id: index + 1,
    location_name: `${customer.name}机房`,
    address: customer.address + customer.detail,
    lat: customer.lat,
    lng: customer.lng,
    create_time: world.at(-60 + index, 9),
    user_name: '陈思远',
    network_id: customer.network_id,
    customer_ids: [{ id: customer.id, name: customer.name }],
    depart_ids: [],
    equip_ids: [],
    self_field_list: [],
  })),
)

interface MachineParams {
  equip_id: unknown
  /**
   * Left out when a machine is inspected without an order.
   */
  repair_order_id?: unknown
}

interface Team {
  id: number
  merchant_group_name: string
  /**
   * Account ids joined by commas, such as 3,4,7; listOf splits them for use.
   */
  merchant_uids: string
  network_id?: number
  create_time: string
  user_name: string
}

/**
 * The ids and names are repeated as group_id and group_names in the sample tasks, so change them
 * together.
 */
const teams = seededRows((world): Team[] => [
  { id: 1, merchant_group_name: '设备一组', merchant_uids: '3,4', create_time: world.at(-90, 9), user_name: '陈思远' },
  { id: 2, merchant_group_name: '巡查组', merchant_uids: '3,4,7', create_time: world.at(-80, 9), user_name: '陈思远' },
])

const plans = seededRows((world): Plan[] => [
  {
    id: 1,
    name: '年度设备普查',
    jh_type: 1,
    num: 3,
    num_arr: ['30', '60', '90'],
    remark: '逐台检查并拍照。',
    overtime_notice: 24,
    is_dc_photo: 1,
    is_js_photo: 0,
    status: 1,
    create_time: world.at(-90, 9),
    week_arr: [1, 4],
    time_arr: ['08:30'],
    xunjian_name: '王海波',
  },
])

/** Acceptance points, teams, plans and records, and the inspection of a single machine or part. */
export function inspectionSiteHandlers(world: World): Handlers {
  // Returns one entry for each id, in the given order, even when no account matches, so the result
  // stays as long as the input.
  const names = (ids: unknown) =>
    listOf(ids).map(id => ({ name: world.accounts.find(({ user }) => same(user.id, id))?.user.name ?? '' }))
  const findRecord = ({ id }: { id: unknown }) => {
    const found = acceptanceRecords(world).find(one => same(one.id, id))
    if (!found) throw new Refusal('验收记录不存在')
    return found
  }
  // Reduces rows to id and name. The result follows the order of rows, not of ids, and unknown ids
  // drop out: rows 1, 2, 3 with ids 3, 1, 9 give 1 and 3.
  const linked = (rows: { id: number; name: string }[], ids: unknown): Reference[] =>
    rows.filter(({ id }) => listOf(ids).some(one => same(one, id))).map(({ id, name }) => ({ id, name }))

  const rowOf = (one: StoredRecord): RecordRow => {
    // Records made outside a task have task_id 0, which matches none of the tasks, so the plan
    // name and order number stay undefined and the plan id becomes 0.
    const task = acceptanceTasks(world).find(({ id }) => id === one.task_id)
    const { id, status, avatar, merchant_user_name = '', addtime, object_name, repair_order_id = 0 } = one
    return {
      id,
      status,
      avatar,
      merchant_user_name,
      addtime,
      object_name,
      repair_order_id,
      plan_name: task?.plan_name,
      task_order_sn: task?.order_sn,
      xunjian_plan_id: task ? 1 : 0,
    }
  }

  const byId = <Row extends { id: number }>(rows: Row[], id: unknown) => rows.find(one => same(one.id, id))
  /** The customer of an inspected object. */
  function customerIdOf({ object_type, object_id }: StoredRecord): unknown {
    if (object_type === objectTypes.customer) return object_id
    if (object_type === objectTypes.department) return byId(departments(world), object_id)?.customer_id
    // A point may list several customers; the first one decides who may see its records.
    if (object_type === objectTypes.point) return byId(points(world), object_id)?.customer_ids?.[0]?.id
    // For a machine, part is false and object_id is itself the machine's id. A part takes one more
    // step: if part 12 has equip_id 5, the customer is that of machine 5.
    const part = object_type === objectTypes.part && byId(machineParts(world), object_id)
    return byId(machines(world), part ? part.equip_id : object_id)?.custome_id
  }

  /** Finds an acceptance order whose machines can be inspected now. */
  function orderToInspect(id: unknown, member: Member) {
    const order = findOrder(world, member, id)
    // Must be the first test, because the time check below reads xj_data without a guard.
    if (!order.is_xunjian_order) throw new Refusal('该订单不是验收订单')
    if (order.status !== orderStates.underWay) throw new Refusal('订单不在进行中，不能验收')
    if (order.is_stop) throw new Refusal('订单已暂停，请先继续')
    // A text comparison, which needs both times in the same format. An order whose time is exactly
    // now is let through.
    if (order.xj_data!.xunjian_time! > world.now()) throw new Refusal('还未到达验收时间')
    return order
  }

  return {
    ...table<Point>(world, 'api/xunjian/XunjianLocation', {
      rows: points(world),
      module: 'xunjian',
      rightSuffix: '_point',
      search: ['location_name', 'address'],
      isVisible: (row, member) => isVisibleTo(member, row),
      fields: pointFields,
      check(sent, member, row) {
        // An existing row keeps its user_name, so editing a point does not make the editor its
        // creator. Without a row, the current member is entered.
        Object.assign(sent, { user_name: row?.user_name ?? member.user.name, network_id: dealerFor(member, sent, row) })
        // The sent ids are replaced by id and name pairs taken from the stored rows. A list that
        // was not sent is left alone, so it is not turned into an empty one.
        if (sent.customer_ids) sent.customer_ids = linked(customers(world), sent.customer_ids)
        if (sent.depart_ids) sent.depart_ids = linked(departments(world), sent.depart_ids)
        if (sent.equip_ids) sent.equip_ids = linked(machines(world), sent.equip_ids)
      },
    }),
    'api/xunjian/xunjian_location_field/index': () => ({ list: pointFields }),

    ...table<Team>(world, 'api/xunjian/XunjianMerchantGroup', {
      rows: teams(world),
      module: 'xunjian',
      rightSuffix: '_group',
      search: ['merchant_group_name'],
      isVisible: (row, member) => isVisibleTo(member, row),
      more: ({ merchant_uids }) => ({
        merchant_names: names(merchant_uids)
          .map(({ name }) => name)
          .join(','),
      }),
      check(sent, member, row) {
        if (!sent.merchant_group_name) throw new Refusal('请输入班组名称')
        // Split first so that an empty selection can be refused, then joined again below, which
        // gives merchant_uids the same comma form as the seeded teams.
        const ids = listOf(sent.merchant_uids)
        if (!ids.length) throw new Refusal('请选择班组人员')
        const user_name = row?.user_name ?? member.user.name
        Object.assign(sent, { merchant_uids: ids.join(','), user_name, network_id: dealerFor(member, sent, row) })
      },
    }),
    'api/xunjian/XunjianMerchantGroup/detail'({ id }: { id: unknown }) {
      const detail = teams(world).find(team => same(team.id, id))
      if (!detail) throw new Refusal('班组不存在')
      return { detail, users: names(detail.merchant_uids) }
    },
    'api/xunjian/xunjian_merchant_group/get_group_list': (_: unknown, member) => ({
      list: teams(world).filter(team => isVisibleTo(member, team)),
    }),

    'api/repair/xunjian/xj_plan_detail'({ id }: { id: unknown }) {
      const plan = plans(world).find(one => same(one.id, id))
      if (!plan) throw new Refusal('验收计划不存在')
      return plan
    },
    'api/repair/xunjian/add_ggxj_plan'(sent: PublicPlan) {
      checkPlan(sent)
      // The length can serve for the next id because plans are only ever appended: with the one
      // seeded plan, the first added plan gets 2.
      const id = plans(world).length + 1
      // The sent values are spread first, so id, status and create_time from here win over
      // anything sent under those names.
      plans(world).push({
        ...sent,
        id,
        status: 0,
        create_time: world.now(),
      })
      return new Success('添加成功')
    },
    'api/repair/xunjian/edit_ggxj_plan'({ id, ...sent }: PublicPlan & { id: unknown }) {
      // The id is split off so that Object.assign cannot overwrite the stored number with the sent
      // value.
      checkPlan(sent)
      Object.assign(
        plans(world).find(one => same(one.id, id))!,
        sent,
      )
      return new Success('修改成功')
    },

    'api/xunjian/record/index'(query: Params, member) {
      // Drafts and records of customers the member may not see go first, so they count in neither
      // the list nor the totals. The other filters apply only what the query contains.
      const found = acceptanceRecords(world)
        .filter(one => !one.is_save && maySeeCustomer(world, member, customerIdOf(one)))
        .filter(one => !query.object_type || is(one.object_type, query.object_type))
        .filter(one => !query.object_id || is(one.object_id, query.object_id))
        .filter(one => includesText(one.object_name, String(query.object_name ?? '')))
        .filter(one => includesText(one.merchant_user_name, String(query.merchant_user_name ?? '')))
        .filter(one => !query.addtime || inPeriod(one.addtime, query.addtime as string[]))
        .filter(one => {
          // The keyword needs to occur in just one of the four texts, while plan_name has to match
          // in addition. Both need values that are not stored in the record, hence the lookups.
          const { plan_name, merchant_user_name } = rowOf(one)
          const customer = customerOf(world, customerIdOf(one))?.name
          const texts = [one.object_name, merchant_user_name, plan_name, customer]
          return (
            texts.some(text => includesText(text, String(query.keyword ?? ''))) &&
            includesText(plan_name, String(query.plan_name ?? ''))
          )
        })
      // Counted before the status filter, so both totals stay put when one status is chosen: with
      // 9 normal and 3 abnormal records, asking for status 1 lists 3 but still reports 9 and 3.
      const count = (status: number) => found.filter(one => one.status === status).length
      // The text 0 is truthy and therefore filters for normal records; a missing status lists both
      // kinds.
      const listed = found.filter(one => !query.status || is(one.status, query.status))
      return { list: pageOf(listed, query).map(rowOf), normal_count: count(0), abnormal_count: count(1) }
    },
    'api/xunjian/record/detail': findRecord,

    'api/xunjian/xunjian/iscanxunjian'({ id }: { id: unknown }, member) {
      const order = findOrder(world, member, id)
      // A finished inspection can always be viewed.
      const done = machinesToInspect(world, order).every(machine => recordInOrder(world, order.id, machine.id))
      // An order of another type is sent on as well, so that orderToInspect gives the reason for
      // refusing it. Since every is true for an empty list, an order whose customer has no
      // machines counts as done.
      if (!order.is_xunjian_order || !done) orderToInspect(id, member)
    },
    'api/xunjian/xunjian/equipdetail'({ equip_id, repair_order_id }: MachineParams) {
      const machine = machines(world).find(({ id }) => same(id, equip_id))
      if (!machine) throw new Refusal('维修项目不存在')
      const { address, lat, lng } = machine
      const record = recordInOrder(world, repair_order_id, equip_id)
      // The status falls back to 0, which is also the value of a normal result, so record_status
      // is what tells whether a record exists. Spreading the template into a new object leaves the
      // shared one untouched.
      return {
        ...templates.machine.template_data,
        status: record?.status ?? 0,
        record_status: record ? 1 : 0,
        merchant_user_name: record?.merchant_user_name,
        addtime: record?.addtime,
        equipmentdata: { address, lat, lng },
        xj_plan_data: { is_open_location: 1, sign_metres: 500 },
      }
    },
    'api/xunjian/xunjian/getrecordmsg'({ equip_id, repair_order_id }: MachineParams) {
      const record = recordInOrder(world, repair_order_id, equip_id)
      // null tells the caller that this machine has no record in the order yet.
      return record ? { result: record.result } : null
    },
    'api/xunjian/plan/onlinelist': ({ equip_id }: MachineParams, member) =>
      ordersOf(world, member)
        .filter(order => order.is_xunjian_order && order.status === orderStates.underWay)
        .filter(order => machinesToInspect(world, order).some(({ id }) => same(id, equip_id)))
        .map(({ id, xj_data }) => ({ plan_name: xj_data!.plan_name, repair_order_id: id })),
    'api/xunjian/template/detail': () => templates.part.template_data,
    'api/xunjian/record/addpost'(sent: Params, member) {
      const { equip_id, equip_part_id, repair_order_id, submittype, status } = sent
      const machine = machines(world).find(({ id }) => same(id, equip_id))
      const part = machineParts(world).find(({ id }) => same(id, equip_part_id))
      // The machine wins if both ids match something; the part is used only when no machine was
      // found.
      const object = machine ?? part
      if (!object) throw new Refusal('维修项目不存在')
      // is_save is fixed at 0, so required answers are enforced here whatever was sent: this path
      // has no drafts.
      const error = recordError({ result: String(sent.result), is_save: 0 })
      if (error) throw new Refusal(error)
      // Runs before anything is written, so a refused upload leaves both the list and the order
      // unchanged.
      const order = repair_order_id ? orderToInspect(repair_order_id, member) : undefined
      // An order takes one record for each machine, whoever made it, whereas in a task every
      // inspector has their own.
      if (order && recordInOrder(world, order.id, equip_id)) throw new Refusal('该维修项目已由同事验收')
      const records = acceptanceRecords(world)
      // Put in front to keep the list newest first. Without an order, repair_order_id is stored as
      // 0, which recordInOrder never matches.
      records.unshift({
        id: nextId(records),
        task_id: 0,
        is_save: 0,
        status: status ? 1 : 0,
        object_type: machine ? objectTypes.machine : objectTypes.part,
        object_id: object.id,
        object_name: object.name,
        repair_order_id: Number(repair_order_id ?? 0),
        result: JSON.parse(String(sent.result)),
        ...madeBy(world, member),
      })
      if (order) {
        // Counted after the record was added, so it is included: with 4 machines and 2 done
        // before, the progress is worked out from 3 of 4. Recounting avoids a separate counter
        // that could drift from the records.
        const all = machinesToInspect(world, order)
        Object.assign(
          order,
          inspectionProgress(all.filter(({ id }) => recordInOrder(world, order.id, id)).length, all.length),
        )
      }
      // With submittype set, the answer also carries values for a repair form, so the member can
      // report the fault straight away.
      if (!submittype) return new Success('提交成功')
      // If no machine was found, the part must exist, since the case with neither was refused
      // above. The part's machine then supplies the category and the customer.
      const owner = machine ?? machines(world).find(({ id }) => id === part!.equip_id)
      const categories = machineCategories(world)
      // Takes the first category, in list order, that passes isWithin for the machine's own
      // category. Its name is then matched against the beginnings of the order type names, so
      // renaming either side can change the suggested type.
      const trade = categories.find(({ id }) => isWithin(categories, owner?.e_cate_id, id))
      return new Success('提交成功，请填写报修单', {
        equip_id: machine?.id ?? 0,
        equip_part_id: part?.id ?? 0,
        repair_gdlx_id: orderTypes.find(({ name }) => name.startsWith(trade?.name ?? ''))?.id,
        custome_id: owner?.custome_id,
      })
    },
  }
}

/**
 * Shared by adding and editing, and called before either writes. A num of 0 is refused just like a
 * missing one.
 */
function checkPlan({ name, num }: Pick<PublicPlan, 'name' | 'num'>) {
  if (!name) throw new Refusal('请输入计划名称')
  if (!num) throw new Refusal('请输入执行次数')
}
