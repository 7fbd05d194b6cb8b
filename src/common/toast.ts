import { showLoadingToast, showToast as show } from 'vant'
import 'vant/es/toast/style'

/** Says something in the middle of the screen; touches wait while it shows. */
export function showToast(message?: string) {
  show({ message: message || '请求失败！', duration: 1500, forbidClick: true, wordBreak: 'break-word' })
}

/** Covers the screen until the work is done. */
export async function whileBusy<T>(message: string, work: Promise<T>): Promise<T> {
  const toast = showLoadingToast({ message, duration: 0, forbidClick: true })
  try {
    return await work
  } finally {
    toast.close()
  }
}
