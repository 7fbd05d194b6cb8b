import { closeDialog, type DialogOptions, showConfirmDialog } from 'vant'
import 'vant/es/dialog/style'
import { onBackButton } from './system'

/** Asks the user a question. Leaving it open is a no. */
export function confirm(message: DialogOptions['message'], settings: DialogOptions = {}): Promise<boolean> {
  return new Promise(resolve => {
    function answer(yes: boolean) {
      forget()
      removeEventListener('popstate', no)
      closeDialog()
      resolve(yes)
    }
    const no = () => answer(false)
    const forget = onBackButton(no)
    addEventListener('popstate', no)
    showConfirmDialog({ title: '提示', message, ...settings }).then(() => answer(true), no)
  })
}
