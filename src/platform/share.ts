import { showToast } from 'vant'
import 'vant/es/toast/style'
import { copy } from './clipboard'

/** Offers a link to the phone's other apps; browsers that can't do that copy it. */
export async function share(link: { title: string; text?: string; url: string }) {
  const { Share } = await import('@capacitor/share')
  if (!(await Share.canShare()).value) {
    showToast((await copy(link.url)) ? '链接已复制，可粘贴发送' : '当前浏览器不支持分享')
    return
  }
  // Closing the sheet is no failure.
  await Share.share(link).catch(() => {})
}
