import { setToastDefaultOptions, showLoadingToast, showToast as show, type ToastOptions } from 'vant'
import 'vant/es/toast/style'

/** Screen readers say at once what a toast says, also one that the phone's facilities show. */
setToastDefaultOptions({ role: 'alert' } as ToastOptions)

/** Whether a toast covers the screen. A message takes its place, since there is one at a time. */
let covered = false

/** Says something in the middle of the screen; touches wait while it shows. */
export function showToast(message?: string) {
  covered = false
  show({ message: message || '请求失败！', duration: 1500, forbidClick: true, wordBreak: 'break-word' })
}

/** Covers the screen until the work is done. What the work has to say stays. */
export async function whileBusy<T>(message: string, work: Promise<T>): Promise<T> {
  const toast = showLoadingToast({ message, duration: 0, forbidClick: true })
  covered = true
  try {
    return await work
  } finally {
    if (covered) toast.close()
  }
}
