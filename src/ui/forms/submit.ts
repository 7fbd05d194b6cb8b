import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { leave, markActed, reloadCurrentPage, usePage } from '@/navigation/stack'
import { isFetching } from '@/platform/modal'
import { tell } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { sendOnce } from '@/ui/sendOnce'
import { showToast } from '@/ui/toast'
import { matchesSent, nameOf, registerForm, type Work } from '@/ui/work'

export const SAVED_BEFORE = '上次提交的内容已经保存成功。确定要再提交现在的内容吗？'

type CloseSoon = (delay?: number, go?: () => unknown) => Promise<void>

interface Submission<Data, How> {
  /** Returns the first error, in the order of the page; undefined if there is none. */
  check?: (how: How) => string | undefined
  /** Runs before sending, for example to merge others' changes. False stops the save, after telling the user why. */
  ready?: () => Promise<boolean>
  send: (how: How) => Promise<Reply<Data>>
  /**
   * Runs after a save, and blocks further ones meanwhile. By default the page closes after a moment, as with
   * `closeSoon`.
   */
  done?: (data: Data, closeSoon: CloseSoon, how: How) => unknown
  /** Whether the work is still unfinished after this reply, so that its draft stays. */
  isUnfinished?: (data: Data) => boolean
  /** The message for a second tap during a save. */
  busyText?: string
  /** The question before sending again if no answer came the last time. */
  question?: string
}

/**
 * Sends one save at a time and always shows the server's answer. After a refusal or a lost connection, the input stays
 * and can be sent again. Pages with several buttons call `submitAs` with the one tapped.
 */
export function useSubmit<Data, How = void>(
  work: Work,
  { check, ready, send, done, isUnfinished, busyText = '请勿连续提交', question }: Submission<Data, How>,
) {
  const page = usePage()
  const busy = ref(false)
  const name = nameOf(work)
  /** Set once a save from an earlier visit succeeds late, maybe while this form asks a question or waits. */
  const lateSave = shallowRef<{ sent?: string[] }>()
  /** Whether that save contained the current input, or what was last sent or resumed. Forms without a draft can't tell. */
  const isSaved = computed(
    () => !!lateSave.value && lateSave.value.sent?.length !== 0 && matchesSent(name, lateSave.value.sent),
  )
  onScopeDispose(registerForm(name, { end: (how, sent) => void (lateSave.value = how ? { sent } : lateSave.value) }))

  async function submitAs(how: How) {
    if (busy.value) return showToast(busyText)
    // The loading toast blocks the page only until another message replaces it, such as that of a finished upload.
    if (isFetching()) return showToast('加载中，请稍候')
    const error = check?.(how)
    if (error) return showToast(error)
    busy.value = true
    let isClosing = false
    try {
      if (ready && !(await ready())) return
      if (isSaved.value && !(await confirm(SAVED_BEFORE))) return
      lateSave.value = undefined
      const reply = await sendOnce(work, () => send(how), { question, isUnfinished })
      if (!reply) return
      const saved = succeeded(reply)
      if (saved) lateSave.value = undefined
      if (saved || reply.unanswered) markActed(page)
      // A refusal often means that a colleague was quicker, so the page is out of date.
      if (!saved) reloadCurrentPage()
      tell(reply)
      isClosing = saved && !done
      if (isClosing) void closeSoon()
      else if (saved) await done!(reply.data, closeSoon, how)
    } finally {
      busy.value = isClosing
    }
  }

  /** Leaves the page after a moment to read its last toast, unless the user has left it already. */
  const closeSoon: CloseSoon = async (delay = 1500, go) => {
    await new Promise(resolve => setTimeout(resolve, delay))
    await leave(page, go)
  }

  return { busy, isSaved, submit: () => submitAs(undefined as How), submitAs, closeSoon }
}
