/** The company's fields for orders and their steps, messages on orders, and stock documents. */
import { documentTypes } from '../src/api/endpoints/documentTypes.ts'
import type { FieldDef } from '../src/api/fields'
import { FILES } from './pictures.ts'

/**
 * One counter numbers the fields while the module loads, so ids depend on the order of the code:
 * the three `lines` get 101 to 103, and `custome_id` gets 104. A field inserted further up shifts
 * the ids of those created after it.
 */
let id = 100

/**
 * `more` is spread last, so it overrides the defaults: `required` turns `is_require` from 0 into
 * 1. Without it a field is optional and displayed.
 */
const field = (
  defType: FieldDef['defType'],
  fieldName: string,
  name: string,
  fieldType: string,
  more: Partial<FieldDef> = {},
): FieldDef => ({ id: ++id, name, fieldName, fieldType, defType, display: 1, isAppShow: 1, is_require: 0, ...more })

/**
 * `system` and `self` differ in `defType` only and number their fields from the same counter.
 */
export const system = (fieldName: string, name: string, fieldType: string, more?: Partial<FieldDef>) =>
  field('system', fieldName, name, fieldType, more)
export const self = (fieldName: string, name: string, fieldType: string, more?: Partial<FieldDef>) =>
  field('self', fieldName, name, fieldType, more)

/**
 * Can be shared, because `field` copies its entries into the new object. Fields with further
 * settings spread it among them.
 */
export const required = { is_require: 1 }

/**
 * The order form, the receipt, the work record and the quote share these objects, ids included.
 * Changing one here, or in place at run time, changes it in all of those forms.
 */
const lines = [
  system('spare_list', '使用物料', 'select'),
  system('p_list', '非物料费用', 'select'),
  system('select_goods_list', '安装产品', 'select'),
]

/**
 * In `rules`, an option's follow-up fields stand at the option's position in `value`. For
 * `tingji`, 是 comes first and brings the stop time; 否 comes second and brings nothing. The inner
 * field is created first as an argument, so `tingji_time` has id 123 and `tingji` has 124.
 */
export const orderFields: FieldDef[] = [
  system('custome_id', '客户名称', 'select', required),
  system('depart_id', '部门名称', 'select'),
  system('contact', '联系人', 'text', required),
  system('mobile', '联系方式', 'mobile', required),
  system('address', '联系地址', 'text', required),
  system('detail', '详细地址', 'text'),
  system('equipment_id', '维修项目', 'select'),
  system('gzlx_id', '维修问题类型', 'select'),
  system('trouble_des', '维修问题描述', 'textarea', { ...required, byte_limit: 300 }),
  system('trouble_pic', '图片描述', 'image'),
  system('trouble_video', '视频描述', 'video'),
  system('is_remote_solve', '维修方式', 'radio', { value: '上门维修,远程维修' }),
  system('priority', '优先级', 'select'),
  system('is_free', '质保情况', 'select'),
  system('fuwu_time', '期望维修时间', 'date'),
  system('tags_list', '订单标签', 'select'),
  system('channel', '购买渠道', 'select'),
  system('remark', '备注', 'textarea'),
  ...lines,
  self('louceng', '楼层', 'text', { byte_limit: 20 }),
  self('tingji', '设备是否停机', 'radio', {
    value: '是,否',
    defaultValue: '否',
    rules: [[self('tingji_time', '停机时间', 'date', required)], []],
  }),
]

/**
 * `gzlx_id` has the same `fieldName` as in the order form but is an object of its own with another
 * id, so its settings can differ between the two. `peijian` starts with 否, whose list in `rules`
 * is empty; the required `jiujian` belongs to 是.
 */
export const receiptFields: FieldDef[] = [
  system('repair_content', '处理说明', 'text', { ...required, byte_limit: 800 }),
  system('gzlx_id', '维修问题类型', 'select'),
  ...lines,
  system('complete_pic', '完工照片', 'image', { ...required, imgStatus: 2, watermark: ['cur_name', 'cur_time'] }),
  self('jieguo', '维修结果', 'select', { ...required, value: '已修复,需再次上门,建议更换设备' }),
  self('peijian', '是否更换配件', 'radio', {
    value: '是,否',
    defaultValue: '否',
    rules: [[self('jiujian', '旧件去向', 'text', required)], []],
  }),
  system('sign_img', '客户签名', 'sign', required),
]

/**
 * The slice keeps materials and other costs and leaves out `select_goods_list`, the third entry.
 * Reordering `lines` would change which fields a work record has.
 */
export const recordFields: FieldDef[] = [
  system('content', '工作内容', 'textarea', required),
  system('record_imgs', '现场照片', 'image'),
  system('record_videos', '现场视频', 'video'),
  system('record_files', '附件', 'file'),
  system('next_repair_time', '下次上门时间', 'date'),
  ...lines.slice(0, 2),
  self('gongshi', '工时（小时）', 'decimal'),
]

export const trialFields: FieldDef[] = [
  self('shichang', '试运行时长（分钟）', 'number', required),
  self('yichang', '运行情况', 'radio', { ...required, value: '正常,有异响,有抖动', defaultValue: '正常' }),
  self('shiyunxing_pic', '运行照片', 'image'),
]

/**
 * A `defaultValue` repeats one of the options in `value` letter by letter, so renaming an option
 * means changing both. `star` has no default although it is required.
 */
export const visitFields: FieldDef[] = [
  system('star', '满意度', 'rate', required),
  system('is_complete', '问题是否解决', 'radio', { ...required, value: '已解决,未解决', defaultValue: '已解决' }),
  system('is_right_price', '收费是否一致', 'radio', { value: '收费一致,有出入', defaultValue: '收费一致' }),
  system('visit_content', '回访概述', 'textarea'),
  system('suggest', '客户建议', 'textarea'),
]

/**
 * The fault type is optional in the order and in the receipt, but required here.
 */
export const diagnosisFields: FieldDef[] = [
  system('gzlx_id', '维修问题类型', 'select', required),
  self('yuanyin', '故障原因', 'textarea', { ...required, fieldContent: '写明哪个部件、怎么坏的，便于报价。' }),
  self('jiance_pic', '检测照片', 'image'),
]

/**
 * The home page's calendar finds and groups orders by a property of this same name, `yjsm_time`,
 * so the two have to be renamed together.
 */
export const appointmentFields: FieldDef[] = [system('yjsm_time', '预约上门时间', 'date', required)]

/**
 * Reuses the shared `lines`, so a quote has the same fields for materials, costs and products as
 * the receipt.
 */
export const quoteFields: FieldDef[] = [...lines, self('baojia_remark', '报价说明', 'textarea')]

/**
 * The empty first list in `rules` keeps the place of 全部有效. Without it, `quexian` would move to the
 * first option and be required for devices in order.
 */
export const approvalFields: FieldDef[] = [
  self('anquan', '安全装置', 'radio', {
    ...required,
    value: '全部有效,有缺陷',
    rules: [[], [self('quexian', '缺陷说明', 'textarea', required)]],
  }),
  self('yijian', '审批说明', 'textarea', { byte_limit: 200 }),
  self('queren_pic', '确认照片', 'image'),
]

/**
 * A function, because the title differs by document: 入库仓库 for goods coming in, 盘点仓库 for a loss.
 * Each call makes a field with a new id, while `fieldName` stays `store_id`.
 */
const store = (name: string) => system('store_id', name, 'select', required)
const spares = (name: string) => system('spare_ids', name, 'select', required)
/**
 * Unlike the two functions above, this is a single object with one id, which all the stock
 * documents below share.
 */
const note = system('remark', '备注', 'textarea', { byte_limit: 200 })

/** By type of stock document. */
export const stockFields: Partial<Record<number, FieldDef[]>> = {
  [documentTypes.stockIn]: [
    store('入库仓库'),
    spares('入库物料'),
    self('gongyingshang', '供应商', 'text', { byte_limit: 40 }),
    self('songhuodan', '送货单照片', 'image'),
    note,
  ],
  [documentTypes.stockOut]: [
    store('出库仓库'),
    spares('出库物料'),
    self('yongtu', '出库用途', 'select', {
      value: '销售,借出,退回供应商',
      defaultValue: '销售',
      rules: [[], [self('jiechu', '归还日期', 'date', required)], []],
    }),
    note,
  ],
  [documentTypes.loss]: [store('盘点仓库'), spares('报损物料'), self('baosun_pic', '现场照片', 'image'), note],
  [documentTypes.surplus]: [store('盘点仓库'), spares('报溢物料'), note],
  [documentTypes.draw]: [
    system('distribute_type', '领料方式', 'select'),
    spares('领用物料'),
    self('lingliao', '用途', 'radio', { value: '维修订单,随车备件', defaultValue: '随车备件' }),
    note,
  ],
  [documentTypes.giveBack]: [store('归还仓库'), spares('归还物料'), note],
  [documentTypes.transfer]: [
    system('distribute_type', '调拨方式', 'select'),
    store('出货仓库'),
    system('staff_id', '出货师傅', 'select', required),
    system('distribution_user_id', '入货师傅', 'select', required),
    spares('调拨物料'),
    note,
  ],
  [documentTypes.shortage]: [spares('缺货物料'), self('jiqi', '期望到货日期', 'date'), note],
}

/** One field of every type, except `boolean`, which only inspections have. */
export const messageFields: FieldDef[] = [
  system('leave_message', '留言内容', 'textarea', {
    ...required,
    byte_limit: 200,
    placeholder: '请写下要告诉同事或客户的话',
  }),
  system('is_customer_visible', '客户是否可见', 'radio', { value: '可见,不可见' }),
  self('biaoti', '标题', 'text', { byte_limit: 20 }),
  self('cishu', '已上门次数', 'number', { byte_limit: 2 }),
  self('jine', '预计费用（元）', 'decimal'),
  self('dianhua', '备用电话', 'mobile'),
  self('bianhao', '设备编号', 'scan'),
  self('riqi', '下次上门日期', 'date'),
  self('shiduan', '可上门时段', 'datetimerange'),
  self('jinji', '紧急程度', 'select', {
    value: '一般,较急,非常急',
    defaultValue: '一般',
    rules: [
      [],
      [],
      [self('jinji_reason', '紧急原因', 'text', required), self('jinji_pic', '现场情况', 'image', required)],
    ],
  }),
  self('genjin', '是否需要跟进', 'radio', {
    value: '需要,不需要',
    rules: [[self('genjin_date', '跟进日期', 'date', required)], []],
  }),
  self('yingxiang', '受影响的区域', 'checkbox', { value: '大堂,机房,客房,电梯间', defaultValue: '机房' }),
  self('zhaopian', '铭牌照片', 'image', {
    fieldContent: '请拍到型号和出厂编号，字迹要清楚。',
    imgList: [{ url: `${FILES}photo/1.svg` }, { url: `${FILES}photo/2.svg` }],
  }),
  self('shuiyin', '现场水印照片', 'image', { imgStatus: 2, watermark: ['cur_name', 'cur_time', 'cur_address'] }),
  self('shipin', '故障视频', 'video'),
  self('fujian', '附件', 'file'),
  self('luyin', '语音说明', 'audio'),
  self('qianming', '签名', 'sign'),
]
