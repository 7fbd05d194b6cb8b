/*
 * Builds the sample acceptance tasks that the record and handler code read. Field lists become
 * templates, a customer is turned into rows for itself, its departments, its machines and some of
 * their parts, and the rows below the customer get the template for their kind. The task list then
 * picks from these rows, numbers them and lays each task's settings over shared defaults.
 * Templates are attached by reference, so changing one row's template_data in place would change
 * it for the other rows using that template.
 */
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import type { AcceptanceObject, AcceptanceTask } from '../../src/api/endpoints/xunjian_task'
import type { FieldDef } from '../../src/api/fields'
import { firstCustomers } from '../company.ts'
import { required, self } from '../fields.ts'
import { machineParts } from '../machines/parts.ts'
import { FILES } from '../pictures.ts'
import { seededRows } from '../tools.ts'
import type { World } from '../world.ts'

/** Acceptance tasks with their objects and templates. */

type Template = Required<Pick<AcceptanceObject, 'template_id' | 'template_name' | 'template_data'>>

/**
 * Appends the required verdict field zongjie after the given fields, so it comes last in each
 * template. exampleAnswer in acceptanceRecords.ts finds it by that name, so a rename must be made
 * in both places. The PDF path follows the id: template 2 points to pdf/2.pdf.
 */
const template = (template_id: number, template_name: string, request: string, fields: FieldDef[]): Template => ({
  template_id,
  template_name,
  template_data: {
    operationpoint: [...fields, self('zongjie', '验收结论', 'boolean', required)],
    request,
    fujian: [{ url: `${FILES}pdf/${template_id}.pdf`, name: `${template_name}.pdf` }],
  },
})

/**
 * Optional as it stands. The machine template spreads required into a copy, which leaves this
 * shared object optional for places and parts.
 */
const photo = self('xianchang', '现场照片', 'image', { fieldContent: '拍到设备全貌和铭牌。' })
const signature = self('qianming', '客户签名', 'sign')

/**
 * In louyou, rules has one list for each option in value, in the same order: 无 adds nothing, 有
 * adds the position and photo of the leak. The name zaoyin occurs twice in the machine template,
 * so a lookup keyed by fieldName would lose one of the two readings.
 */
export const templates = {
  machine: template(1, '设备月度验收', '<p><b>先断电，后检查。</b></p><p>异常项要拍照并写明原因。</p>', [
    self('yunxing', '运行是否正常', 'boolean', required),
    self('zaoyin', '噪音（分贝）', 'decimal', { byte_limit: 5 }),
    self('louyou', '有无渗漏', 'radio', {
      ...required,
      value: '无,有',
      rules: [[], [self('louyou_des', '渗漏位置', 'text', required), self('louyou_pic', '渗漏照片', 'image')]],
    }),
    self('qingjie', '已做的保养', 'checkbox', { value: '清洁,润滑,紧固,更换滤网' }),
    // Measured again after the maintenance.
    self('zaoyin', '噪音（分贝）', 'decimal', { byte_limit: 5 }),
    { ...photo, ...required },
    self('luxiang', '运行录像', 'video'),
    self('baogao', '检测报告', 'file'),
    signature,
    self('beizhu', '备注', 'textarea', { byte_limit: 200 }),
  ]),
  place: template(2, '场所巡查', '<p>看消防通道、照明和警示标识。</p>', [
    self('tongdao', '消防通道畅通', 'boolean', required),
    self('zhaoming', '照明完好', 'boolean', required),
    photo,
    self('xiaci', '建议下次验收', 'date'),
  ]),
  part: template(3, '部件点检', '<p>按外观、温度、紧固三步检查。</p>', [
    self('waiguan', '外观', 'select', { ...required, value: '良好,有磨损,已损坏', defaultValue: '良好' }),
    photo,
  ]),
}

type Customer = (typeof firstCustomers)[number]

const base = { is_xunjian: 0, is_save: 0, only_parent: 0, is_edit: 0 }
const placeOf = ({ address, detail, lat, lng }: Customer) => ({ address: address + detail, lat, lng })

/** A customer with its departments, machines and their parts. */
function everythingOf(world: World, customer: Customer): AcceptanceObject[] {
  const { id, name, mobile, departments, machines } = customer
  const of = { ...base, customer_id: id, ...placeOf(customer) }
  // The customer comes first, then its departments, then each machine directly followed by at most
  // three of its parts. With 2 departments and 1 machine that has 5 parts, the result is 1 + 2 + 1
  // + 3 = 7 rows.
  return [
    {
      ...base,
      object_type: objectTypes.customer,
      object_id: id,
      object_name: name,
      cus_mobile: mobile,
      ...placeOf(customer),
      only_parent: 1,
    },
    ...departments.map(depart => ({
      ...of,
      object_type: objectTypes.department,
      object_id: depart.id,
      object_name: depart.name,
      ...templates.place,
    })),
    ...machines.flatMap(machine => [
      {
        ...of,
        object_type: objectTypes.machine,
        object_id: machine.id,
        object_name: machine.name,
        equipment_code: machine.code,
        ...templates.machine,
      },
      ...machineParts(world)
        .filter(({ equip_id }) => equip_id === machine.id)
        .slice(0, 3)
        .map(part => ({
          ...of,
          object_type: objectTypes.part,
          object_id: part.id,
          object_name: part.name,
          equip_id: machine.id,
          equipment_code: part.equip_part_code,
          ...templates.part,
        })),
    ]),
  ]
}

/**
 * The default limit of nine also bounds the sample records, which add the row index to 9 for their
 * time: nine rows run from 9 to 17.
 */
const machinesOf = (world: World, customer: Customer, count = 9) =>
  everythingOf(world, customer)
    .filter(({ object_type }) => object_type === objectTypes.machine)
    .slice(0, count)

/** An acceptance point at a customer. */
const pointAt = (customer: Customer, object_id: number): AcceptanceObject => ({
  ...base,
  object_type: objectTypes.point,
  object_id,
  object_name: `${customer.name}机房`,
  ...placeOf(customer),
  customer_ids: [{ id: customer.id }],
  depart_ids: [],
  equip_ids: [],
  ...templates.place,
})

/** The second object's template was deleted after the task was created. */
const withoutTemplate = (objects: AcceptanceObject[]) =>
  objects.map((object, index) => (index === 1 ? { ...object, template_data: undefined } : object))

const numbered = (objects: AcceptanceObject[]) => objects.map((object, index) => ({ ...object, xh: index + 1 }))

/** A task as stored. The results of its objects are in separate records. */
export type Task = AcceptanceTask & { xunjian_object: AcceptanceObject[]; group_id: number; author_id: number }

export const acceptanceTasks = seededRows((world: World): Task[] => {
  const [mall, flat, hospital, school, hotel, museum] = firstCustomers
  // The first eight customers get a point with id index + 1, the same ids the points in
  // inspectionSites.ts have. That is why flat, the second customer, has point 2 in task 4.
  const everywhere = firstCustomers.flatMap((customer, index) => [
    ...(index < 8 ? [pointAt(customer, index + 1)] : []),
    ...everythingOf(world, customer),
  ])
  // The defaults come first and more is spread last, so a task can replace any of them.
  const task = (id: number, plan_name: string, objects: AcceptanceObject[], more: Partial<Task> = {}): Task => ({
    id,
    plan_name,
    xunjian_object: numbered(objects),
    order_sn: `YS${world.settings.today.replaceAll('-', '')}${id}`,
    group_id: 1,
    group_names: '设备一组',
    user_ids: '3,4',
    author_id: 2,
    xunjian_time: world.at(-1, 8),
    require_excute_time: 48,
    is_overrun: 0,
    status: 0,
    is_top: 0,
    is_order: 1,
    only_scan: 0,
    is_open_location: 0,
    sign_metres: 0,
    is_open_shenhe: 0,
    shenhe_status: 0,
    work_flow_id: 0,
    ...more,
  })
  // Task 8 is the only one with status 2, and the sample records are built from it by a find that
  // expects a hit. Its machines must keep their templates, because those records read
  // template_data without a check.
  return [
    task(1, '年度设备普查', everywhere.slice(0, 300), { require_excute_time: 240 }),
    task(2, '商场电梯月检', withoutTemplate(machinesOf(world, mall)), {
      is_order: 2,
      is_open_location: 1,
      sign_metres: 500,
      is_top: 1,
    }),
    task(3, '医院锅炉专项验收', everythingOf(world, hospital), {
      is_open_shenhe: 1,
      shenhe_ext_data: { is_open_shenhe_yj: 1, is_open_shenhe_yjRequire: 1, is_open_shenhe_sign: 1 },
    }),
    task(4, '公寓消防巡查', [pointAt(flat, 2), ...machinesOf(world, flat)], {
      only_scan: 1,
      group_id: 2,
      group_names: '巡查组',
    }),
    task(5, '学校寒假前检查', machinesOf(world, school), { xunjian_time: world.at(3, 8) }),
    task(6, '酒店季度验收', machinesOf(world, hotel, 2), { status: 4 }),
    task(7, '文化馆空调月检', machinesOf(world, museum), { is_top: 1 }),
    task(8, '上月商场设备验收', machinesOf(world, mall), { status: 2, xunjian_time: world.at(-30, 8) }),
  ]
})
