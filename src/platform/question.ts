import { closeDialog, type DialogOptions, showConfirmDialog } from 'vant'
import 'vant/es/dialog/style'
import { layOver } from './system'

/** Asks the user a question. Leaving it open is a no. */
export function confirm(message: DialogOptions['message'], settings: DialogOptions = {}): Promise<boolean> {
  return new Promise(resolve => {
    function answer(yes: boolean) {
      forget()
      closeDialog()
      resolve(yes)
    }
    const no = () => answer(false)
    const forget = layOver(no)
    showConfirmDialog({ title: '提示', message, closeOnPopstate: false, ...settings }).then(() => answer(true), no)
  })
}
