/** The fields of orders that aren't repairs. Together with repairs, they use every field type of orders. */
import type { FieldDef } from '../../src/api/fields'
import { orderFields, required, self, system } from '../fields.ts'

/**
 * Picks shared fields by name. They come in the order of `orderFields`, not in that of the
 * arguments, and a name that isn't found there is left out without an error, so check the spelling
 * when adding one. The definitions aren't copied: the lists below hold the same objects, and
 * changing one in place would change it for every list that uses it.
 */
const common = (...names: string[]) => orderFields.filter(({ fieldName }) => names.includes(fieldName))

/**
 * HTML shown as the value of the `standard` field in `stationFields`. It tells customers that they
 * pay in advance by engineer grade and by day, that part of a day counts as a whole one and that
 * holidays cost 50% more. It is only text: changing a rate or rule here changes what customers
 * read, not how a price is calculated.
 */
const charges =
  '<p>驻场服务按<b>工程师等级</b>和<b>天数</b>收费，下单时预付。</p><p>不满一天按一天计，节假日上浮 50%。</p>'

/** Orders for engineers by the day. */
export const stationFields: FieldDef[] = [
  ...common('custome_id', 'depart_id', 'contact', 'mobile', 'address', 'detail'),
  system('standard', '收费说明', 'textarea', { ...required, value: charges, is_show_inform: 1 }),
  system('equipment_id', '驻场设备', 'select', { ...required, choose_only: 0 }),
  system('trouble_des', '驻场要求', 'textarea', { ...required, byte_limit: 300 }),
  self('qizhi', '驻场时间', 'datetimerange', required),
  self('renshu', '驻场人数', 'number', { byte_limit: 2 }),
]

/** Maintenance orders. */
export const maintenanceFields: FieldDef[] = [
  ...common('custome_id', 'depart_id', 'contact', 'mobile', 'address', 'detail', 'fuwu_time'),
  system('equipment_id', '保养设备', 'select', { choose_only: 0 }),
  system('trouble_des', '保养内容', 'textarea', { ...required, byte_limit: 300 }),
]

/** Emergency orders. */
export const nightFields: FieldDef[] = [
  ...common('custome_id', 'contact', 'mobile', 'address', 'detail'),
  system('equipment_id', '故障设备', 'select', { ...required, choose_only: 1 }),
  system('gzlx_id', '故障类型', 'select', { ...required, select_type: 0 }),
  system('standard', '夜间收费', 'textarea', { value: '<p>18:00 至次日 8:00 上门，加收夜间加急费。</p>' }),
  system('trouble_des', '现场情况', 'textarea', { ...required, byte_limit: 300 }),
  self('renyuan', '是否有人被困', 'radio', {
    ...required,
    value: '是,否',
    defaultValue: '否',
    rules: [[self('beikun', '被困人数', 'number', required), self('zhaopian', '轿厢照片', 'image')], []],
  }),
  self('yingxiang', '影响范围', 'checkbox', { value: '停电,停水,停暖,停梯' }),
  self('men', '门禁码', 'scan', { fieldContent: '值班室门口的二维码，师傅凭它进场。' }),
  self('qiti', '现场燃气浓度（%LEL）', 'decimal'),
  self('luyin', '现场录音', 'audio'),
  self('fujian', '应急预案', 'file'),
  self('xianchang', '现场照片', 'image', { imgStatus: 2, watermark: ['cur_name', 'cur_time', 'cur_address'] }),
  self('shouquan', '进场授权签名', 'sign'),
  // For the office only: the app sends it, but doesn't show it.
  self('laiyuan', '来电来源', 'select', { value: '热线,巡检,物业', defaultValue: '热线', isAppShow: 0 }),
]
