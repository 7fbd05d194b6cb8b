/*
 * Describes forms that edit a saved record, so that a test can save each form unchanged and
 * compare the record before and after. Nothing is called on load: `fill` and `read` are functions
 * that get a `CallDemo`. `ofFamily` and `onOrder` build entries from the usual endpoints and let
 * `more` replace parts, while the other entries are written out. The values of the company's own
 * fields come from `answers` by way of `own`, so a change there reaches many entries.
 */
import { messageFields } from '../demo/fields.ts'
import type { FieldDef } from '../src/api/fields'

/** Calls an endpoint of the demo company. */
export type CallDemo = (path: string, params: object) => unknown

/**
 * `fill` has to run before the first `read`, or the values it adds would look like changes made by
 * the form.
 */
export interface SavedRecord {
  /** The route and query of the form. */
  form: string
  /** The buttons to tap, by default 保存. */
  taps?: string[]
  /**
   * Entries here name only `wang`; for the others the caller decides who signs in.
   */
  as?: 'admin' | 'wang'
  /** The endpoint that saves it. */
  saves: string
  /** Reads the record, which must be the same before and after the save. */
  read: (call: CallDemo) => unknown
  /** Adds values that the record lacks in the demo company. */
  fill?: (call: CallDemo) => unknown
}

/**
 * Some names contain a comma, as in `1,2.svg`, so a form that splits links at every comma would
 * change the record.
 */
const file = (name: string) => `http://files.demo/photo/${name}`
const uploaded = (name: string, more = {}) => ({ url: file(name), uuid: name, name, ...more })

/** Answers of most types. Fields missing here were left empty, even if they have a default. */
const answers: Record<string, unknown> = {
  biaoti: '标题',
  cishu: '0',
  jine: '12.50',
  dianhua: '13800138000',
  bianhao: 'SN-1',
  riqi: '2026-12-24',
  shiduan: ['2026-12-24 08:00:00', '2026-12-24 12:00:00'],
  jinji: '非常急',
  jinji_reason: '停机',
  jinji_pic: [uploaded('1.svg')],
  zhaopian: [uploaded('1,2.svg'), uploaded('3.svg')],
  shipin: [uploaded('4.mp4', { img: file('4.svg') })],
  fujian: [{ name: '检测 报告.pdf', url: file('5.pdf') }],
  luyin: [{ name: '机房噪音', url: file('6.mp3') }],
  qianming: file('7.svg'),
}

/**
 * Gives the copies names other than those of the message fields; `own` cuts the prefix off again
 * to find the answer.
 */
const prefix = 'own_'
/**
 * Works through `rules` as well, because the fields that an option adds have names and rules of
 * their own. The message fields themselves stay unchanged.
 */
const prefixed = (field: FieldDef): FieldDef => ({
  ...field,
  fieldName: prefix + field.fieldName,
  rules: field.rules?.map(fields => fields.map(prefixed)),
})

/** The company's own fields, which the test adds to every form. */
export const ownFields = messageFields.filter(({ defType }) => defType !== 'system').map(prefixed)

const own = ownFields
  .flatMap(field => [field, ...(field.rules ?? []).flat()])
  .map(({ id, fieldName: field, name: field_name, fieldType: field_type }) => {
    // `own_jine` looks up `jine` and gets '12.50'. Fields without an answer are dropped below, but
    // '0' stays, since only `undefined` is filtered out.
    const field_val = answers[field.slice(prefix.length)]
    return { field_id: id, field, field_name, field_type, field_val, is_array: Array.isArray(field_val) }
  })
  .filter(({ field_val }) => field_val !== undefined)
/**
 * Drops `own_jinji_reason` and `own_jinji_pic` but keeps `own_jinji`, which lacks the second
 * underscore.
 */
const withoutChildren = own.filter(({ field }) => !field.startsWith(`${prefix}jinji_`))

/**
 * Leaves out whatever else the server returns, so it can't fail the comparison. A name that the
 * data lacks still gets a key, with the value `undefined`.
 */
const only = (data: object, names: string[]) =>
  Object.fromEntries(names.map(name => [name, (data as Record<string, unknown>)[name]]))

const readFrom = (path: string, params: object) => (call: CallDemo) => call(path, params)

/** A record with its family's usual endpoints. */
function ofFamily(form: string, family: string, id: number, values: object = {}, more: Partial<SavedRecord> = {}) {
  // Taken from `more` up front because `fill` uses it too: for the spare part, both go to
  // `sparemsg/edit_post` while `read` keeps the family's `detail`.
  const saves = more.saves ?? `${family}/edit_post`
  return {
    form: `pages/application/${form}`,
    saves,
    read: readFrom(`${family}/detail`, { id }),
    // `values` comes after `self_fields`, so an entry can replace it, as the department does with
    // `withoutChildren`.
    fill: (call: CallDemo) => call(saves, { id, self_fields: own, ...values }),
    ...more,
  }
}

/** The values of each kind of line, without those of its spare part, cost, machine or product. */
const lines = {
  spare_detail: ['spare_id', 'num', 'price', 'cost_price', 'serial_nums'],
  order_detail: ['goods_id', 'num', 'price'],
  equip_list: ['equip_id', 'equip_part_id'],
  product_list: ['product_id', 'num', 'product_code'],
}
const readOrder =
  (id: number, ...names: string[]) =>
  (call: CallDemo) => {
    // The reply must hold all four lists, even if empty, or `map` throws.
    const order = call('api/repair/repair_order_show/detail', { id }) as Record<keyof typeof lines, object[]>
    const listed = Object.entries(lines) as [keyof typeof lines, string[]][]
    return {
      ...only(order, ['total_price', ...names]),
      ...Object.fromEntries(listed.map(([name, columns]) => [name, order[name].map(line => only(line, columns))])),
    }
  }
/**
 * Order fields that `onOrder` compares besides the prices and lines. `readReceipt` leaves them
 * out.
 */
const compared = [
  'more',
  'gzlx_id',
  'tags_list',
  'buy_channel_id',
  'trouble_pic',
  'trouble_video',
  'is_free',
  'priority',
]

/** Fractions of a piece, and two lines for the same cost. */
const costs = [
  { goods_id: 1, num: 1.5, price: 200 },
  { goods_id: 1, num: 2, price: 180 },
]
/**
 * One spare part in fractions, and one with serial numbers.
 */
const spares = [
  { spare_id: 9, num: 2.5, price: 25, cost_price: 6.5, store_id: 1 },
  { spare_id: 4, num: 1, price: 4650, store_id: 1, spare_serial_arr: ['XL1'], spare_huaijian_serial_arr: ['XL0'] },
]
const editPath = 'api/repair/repair_order/edit_post'
const stepPath = 'api/repair/repair_order_node/handle_order_node_data'
const receiptPath = 'api/repair/repair_order/add_receipt_order'
const visitPath = 'api/repair/repair_order_visit/add_visit_record'
const recordPath = 'api/repair/repair_order_record'
const documentPath = 'api/repair/spare/update_apply_stock_data'

/**
 * Fills through the edit endpoint of orders even where the form saves to another one, so the order
 * has its lines before the form opens. `spare_list` is a parameter because order 153 must go
 * without.
 */
const fillOrder = (id: number, spare_list: object[]) => (call: CallDemo) =>
  call(editPath, {
    id,
    more: own,
    equip_ids: [1101],
    product_list: [{ product_id: 1, num: 1, product_code: 'SN1' }],
    p_list: costs,
    spare_list,
  })

/**
 * `form` has to end in `?` or `&`, since the id is appended: `edit_order?type=1&` becomes
 * `pages/order/edit_order?type=1&order_id=150`.
 */
const onOrder = (form: string, id: number, saves: string, more: Partial<SavedRecord> = {}): SavedRecord => ({
  form: `pages/order/${form}order_id=${id}`,
  saves,
  read: readOrder(id, 'price', ...compared),
  fill: fillOrder(id, spares),
  ...more,
})

const receiptValues = {
  repair_content: '已修好',
  complete_pic: [file('1,2.svg')],
  sign_img: file('3.svg'),
  p_list: costs,
  receipt_more: [
    ...own,
    { field: 'jieguo', field_name: '维修结果', field_type: 'select', field_val: '已修复', is_array: false },
  ],
}

/**
 * Puts four values of the latest receipt beside the order's total and lines. The rest of the
 * receipt isn't compared, and an order without one would throw.
 */
const readReceipt = (id: number) => (call: CallDemo) => {
  const { latest_receipt, ...order } = readOrder(id, 'latest_receipt')(call)
  return { ...order, ...only(latest_receipt as object, ['repair_content', 'complete_pic', 'sign_img', 'receipt_more']) }
}

const stockDetail = (id: number) => readFrom('api/repair/spare/spare_inout_detail', { id })

/**
 * The forms that edit a record, each with a saved record that has all possible values. Of the demo company's orders,
 * 150 awaits its appointment, 152 its quote, 153 its receipt, and 93 is completed.
 */
export const savedRecords: SavedRecord[] = [
  ofFamily('customer/add_contact?customer_id=1&id=11', 'api/repair/repair_customer_contact', 11, {
    avatar: file('1,2.svg'),
    depart_ids: [11],
  }),
  ofFamily('customer/add_depart?customer_id=1&id=11', 'api/government/department', 11, {
    expire_time: '2027-01-01',
    contact_ids: [13, 11],
    // Options add no further fields in this form.
    self_fields: withoutChildren,
  }),
  ofFamily('customer/customer_form?customer_id=1', 'api/repair/repair_customer', 1, {
    tags_list: [1, 2],
    type: 3,
    month: '1,6',
    day: '15',
    expire_time: '2027-01-01',
    tixing_time: '2026-12-30',
    more: [{ title: '楼栋数', content: '3' }],
  }),
  ofFamily('contract/add_contract?id=1', 'api/repair/repair_customer_contract', 1, {
    fujian_link: file('1,2.pdf'),
    tixing_time: '',
  }),
  ofFamily('money/edit?equip_id=101', 'api/government/equipment', 101, { xunjian_id: '0', buy_time: '' }),
  ofFamily('product/add?type=edit&goods_id=1', 'api/repair/goods', 1, { price: 0, cost_price: 0 }),
  ofFamily(
    'knowledge/edit?know_id=1',
    'api/knowledge/index',
    1,
    {
      title: '多联机 E4 报警',
      is_open: true,
      gdlx_ids: [1, 2],
      gdlx_names: '空调维修,电梯维修',
      fujian: file('1,2.pdf'),
      video: file('1,2.mp4'),
    },
    { taps: ['提交'] },
  ),
  ofFamily(
    'notice/edit?notice_id=1',
    'api/repair_app/notice',
    1,
    { title: '值班表', content: '<p>见附件</p>' },
    { taps: ['提交'] },
  ),
  ofFamily('xunjian/form?id=1', 'api/xunjian/XunjianLocation', 1),
  ofFamily('xunjian/add_group?id=1', 'api/xunjian/XunjianMerchantGroup', 1, {
    merchant_group_name: '一组',
    merchant_uids: [3, 4],
  }),
  {
    form: 'pages/application/xunjian/Padd?id=1',
    saves: 'api/repair/xunjian/edit_ggxj_plan',
    read: readFrom('api/repair/xunjian/xj_plan_detail', { id: 1 }),
  },
  {
    form: 'pages/xunjian/xunjian?task_id=8&object_type=3&object_id=101&action=修改',
    taps: ['提交'],
    as: 'wang',
    saves: 'api/xunjian/record/edit_xj_record',
    // Compares just the results of each inspected object, not the task around them.
    read(call) {
      const task = call('api/xunjian/task/detail', { id: 8 }) as { xunjian_object: { xunjian_result: object[] }[] }
      return task.xunjian_object.map(({ xunjian_result }) => xunjian_result)
    },
  },
  ofFamily(
    'spare/spare/spare_form?id=9',
    'api/repair/spare',
    9,
    { store_ids: '1,2,77', money: 0, sale_price: 0, product_ids: [1] },
    { saves: 'api/repair/sparemsg/edit_post' },
  ),
  {
    form: 'pages/application/spare/stock/addIn?type=11&id=33',
    as: 'wang',
    saves: documentPath,
    read: stockDetail(33),
    // The lists belong together by position: 900 of part 9 for store 1 without serial numbers, and
    // 2 of part 8 for store 2 as `A1` and `A2`.
    fill: call =>
      call(documentPath, {
        record_id: 33,
        spare_ids: [9, 8],
        nums: [900, 2],
        store_ids: [1, 2],
        spare_serial_arr: [[], ['A1', 'A2']],
        remark: '急用',
        self_fields: own,
      }),
  },
  {
    form: 'pages/application/spare/my/myback?type=6&id=35',
    as: 'wang',
    saves: documentPath,
    read: stockDetail(35),
    // A single `store_id` holds for the whole document here, where the entry above has one store
    // for each part.
    fill: call =>
      call(documentPath, {
        record_id: 35,
        spare_ids: [6],
        nums: [1],
        store_id: 1,
        remark: '用不上',
        self_fields: own,
      }),
  },
  {
    form: 'pages/application/spare/apply/applyinfo?id=37',
    taps: ['审核', '同意'],
    saves: 'api/repair/spare/update_status',
    // Approving goes to `update_status` and so changes the document; its lines must stay as they
    // were.
    read: call =>
      (stockDetail(37)(call) as { detail_data: object[] }).detail_data.map(line =>
        only(line, ['spare_id', 'store_id', 'num', 'huaijian_num', 'serial_nums', 'huaijian_serial_nums']),
      ),
    // Again by position: part 9 has 0 and 2, part 8 has 0 and 1 with `N1`, and part 13 has 1200
    // and 0. So each line has a zero in one of its two numbers, which the form must keep.
    fill: call =>
      call(documentPath, {
        record_id: 37,
        spare_ids: [9, 8, 13],
        nums: [0, 0, 1200],
        huaijian_num: [2, 1, 0],
        store_ids: [1, 1, 1],
        spare_huaijian_serial_arr: [[], ['N1'], []],
      }),
  },
  onOrder('edit_order?type=1&', 150, editPath),
  onOrder('edit_order?type=1&', 93, editPath),
  onOrder('order_custom?', 152, stepPath, { taps: ['提交'] }),
  {
    form: 'pages/order/order_custom?order_id=152&id=15201',
    taps: ['提交'],
    saves: 'api/repair/repair_order_node/edit_order_node_data',
    fill: call =>
      call('api/repair/repair_order_node/edit_order_node_data', {
        order_id: 152,
        node_record_id: 15201,
        gzlx_id: [101],
        more: [
          ...own,
          { field: 'yuanyin', field_name: '故障原因', field_type: 'textarea', field_val: '触点烧蚀', is_array: false },
        ],
      }),
    // Reads the node at index 0, so record 15201 has to stay the first of order 152.
    read(call) {
      const nodes = call('api/repair/repair_order_show/get_order_node_data_list', { order_id: 152 })
      return (nodes as { ext_data_list: { more: object[] } }[])[0]!.ext_data_list.more
    },
  },
  onOrder('order_baojia?', 152, stepPath, { taps: ['保存完成'] }),
  onOrder('order_set_money?', 153, 'api/repair/repair_order/update_order', {
    taps: ['保存完成'],
    // The order's engineer has no spare parts in stock.
    fill: fillOrder(153, []),
  }),
  onOrder('order_reback?huizhi=1&', 153, receiptPath, {
    taps: ['施工存档'],
    read: readReceipt(153),
    // Order 153 still awaits its receipt, and this fill sends `is_edit`; that of the completed
    // order 93 leaves it out.
    fill: call => call(receiptPath, { order_id: 153, is_edit: 1, ...receiptValues }),
  }),
  onOrder('order_reback?is_edit_receipt=1&', 93, receiptPath, {
    taps: ['施工完成'],
    read: readReceipt(93),
    fill: call => call(receiptPath, { order_id: 93, ...receiptValues }),
  }),
  {
    form: 'pages/order/order_record?order_id=93&fuwuid=9300&is_edit_his=1',
    taps: ['提交'],
    saves: `${recordPath}/edit_repair_record`,
    read: readFrom(`${recordPath}/repair_record_detail`, { record_id: 9300 }),
    fill: call =>
      call(`${recordPath}/edit_repair_record`, {
        id: 9300,
        content: '换了电容',
        record_imgs: [file('1,2.svg')],
        record_files: [file('3,4.pdf')],
        more: own,
        p_list: costs,
        // The spare parts come from the engineer's own stock.
        spare_list: spares.map(line => ({ ...line, store_id: undefined })),
      }),
  },
  {
    form: 'pages/order/order_visit?order_id=93',
    taps: ['订单回访', '保存'],
    saves: visitPath,
    // Takes the first record of the list, which has to be the one that `fill` and the form save.
    read(call) {
      const [last] = call('api/repair/repair_order_visit/visit_record', { order_id: 93 }) as object[]
      return only(last, ['star', 'is_complete', 'is_right_price', 'visit_content', 'sign_img', 'more'])
    },
    fill: call =>
      call(visitPath, {
        order_id: 93,
        is_edit: 1,
        star: 4,
        is_complete: 2,
        is_right_price: 1,
        visit_content: '还有异响',
        sign_img: file('1.svg'),
        more: own,
      }),
  },
]
