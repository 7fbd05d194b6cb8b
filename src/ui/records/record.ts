import { inject, shallowReactive, watch } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { back, currentPage, loadOnShow, pageKey } from '@/navigation/stack'
import { showToast } from '@/ui/toast'

export interface Shown<Data> {
  data?: Data
  /** Why there is none. */
  trouble: string
  /** `silent`: what is in sight stays when no answer came, and nothing is said. */
  reload: (how?: 'silent') => Promise<void>
}

/**
 * One record, or whatever else is asked for as a whole. It loads each time the page shows; with `on`, at once and
 * whenever that changes. What is in sight stays until the new answer is there, and only the answer to the latest
 * question counts.
 */
export function useRecord<Data>(fetch: () => Promise<Reply<Data>>, on?: () => unknown): Shown<Data> {
  const page = inject(pageKey, undefined)
  let run = 0
  const record: Shown<Data> = shallowReactive<Shown<Data>>({ data: undefined, trouble: '', reload })

  async function reload(how?: 'silent') {
    const mine = ++run
    record.trouble = ''
    const reply = await settle(fetch())
    if (mine !== run) return
    if (succeeded(reply)) record.data = reply.data
    // Who was not heard can still read. Who was refused must not act on what is gone or closed.
    else if (record.data !== undefined && reply.data === undefined) {
      if (!how) showToast(reply.msg)
    } else if (record.data !== undefined && page?.acted && page === currentPage.value) {
      // What the user did took it out of his sight: he has read how that ended.
      page.acted = false
      await back()
    } else Object.assign(record, { data: undefined, trouble: reply.msg || '加载失败，请稍后重试' })
  }

  if (on) watch(on, () => reload(), { immediate: true })
  else loadOnShow(() => reload())
  return record
}
