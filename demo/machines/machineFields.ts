/** The company's fields for machines, their parts, and products. */
import { required, self, system } from '../fields.ts'

/**
 * Declared apart from the list below, like the other three company fields, and placed at its end.
 */
const site = self('weizhi', '安装位置', 'text', { byte_limit: 40 })
/**
 * `rules` runs parallel to the options in `value`. The first two options bring no further field,
 * while the third, 燃气, brings the choice of gas. Adding or moving an option means changing `rules`
 * in the same way.
 */
const power = self('gongdian', '供电方式', 'select', {
  value: '380V 三相,220V 单相,燃气',
  rules: [[], [], [self('qiyuan', '气源类型', 'radio', { value: '天然气,液化石油气' })]],
})
const keeper = self('zerenren', '现场负责人电话', 'mobile')
const nameplate = self('mingpai', '铭牌照片', 'image', { fieldContent: '请拍清型号、出厂编号和出厂日期。' })

/**
 * The same list serves the machine table and the `equipment_field/index` request, so a change here
 * reaches both. The keys must match those of the stored machines.
 */
export const machineFields = [
  system('name', '维修项目名称', 'text', { ...required, byte_limit: 60 }),
  system('equipment_code', '维修项目编号', 'text', { ...required, byte_limit: 30 }),
  system('custome_name', '关联客户', 'text', required),
  system('depart_name', '所属部门', 'text'),
  system('e_cate_id', '维修项目分类', 'text', required),
  system('address', '维修项目位置', 'text'),
  system('detail', '详细位置', 'text', { byte_limit: 60 }),
  system('batch_code', '维修码', 'text'),
  system('buy_time', '购买日期', 'date'),
  system('sanbao_time', '三包到期时间', 'date'),
  system('param', '维修要求', 'textarea', { byte_limit: 300 }),
  system('remark', '备注', 'textarea'),
  system('fee_standard', '收费标准（元/天）', 'textarea', { value: '初级工程师,中级工程师,高级工程师' }),
  system('more', '参数', 'textarea'),
  system('imgs', '维修项目图片', 'file'),
  system('fujian', '附件', 'file'),
  site,
  power,
  keeper,
  nameplate,
]

/**
 * Parts carry their own number under `equip_part_code`, where machines use `equipment_code`.
 */
export const partFields = [
  system('name', '部件名称', 'text', { ...required, byte_limit: 60 }),
  system('equip_part_code', '部件编号', 'text', { ...required, byte_limit: 30 }),
  system('batch_code', '维修码', 'text'),
  system('buy_time', '购买时间', 'date'),
  system('sanbao_time', '三包时间', 'date'),
  system('param', '维修要求信息', 'textarea', { byte_limit: 300 }),
  system('remark', '备注', 'textarea'),
  system('more', '更多参数', 'textarea'),
  system('imgs', '部件图片', 'image'),
  system('fujian', '附件', 'file'),
  self('changjia', '生产厂家', 'text'),
]

/**
 * `sanbao_time` is a number of up to three digits here, while machines and parts store a date
 * under the same key. `cate_id` is the product's own category; `e_cate_id` ties it to the tree of
 * machine categories.
 */
export const productFields = [
  system('name', '产品名称', 'text', { ...required, byte_limit: 60 }),
  system('code', '产品编号', 'text', { byte_limit: 30 }),
  system('sn', '序列号', 'text'),
  system('model', '规格型号', 'text', { byte_limit: 40 }),
  system('brand', '品牌', 'text', { byte_limit: 40 }),
  system('cate_id', '产品分类', 'select', required),
  system('e_cate_id', '维修项目分类', 'select'),
  system('sanbao_time', '三包时间', 'number', { byte_limit: 3 }),
  system('param', '维修要求', 'textarea', { byte_limit: 300 }),
  system('remark', '备注', 'textarea'),
  system('img', '产品图片', 'image'),
  system('file', '产品资料', 'file'),
]
