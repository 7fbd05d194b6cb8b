import { user_logout } from '@/api/user'
import { settled, succeeded } from '@/common/ask'
import { confirm } from '@/common/dialogs'
import { loginOut } from '@/common/session'
import { showToast, whileBusy } from '@/common/toast'

/** Asks the user, ends the login on the server, and only then on the phone. */
export async function confirmLogOut() {
  if (!(await confirm('确认退出当前账户吗？'))) return
  const reply = await whileBusy('加载中', settled(user_logout()))
  if (succeeded(reply)) await loginOut()
  else showToast(reply.msg)
}
