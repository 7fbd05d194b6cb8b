import { inject, type InjectionKey, shallowReactive, watch } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { leave, loadOnShow, pageKey } from '@/navigation/stack'
import { showToast } from '@/ui/toast'

export interface RecordState<Data> {
  data?: Data
  /** Why it failed to load. */
  loadError: string
  /** The server refused it, so that a retry won't help. */
  isGone: boolean
  /** Whether the latest request is still running. */
  loading: boolean
  /** `silent`: if no answer comes, the user is not told. */
  reload: (how?: 'silent') => Promise<void>
}

/** Tells a `<RecordView>` that it is inside another one: without its record, the rest of the page is still useful. */
export const partKey: InjectionKey<boolean> = Symbol('part')

const mainRecords = new WeakSet<object>()
/** Marks a record as the subject of its page's actions. If the user can't see it after one, the page closes. */
export const markAsMain = (record: object) => mainRecords.add(record)

/**
 * Loads one record, or any other data as a whole, each time the page appears; with `watched`, at once and whenever that
 * value changes. Old data stays visible until the new has arrived, and only the latest request counts.
 */
export function useRecord<Data>(fetch: () => Promise<Reply<Data>>, watched?: () => unknown): RecordState<Data> {
  const page = inject(pageKey, undefined)
  let latestRun = 0
  const record: RecordState<Data> = shallowReactive<RecordState<Data>>({
    data: undefined,
    loadError: '',
    isGone: false,
    loading: false,
    reload,
  })

  /** Loads the record. An answer that the page can't process counts as none. */
  async function read(): Promise<Reply<Data>> {
    try {
      const reply = await settle(fetch())
      if (succeeded(reply) && reply.data === undefined) throw new Error('the answer has no data')
      return reply
    } catch (error) {
      console.error('record not loaded', error)
      return { code: 0, msg: '网络或服务器异常，请稍后重试', data: undefined as Data }
    }
  }

  async function reload(how?: 'silent') {
    const thisRun = ++latestRun
    Object.assign(record, { loadError: '', loading: true })
    const reply = await read()
    if (thisRun !== latestRun) return
    record.loading = false
    const isUnanswered = reply.data === undefined
    // Only the user's own action may close the page, not what others do later.
    const hasActed = mainRecords.has(record) && !isUnanswered && page?.acted
    if (hasActed) page.acted = false
    if (succeeded(reply)) record.data = reply.data
    // Without an answer, old data stays. After a refusal it goes: the record may be gone or closed.
    else if (record.data !== undefined && isUnanswered) {
      if (!how) showToast(reply.msg)
    } else if (record.data !== undefined && hasActed) {
      // The record is gone because of the user's own action, whose result he has read.
      await leave(page)
    } else {
      const loadError = reply.msg || '加载失败，请稍后重试'
      // With `watched`, the next value may have data again, so only the page's main record can be gone.
      Object.assign(record, {
        data: undefined,
        loadError,
        isGone: !isUnanswered && (!watched || mainRecords.has(record)),
      })
    }
  }

  if (watched) watch(watched, () => reload(), { immediate: true })
  else loadOnShow(reload)
  return record
}
