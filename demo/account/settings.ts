/*
 * Serves and saves settings at two levels, and answers uploads. The company's switches are one
 * object in the closure, while dealers have an entry each in a map by network_id; both last as
 * long as the handlers. Fixed options come from a table outside the closure, looked up by the
 * requested type. Both ways of saving pass through requireRight, which throws before anything is
 * changed.
 */
import type { CompanySettings } from '../../src/api/endpoints/setting'
import { messagesOf, unread } from '../messages/messages.ts'
import { may } from '../people.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import type { World } from '../world.ts'

/**
 * Builds a column whose name repeats its title. The defaults suit plain text, so the calls below
 * name a type or overflow just where it differs.
 */
const column = (title: string, fieldName: string, fieldType = 'text', overflow = 'visible') => ({
  title,
  fieldName,
  name: title,
  fieldType,
  defType: 'system',
  overflow,
})

const mark = (id: string, name: string, color: string) => ({ id, name, color, isOpen: 1 })

/**
 * The entry for spare in the options below is this same object, so a change here also changes what
 * the app receives.
 */
export const spareOptions = {
  is_open_spare_serialize: 1,
  is_open_system_stock: 1,
  is_close_personal_spare: 0,
  is_spare_connected_equip: 1,
  is_open_batch_outbound: 1,
  is_open_costprice_avg: 1,
  is_open_force_recycle: '0',
}

/** Settings for the whole company, by the type that the app requests. */
const options: Record<string, unknown> = {
  option: {
    is_open_watermark: 0,
    watermark_choose: 'name,mobile,date',
    watermark_self_value: '内部资料',
    company_name: '广州诚修设备服务',
  },
  card: [
    [column('', 'trouble_des', 'textarea')],
    [column('订单类型', 'gdlx_name', 'select')],
    [column('客户名称', 'custome_name', 'select')],
    [column('部门名称', 'depart_name', 'select')],
    [column('联系方式', 'contact_mobile')],
    [column('上门地址', 'address_detail')],
    [column('预约时间', 'yjsm_time', 'date')],
    [column('提交时间', 'create_time', 'date')],
    [column('维修人员', 'repair_man_id'), column('协同', 'xietong_man_list', 'text', 'hidden')],
  ],
  abnormal_order_state: [
    mark('jinji', '紧急', '#FA5151'),
    mark('zanting', '暂停', '#f98115'),
    mark('cengzhuandan', '曾转单', '#6467F0'),
    mark('cengzanting', '曾暂停', '#666666'),
    mark('cengchaoshi', '曾超时', '#FFC300'),
    mark('yichaoshi', '已超时', '#FA5151'),
    mark('chong', '重', '#FFC300'),
    mark('weiqianzi', '未签字', '#95EC69'),
    mark('fanxiu', '返修', '#14c9c9'),
  ],
  spare: spareOptions,
}

/** Settings of the company and its dealers, and uploads. */
export function settingHandlers(world: World): Handlers {
  // Lacks no_read_notice, because that number depends on the member and is counted anew for each
  // request.
  let company: Omit<CompanySettings, 'no_read_notice'> = {
    bg_location_time: 60,
    is_auto_repair: 1,
    is_open_twice_apply_equip_order: 0,
    is_show_chargelist: 1,
    is_open_new_order_notice: 1,
  }
  // By network_id. A dealer has no entry until its first save; until then, the request for its
  // settings gets a default with is_auto_receive on.
  const dealerSettings = new Map<number, Record<string, unknown>>()
  const requireRight = (allowed: boolean) => {
    if (!allowed) throw new Refusal('您没有修改设置的权限')
  }

  return {
    'api/repair_app/setting/index': (_: unknown, member): CompanySettings => ({
      ...company,
      no_read_notice: unread(messagesOf(world, member)).length,
    }),
    'api/repair_app/setting/edit'(sent: CompanySettings, member) {
      // Members of a dealer have a network_id and are refused here even with the right base_set;
      // they save through wangdianedit_post, which requires a network_id.
      requireRight(!member.user.network_id && may(member, 'set', 'base_set'))
      // Merges, so fields that weren't sent keep their values. The dealers' settings below are
      // replaced as a whole instead.
      company = { ...company, ...sent }
      return new Success('保存成功')
    },
    'api/set/merchant_set/network_set': (_: unknown, { user }) =>
      dealerSettings.get(user.network_id) ?? { network_id: user.network_id, is_auto_receive: 1 },
    'api/set/merchant_set/wangdianedit_post'(sent: Record<string, unknown>, member) {
      const { network_id } = member.user
      requireRight(!!network_id && may(member, 'set', 'base_set'))
      // The member's own network_id comes last and overrides a sent one, so the stored settings
      // carry the same id as their key.
      dealerSettings.set(network_id, { ...sent, network_id })
      return new Success('保存成功')
    },
    'api/set/merchant_set/get_mer_option_data'({ type }: { type: string }) {
      if (!options[type]) throw new Refusal(`没有此设置：${type}`)
      return options[type]
    },
    'api/set/merchant_set/index': () => ({
      mobile: '02038001234',
      fuwu_mobiles: [
        { title: '服务热线（24 小时）', mobile: '02038001234' },
        { title: '配件咨询', mobile: '02038001235' },
        { title: '投诉监督', mobile: '13800138001' },
      ],
    }),

    // Without a cloud token, the app uploads files to this server.
    'api/merchant_user/upload/get_token': () => ({ upload_token: '', config: { protocol: '', domain: '' } }),
    'api/merchant_user/user/add_accset': () => ({ can_upload_file: 1 }),
    ...Object.fromEntries(
      ['upload_file', 'one', 'audio'].map(way => [
        `api/merchant_user/upload/${way}`,
        ({ href }: { href: string }) => new Success('上传成功', { href, url: href }),
      ]),
    ),
    'api/merchant_user/upload/avatar'({ href }: { href: string }, member) {
      member.user.avatar = href
      return new Success('头像已更新', { href, url: href })
    },
  }
}
