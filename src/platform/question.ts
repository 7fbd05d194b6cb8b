import { Dialog, type DialogOptions } from 'vant'
import 'vant/es/dialog/style'
import { createApp, h, ref } from 'vue'
import { layOver } from './system'

/** Asks before something is deleted. */
export const confirmRemoval = (question = '确定要删除吗', title = '提示') =>
  confirm(question, { title, confirmButtonColor: 'var(--red)' })

/** Asks the user a question, also above another one that is still open. Leaving it open is a no. */
export function confirm(message: DialogOptions['message'], settings: DialogOptions = {}): Promise<boolean> {
  return new Promise(resolve => {
    const place = document.body.appendChild(document.createElement('div'))
    const show = ref(true)
    function answer(yes: boolean) {
      forget()
      show.value = false
      resolve(yes)
    }
    const no = () => answer(false)
    const forget = layOver(no)

    function closed() {
      app.unmount()
      place.remove()
    }
    const app = createApp(() =>
      h(Dialog, {
        title: '提示',
        showCancelButton: true,
        closeOnPopstate: false,
        ...settings,
        message,
        show: show.value,
        teleport: 'body',
        callback: (action?: string) => answer(action === 'confirm'),
        onClosed: closed,
      } as object),
    )
    app.mount(place)
  })
}
