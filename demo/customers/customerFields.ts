/** The company's fields for customers, contacts, departments, contracts and follow-ups. */
import { required, self, system } from '../fields.ts'

/**
 * `rules` holds one list of extra fields per option of `value`, matched by position. Here only the
 * third option, 专用发票, brings the required `shuihao`. Adding, removing or moving an option means
 * changing `rules` in step.
 */
export const customerFields = [
  system('name', '客户名称', 'text', { ...required, byte_limit: 60 }),
  system('contact', '联系人', 'text', { ...required, byte_limit: 20 }),
  system('mobile', '联系方式', 'mobile', required),
  system('address', '联系地址', 'text'),
  system('guimo', '客户规模', 'number', { byte_limit: 6 }),
  system('expire_time', '到期时间', 'date'),
  system('des', '客户描述', 'textarea', { byte_limit: 300 }),
  system('more', '客户参数', 'text'),
  self('hangye', '所属行业', 'select', { value: '商业地产,酒店餐饮,医疗,教育,住宅,工业,其他' }),
  self('kaipiao', '开票类型', 'radio', {
    value: '不开票,普通发票,专用发票',
    defaultValue: '不开票',
    rules: [[], [], [self('shuihao', '纳税人识别号', 'text', required)]],
  }),
  self('menjin', '进场要求', 'checkbox', { value: '需预约,需安全帽,需高空证,限夜间' }),
]

/**
 * Sent to the app by the customer field handler when `field_classify` is `contact`; the key there
 * must match what the app asks for.
 */
export const contactFields = [
  system('name', '姓名', 'text', { ...required, byte_limit: 20 }),
  system('mobile', '手机号', 'mobile', required),
  system('depart_ids', '所属部门', 'select'),
  system('avatar', '头像', 'image'),
  self('zhiwu', '职务', 'text', { byte_limit: 20 }),
  self('jieting', '方便接听的时间', 'radio', { value: '工作时间,全天,仅微信' }),
]

/**
 * Serves two purposes in the department handlers: the table takes it as its `fields`, and the
 * field list request returns it unchanged. `contact_id` is a form field only, as the department
 * check removes it before saving.
 */
export const departmentFields = [
  system('name', '部门名称', 'text', { ...required, byte_limit: 30 }),
  system('parent_id', '上级部门', 'select'),
  system('contact_id', '联系人', 'select'),
  system('address', '部门地址', 'text'),
  system('detail', '详细地址', 'text', { byte_limit: 60 }),
  system('expire_time', '服务到期时间', 'date'),
  self('louceng', '所在楼层', 'text', { byte_limit: 20 }),
]

/**
 * Here the first option carries the extra field: 年度维保 is also the default, so a new contract
 * starts with the required `cishu`.
 */
export const contractFields = [
  system('contract_name', '合同名称', 'text', { ...required, byte_limit: 60 }),
  system('customer_id', '客户名称', 'text', required),
  system('contract_no', '合同编号', 'text', { byte_limit: 30 }),
  system('contract_money', '合同金额', 'decimal'),
  system('expire_time', '到期时间', 'date'),
  system('fujian_link', '附件', 'textarea'),
  system('remark', '备注', 'textarea', { byte_limit: 300 }),
  self('leixing', '合同类型', 'radio', {
    value: '年度维保,单次服务,框架协议',
    defaultValue: '年度维保',
    rules: [[self('cishu', '每年保养次数', 'number', required)], [], []],
  }),
  self('qianding', '签订人', 'text'),
]

/**
 * `customer_id` and `equip_id` are declared as text, but the follow-up check turns both into
 * numbers before a note is stored.
 */
export const followFields = [
  system('customer_id', '客户名称', 'text', required),
  system('equip_id', '维修项目名称', 'text'),
  system('content', '跟进内容', 'textarea', { ...required, byte_limit: 500 }),
  self('fangshi', '跟进方式', 'radio', { value: '电话,上门,微信', defaultValue: '电话' }),
  self('yixiang', '续约意向', 'select', { value: '明确续约,观望,不续约' }),
  self('zhaopian', '现场照片', 'image'),
]
