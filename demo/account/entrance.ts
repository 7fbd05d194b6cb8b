/*
 * Answers requests that need no login, from one closure that holds the sent codes, the newcomers
 * and a token counter. A code goes through three calls: send creates its entry, is_right_code
 * marks it as verified, and pass_reset or register uses it up. Registered accounts stay in the
 * closure instead of world.accounts, so lookups here go through byName, which searches both. A
 * login puts its token into world.logins.
 */
import type { ServerText } from '../../src/api/endpoints/home'
import { type Account, newcomer } from '../people.ts'
import { type OpenHandlers, Refusal, Success } from '../answer.ts'
import { same } from '../tools.ts'
import type { World } from '../world.ts'

/** The code in all text messages of the demo. */
const CODE = '123456'
const CODE_LIFETIME = 10 * 60_000
const MAX_TRIES = 5

const articles: Record<string, ServerText> = {
  1: {
    title: '隐私协议',
    content: `<p>我们重视您的个人信息。本协议说明我们如何收集和使用这些信息。</p>
<h3>一、我们收集什么</h3><p>账号资料、您提交的订单内容和照片，以及上班期间的位置。</p>
<h3>二、用来做什么</h3><p>安排维修、计算路程、向客户说明进度。不会用于其他目的。</p>
<h3>三、您的权利</h3><p>您可以随时在手机设置中关闭定位、相机等权限，也可以申请注销账号。</p>`,
  },
  2: {
    title: '用户协议',
    content: `<p>欢迎使用。登录即表示您同意以下约定。</p>
<h3>一、账号</h3><p>账号由您所在的单位开通，请妥善保管密码，不要借给他人使用。</p>
<h3>二、使用</h3><p>请如实填写维修记录和费用。客户资料只能用于完成订单。</p>
<h3>三、责任</h3><p>因网络或设备故障造成的延误，请及时与调度员联系。</p>`,
  },
}

/**
 * The latest code of one mobile number. Sending again replaces the entry, which restarts the time
 * and resets tries and verified.
 */
interface SentCode {
  until: number
  tries: number
  verified: boolean
}

/** Endpoints without a login: signing in, codes by text message, registration, forgotten passwords, articles. */
export function entranceHandlers(world: World): OpenHandlers {
  // Goes up with each login, so two logins of user 3 get different tokens, such as demo-3-1 and
  // demo-3-2.
  let count = 0
  const codes = new Map<string, SentCode>()
  /** The first users of companies that registered here. */
  const newcomers: Account[] = []
  const byName = (name: string) =>
    [...world.accounts, ...newcomers].find(({ username, user }) => username === name || user.mobile === name)

  /** Accepts a code once, if it was sent to this number and verified. */
  function useCode(mobile: string, code?: string) {
    const sent = codes.get(mobile)
    // The ten minutes count from sending, not from verifying, so a verified code can still expire
    // before the form is submitted.
    if (!sent?.verified || sent.until < Date.now() || !same(code, CODE))
      throw new Refusal('验证码无效或已过期，请重新获取')
    codes.delete(mobile)
  }

  function checkPassword(password = '') {
    if (password.length < 6 || password.length > 20) throw new Refusal('请输入6-20位数的密码')
  }

  return {
    'api/repair_app/login/login'({ username, password }: Record<string, string>) {
      const account = byName(username)
      if (!account || account.password !== password) throw new Refusal('账号或密码错误')
      const token = `demo-${account.user.id}-${++count}`
      world.logins.set(token, account)
      return new Success('登录成功', { token, user: account.user, expireAt: `${world.now().slice(0, 10)} 23:59:59` })
    },

    'api/repair_app/public/find_user'({ mobile }: Record<string, string>) {
      const account = byName(mobile)
      if (!account) throw new Refusal('账号不存在')
      return { mobile: account.user.mobile }
    },
    'api/repair_app/public/send'({ mobile }: Record<string, string>) {
      if (!/^1\d{10}$/.test(mobile)) throw new Refusal('请输入正确的手机号')
      codes.set(mobile, { until: Date.now() + CODE_LIFETIME, tries: 0, verified: false })
      return new Success('验证码已发送')
    },
    'api/repair_app/public/is_right_code'({ mobile, code }: Record<string, string>) {
      const sent = codes.get(mobile)
      // The count goes up before the comparison, and right codes count too. Tries one to five pass
      // this line; the sixth gives 6 > 5 and is refused even with the right code.
      if (!sent || sent.until < Date.now() || ++sent.tries > MAX_TRIES) throw new Refusal('验证码已失效，请重新获取')
      if (!same(code, CODE)) throw new Refusal('验证码错误')
      sent.verified = true
    },
    'api/repair_app/public/pass_reset'({ mobile, password, code }: Record<string, string>) {
      // Comes before useCode, so a password of the wrong length doesn't use up the code and the
      // user can submit again.
      checkPassword(password)
      useCode(mobile, code)
      const account = byName(mobile)
      if (!account) throw new Refusal('账号不存在')
      account.password = password
      world.signOut(account)
      return new Success('密码已修改，请重新登录')
    },
    'api/repair_app/register/register'({ mobile, name, contact, password, code }: Record<string, string>) {
      checkPassword(password)
      if (!name || !contact) throw new Refusal('请填写单位名称和联系人')
      // Also before useCode, for the same reason. The search covers newcomers, so a number can't
      // register twice.
      if (byName(mobile)) throw new Refusal('该手机号已注册')
      useCode(mobile, code)
      // Continues the count over both lists: with five accounts in the world and one newcomer, the
      // next id is 7.
      const id = world.accounts.length + newcomers.length + 1
      newcomers.push(newcomer({ id, mobile, contact, com_name: name, password }))
      return new Success('注册成功')
    },

    'api/repair_app/public/get_article'({ article_id }: Record<string, string>) {
      if (!articles[article_id]) throw new Refusal('文章不存在')
      return articles[article_id]
    },
    'api/repair_app/public/sys_set': () => ({}),
    'api/repair_app/public/check_version': () => ({ update_flag: 0, wgt_flag: 0 }),
  }
}
