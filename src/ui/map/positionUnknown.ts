import { currentPage, type Page } from '@/navigation/stack'
import { confirm } from '@/ui/dialogs'

/** Tells the user that the phone's position is unknown, unless he has left the page that needs it. */
export async function showPositionUnknown(page: Page) {
  if (currentPage.value !== page) return
  const message = '暂无法获取定位信息，请尝试手动打开系统位置信息或开启APP位置授权'
  await confirm(message, { title: '温馨提示', showCancelButton: false })
}
