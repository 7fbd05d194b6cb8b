/*
 * Gives every question its own small Vue app and container, so one can lie on top of another. The
 * dialog's buttons and the registered overlay both end in `answer`, which resolves the promise and
 * starts the closing; the app is removed once the dialog reports that it has closed.
 */
import { Dialog, type DialogOptions } from 'vant'
import 'vant/es/dialog/style'
import { createApp, h, ref } from 'vue'
import { modalAttributes, registerOverlay } from './system'

export const confirmRemoval = (question = '确定要删除吗', title = '提示') =>
  confirm(question, { title, confirmButtonColor: 'var(--red)' })

/** Asks the user a question, also on top of another one. Going back means no. */
export function confirm(message: DialogOptions['message'], settings: DialogOptions = {}): Promise<boolean> {
  const { title = '提示' } = settings
  return new Promise(resolve => {
    const container = document.body.appendChild(document.createElement('div'))
    const show = ref(false)
    function answer(yes: boolean) {
      // Comes first, so that going back no longer reaches a question that has its answer.
      unregister()
      show.value = false
      resolve(yes)
    }
    const no = () => answer(false)
    const unregister = registerOverlay(no)

    function closed() {
      app.unmount()
      container.remove()
    }
    // Options before `...settings` are defaults that a caller can change, as `callPhone` does with
    // `showCancelButton`; those after it are fixed.
    const app = createApp(() =>
      h(Dialog, {
        showCancelButton: true,
        closeOnPopstate: false,
        // Scanners end with Enter, which must not mean yes.
        keyboardEnabled: false,
        ...settings,
        title,
        message,
        ...modalAttributes,
        'aria-label': typeof message === 'string' ? `${title}：${message}` : title,
        show: show.value,
        teleport: 'body',
        callback: (action?: string) => answer(action === 'confirm'),
        onClosed: closed,
      } as object),
    )
    app.mount(container)
    // Set after mounting, so that the dialog sees a change from hidden to shown.
    show.value = true
  })
}
