import { setToastDefaultOptions, showLoadingToast, showToast as show, type ToastOptions } from 'vant'
import 'vant/es/toast/style'
import { nextTick } from 'vue'

/** Makes screen readers announce every toast immediately, including those of `platform/`. */
setToastDefaultOptions({ role: 'alert' } as ToastOptions)

/** Shows a message, by default in the middle of the screen, which ignores taps meanwhile. */
export function showToast(message?: string, position: ToastOptions['position'] = 'middle') {
  show({ message: message || '请求失败！', position, duration: 1500, forbidClick: true, wordBreak: 'break-word' })
}

/** Shows a loading toast until the promise settles. Messages shown meanwhile stay. */
export async function withLoadingToast<T>(message: string, promise: Promise<T>): Promise<T> {
  const toast = showLoadingToast({ message, duration: 0, forbidClick: true })
  try {
    return await promise
  } finally {
    await nextTick()
    // There is only one toast at a time: a message has replaced this one.
    const isReplaced = document.querySelector('.van-toast:not(.van-toast--loading)')
    if (!isReplaced) toast.close()
  }
}
