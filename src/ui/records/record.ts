import { inject, type InjectionKey, shallowReactive, watch } from 'vue'
import { type Reply, settle, succeeded } from '@/api/request'
import { leave, loadOnShow, pageKey } from '@/navigation/stack'
import { showToast } from '@/ui/toast'

export interface Shown<Data> {
  data?: Data
  /** Why there is none. */
  trouble: string
  /** The server says so: to ask again does not help. */
  isGone: boolean
  /** Whether the answer to the latest question is still to come. */
  loading: boolean
  /** `silent`: what is in sight stays when no answer came, and nothing is said. */
  reload: (how?: 'silent') => Promise<void>
}

/** Tells records inside this one that they are only a part of the page: the rest can be read without them. */
export const partKey: InjectionKey<boolean> = Symbol('part')

/** Records that the actions of their page are about. */
const own = new WeakSet<object>()
/** What is done on its page may put this record out of the user's reach: then the page closes. */
export const actOn = (record: object) => own.add(record)

/**
 * One record, or whatever else is asked for as a whole. It loads each time the page shows; with `on`, at once and
 * whenever that changes. What is in sight stays until the new answer is there, and only the answer to the latest
 * question counts.
 */
export function useRecord<Data>(fetch: () => Promise<Reply<Data>>, on?: () => unknown): Shown<Data> {
  const page = inject(pageKey, undefined)
  let run = 0
  const record: Shown<Data> = shallowReactive<Shown<Data>>({
    data: undefined,
    trouble: '',
    isGone: false,
    loading: false,
    reload,
  })

  /** What a page derives from an answer may fail: then the answer is one that cannot be read. */
  async function read(): Promise<Reply<Data>> {
    try {
      const reply = await settle(fetch())
      if (succeeded(reply) && reply.data === undefined) throw new Error('a good answer without the record')
      return reply
    } catch (error) {
      console.error('record not read', error)
      return { code: 0, msg: '网络或服务器异常，请稍后重试', data: undefined as Data }
    }
  }

  async function reload(how?: 'silent') {
    const mine = ++run
    Object.assign(record, { trouble: '', loading: true })
    const reply = await read()
    if (mine !== run) return
    record.loading = false
    const isUnanswered = reply.data === undefined
    // Whatever somebody else does later is none of the user's own doing.
    const hasActed = own.has(record) && !isUnanswered && page?.acted
    if (hasActed) page.acted = false
    if (succeeded(reply)) record.data = reply.data
    // Who was not heard can still read. Who was refused must not act on what is gone or closed.
    else if (record.data !== undefined && isUnanswered) {
      if (!how) showToast(reply.msg)
    } else if (record.data !== undefined && hasActed) {
      // What the user did took it out of his sight: he has read how that ended.
      await leave(page!)
    } else {
      const trouble = reply.msg || '加载失败，请稍后重试'
      // A record that depends on a choice on the page may exist for another choice, unless it is what the page is about.
      Object.assign(record, { data: undefined, trouble, isGone: !isUnanswered && (!on || own.has(record)) })
    }
  }

  if (on) watch(on, () => reload(), { immediate: true })
  else loadOnShow(reload)
  return record
}
