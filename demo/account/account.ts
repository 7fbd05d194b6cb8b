import type { user_data, user_question, user_suggest } from '../../src/api/endpoints/user'
import { type Handlers, Refusal, Success } from '../answer.ts'
import type { World } from '../world.ts'

type Answer<Api extends (...sent: never[]) => Promise<{ data: unknown }>> = Awaited<ReturnType<Api>>['data']

const questions: Answer<typeof user_question> = [
  {
    question: '怎样接收新订单？',
    ask: '<p>打开<b>订单</b>，在“待接单”中选择订单，点击“接单”。新订单也会出现在首页的消息提醒中。</p>',
  },
  {
    question: '到了现场无法签到怎么办？',
    ask: '<p>请先确认：</p><ul><li>手机定位已打开</li><li>您在客户地址附近</li></ul><p>仍然不行，请联系调度员。</p>',
  },
  { question: '回执提交后还能修改吗？', ask: '<p>审核通过之前可以修改：打开订单，在更多操作中选择“编辑回执”。</p>' },
]

/** The signed-in user's rights, menu and profile. */
export function accountHandlers(world: World): Handlers {
  return {
    'api/merchant_user/routes/routes': (_: unknown, { routes }) => [{ router: 'root', children: routes }],
    'api/role/merchant_access/user_operation_list': (_: unknown, { using }) => using,
    'api/repair_app/login/logout'(_: unknown, member) {
      world.signOut(member)
      return new Success('已退出登录')
    },
    'api/repair/index/get_user_data': (_: unknown, { user }): Answer<typeof user_data> => ({
      user,
      merchant_data: { level_value: Number(world.settings.dealers) },
    }),
    'api/repair_app/user/index': (_: unknown, { user, com_name, is_work }) => ({
      user_data: { name: user.name, mobile: user.mobile, avatar: user.avatar, com_name, is_work },
      kf_tel: '02038001234',
    }),
    'api/repair_app/user/update_status'({ is_work }: { is_work: number }, member) {
      member.is_work = Number(is_work)
    },
    'api/repair_app/user/question_list': () => questions,
    'api/repair_app/user/add_suggest'({ type, content }: Parameters<typeof user_suggest>[0]) {
      if (!type || !content) throw new Refusal('请填写类型和内容')
      return new Success('提交成功，感谢您的反馈')
    },
  }
}
