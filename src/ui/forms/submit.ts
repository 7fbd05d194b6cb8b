import { ref } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { back, currentPage, usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { SENT_BEFORE } from '@/ui/unheard'
import { showToast } from '@/ui/toast'
import { sendingUnsaved } from './unsaved'

type CloseSoon = (after?: number, leave?: () => unknown) => Promise<void>

interface Submission<Data, How> {
  /** Looks at the input in the order of the page and says what is wrong first; nothing when all is well. */
  check?: (how: How) => string | undefined
  send: (how: How) => Promise<Reply<Data>>
  /**
   * What follows a save; the guard holds until it is done. Without it the page closes after a moment, as it does by
   * `closeSoon`.
   */
  done?: (data: Data, closeSoon: CloseSoon, how: How) => unknown
  /** What a second tap is told while the first one is on its way. */
  busyText?: string
}

/**
 * One save at a time. The user reads the server's answer in every case; after a refusal or a lost connection the page
 * is as it was and can send again. A page with several buttons calls `submitAs` and hears which one it was.
 */
export function useSubmit<Data, How = void>({ check, send, done, busyText = '请勿连续提交' }: Submission<Data, How>) {
  const page = usePage()
  const busy = ref(false)
  /** No answer came: the server may have saved it all the same. */
  let unheard = false

  async function submitAs(how: How) {
    if (busy.value) return showToast(busyText)
    const fault = check?.(how)
    if (fault) return showToast(fault)
    busy.value = true
    let closing = false
    try {
      if (unheard && !(await confirm(SENT_BEFORE))) return
      const ended = await sendingUnsaved(page)
      const reply = await settle(send(how))
      const saved = succeeded(reply)
      unheard = !!reply.unheard
      ended(saved ? 'saved' : unheard ? 'unheard' : 'refused')
      if (saved) page.acted = true
      tell(reply)
      closing = saved && !done
      if (closing) void closeSoon()
      else if (saved) await done!(reply.data, closeSoon, how)
    } finally {
      busy.value = closing
    }
  }

  /** Leaves the page once its last toast was read, unless the user was quicker. */
  const closeSoon: CloseSoon = async (after = 1500, leave = () => back()) => {
    await new Promise(passed => setTimeout(passed, after))
    if (currentPage.value === page) await leave()
  }

  return { busy, submit: () => submitAs(undefined as How), submitAs, closeSoon }
}
