import { showToast } from 'vant'
import 'vant/es/toast/style'
import { copy } from './clipboard'

/** Offers a link to the phone's other apps. A browser that cannot do that copies it. */
export async function share(link: { title: string; text?: string; url: string }) {
  const { Share } = await import('@capacitor/share')
  if (!(await Share.canShare()).value) {
    showToast((await copy(link.url)) ? '链接已复制，可粘贴发送' : '当前浏览器不支持分享')
    return
  }
  // The user may close the sheet again; that is no failure.
  await Share.share(link).catch(() => {})
}
