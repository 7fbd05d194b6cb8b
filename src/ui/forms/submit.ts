import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { leave, loadAnew, noteDone, usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { confirm } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'
import { sendOnce } from '@/ui/unheard'
import { holdSent, joinWork, nameOf, type Work } from '@/ui/work'

export const SAVED_BEFORE = '刚才提交的内容已经保存成功。确定要再提交一次吗？'

const taken = <Data>(): Reply<Data> => ({ code: 0, msg: '刚才已提交成功，无需重复提交', data: null as Data })

type CloseSoon = (after?: number, go?: () => unknown) => Promise<void>

interface Submission<Data, How> {
  /** Looks at the input in the order of the page and says what is wrong first; nothing when all is well. */
  check?: (how: How) => string | undefined
  /** What the server has to be asked before; false when the user is to look again, and was told why. */
  ready?: () => Promise<boolean>
  send: (how: How) => Promise<Reply<Data>>
  /**
   * What follows a save; the guard holds until it is done. Without it the page closes after a moment, as it does by
   * `closeSoon`.
   */
  done?: (data: Data, closeSoon: CloseSoon, how: How) => unknown
  /** Whether the work goes on after this answer: what was typed for it stays. */
  goesOn?: (data: Data) => boolean
  /** What a second tap is told while the first one is on its way. */
  busyText?: string
  /** What is asked before it is sent again that nobody answered. */
  again?: string
}

/**
 * One save at a time. The user reads the server's answer in every case; after a refusal or a lost connection the page
 * is as it was and can send again. A page with several buttons calls `submitAs` and hears which one it was.
 */
export function useSubmit<Data, How = void>(
  work: Work,
  { check, ready, send, done, goesOn, busyText = '请勿连续提交', again }: Submission<Data, How>,
) {
  const page = usePage()
  const busy = ref(false)
  const name = nameOf(work)
  /** What an earlier visit of the page has saved: its answer came late, perhaps while this one asks or waits. */
  const late = shallowRef<{ sent?: string[] }>()
  /** Whether that was what stands here now. A form that keeps nothing of what is entered cannot tell. */
  const isSaved = computed(() => !!late.value && late.value.sent?.length !== 0 && holdSent(name, late.value.sent))
  onScopeDispose(joinWork(name, { ended: (how, sent) => void (late.value = how ? { sent } : late.value) }))

  async function submitAs(how: How) {
    if (busy.value) return showToast(busyText)
    const fault = check?.(how)
    if (fault) return showToast(fault)
    busy.value = true
    let closing = false
    try {
      if (ready && !(await ready())) return
      if (isSaved.value && !(await confirm(SAVED_BEFORE))) return
      late.value = undefined
      const once = async () => (isSaved.value ? taken<Data>() : send(how))
      const reply = await sendOnce(work, once, { question: again, goesOn })
      if (!reply) return
      const saved = succeeded(reply)
      if (saved) late.value = undefined
      if (saved || reply.unheard) noteDone(page)
      // Often somebody else was quicker: what the page shows is no longer true.
      if (!saved) loadAnew()
      tell(reply)
      closing = saved && !done
      if (closing) void closeSoon()
      else if (saved) await done!(reply.data, closeSoon, how)
    } finally {
      busy.value = closing
    }
  }

  /** Leaves the page once its last toast was read, unless the user was quicker. */
  const closeSoon: CloseSoon = async (after = 1500, go) => {
    await new Promise(passed => setTimeout(passed, after))
    await leave(page, go)
  }

  return { busy, isSaved, submit: () => submitAs(undefined as How), submitAs, closeSoon }
}
