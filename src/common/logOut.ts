import { showConfirmDialog } from 'vant'
import 'vant/es/dialog/style'
import { user_logout } from '@/api/user'
import { settled, succeeded } from './ask'
import { loginOut } from './session'
import { showToast, whileBusy } from './toast'

/** Asks the user, ends the login on the server, and only then on the phone. */
export async function confirmLogOut() {
  try {
    await showConfirmDialog({ title: '提示', message: '确认退出当前账户吗？' })
  } catch {
    return
  }
  const reply = await whileBusy('加载中', settled(user_logout()))
  if (succeeded(reply)) await loginOut()
  else showToast(reply.msg)
}
