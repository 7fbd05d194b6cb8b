import { type Handlers, type OpenHandlers, Refusal, Said } from './server.ts'
import type { World } from './world.ts'

/** Signing in and out, rights and menus. */
export function accountHandlers(world: World): { open: OpenHandlers; guarded: Handlers } {
  let count = 0
  return {
    open: {
      'api/repair_app/login/login'({ username, password }) {
        const account = world.accounts.find(({ username: name, user }) => name === username || user.mobile === username)
        if (account?.password !== password) throw new Refusal('账号或密码错误')
        const token = `demo-${account!.user.id}-${++count}`
        world.logins.set(token, account!)
        return new Said('登录成功', { token, user: account!.user, expireAt: `${world.settings.today} 23:59:59` })
      },
    },
    guarded: {
      'api/merchant_user/routes/routes': (_, { routes }) => [{ router: 'root', children: routes }],
      'api/role/merchant_access/user_operation_list': (_, { using }) => using,
      'api/repair_app/login/logout'(_, member) {
        for (const [token, holder] of world.logins) if (holder === member) world.logins.delete(token)
        return new Said('已退出登录')
      },
    },
  }
}
