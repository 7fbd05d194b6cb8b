import { user_logout } from '@/api/endpoints/user'
import { settle, succeeded } from '@/api/request'
import { loginOut } from '@/features/account/session'
import { confirm } from '@/ui/dialogs'
import { showToast, withLoadingToast } from '@/ui/toast'

/** Asks the user, then logs out on the server, and only then on the phone. */
export async function confirmLogOut() {
  if (!(await confirm('确认退出当前账户吗？'))) return
  const reply = await withLoadingToast('加载中', settle(user_logout()))
  if (succeeded(reply)) await loginOut()
  else showToast(reply.msg)
}
