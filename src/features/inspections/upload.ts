import { shallowReactive } from 'vue'
import { xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import { stored } from '@/api/stored'
import { ask } from '@/ui/ask'
import {
  changeRecord,
  dropRecords,
  type KeptRecord,
  type OfflineTask,
  removeIfFinished,
  unsentOf,
  updateOfflineTask,
} from './offline'
import { keyOf } from './tree'
import { ConnectionLost, markSent, uploadRecord } from './uploadRecord'

export interface Run {
  /** The state of each record as text, by the key of its object. */
  states: Map<string, string>
  running: boolean
  /** Sends no further records. Those being sent may still arrive. */
  stop: () => void
  ended: Promise<void>
}

/** The state of a record while there is no network. It continues by itself. */
export const WAITING = '等待上传'

/** The number of parallel uploads. More would only slow each other down. */
const AT_ONCE = 5

/** The latest run of each task. The next one waits until it has ended. */
const runs = new WeakMap<OfflineTask, Run>()

/**
 * Uploads the records of an offline task. The app may end at any time: each success is saved at once, and the next run
 * continues from there.
 */
export function upload(offline: OfflineTask): Run {
  const login = stored.user_token
  const mayContinue = () => run.running && stored.user_token === login
  const queue = unsentOf(offline)
  const states = shallowReactive(new Map(queue.map(({ record }) => [keyOf(record), '准备上传'])))
  const stopped = new AbortController()
  const previousRun = runs.get(offline)?.ended

  /** Changes that are being saved while further records are sent. */
  const saves: Promise<void>[] = []

  async function sendNext() {
    for (let kept = queue.shift(); kept && mayContinue(); kept = queue.shift()) {
      const key = keyOf(kept.record)
      const accepted = await send(key, text => states.set(key, text))
      saves.push(noteResult(key, accepted))
    }
  }

  async function noteResult(key: string, accepted?: KeptRecord) {
    if (accepted) await markSent(offline, accepted)
    // The user may have saved a new version meanwhile.
    const current = offline.records.get(key)
    if (current && !current.sent && !current.error) queue.push(current)
  }

  /** Tries until the server answers. Returns the record if it was accepted. */
  async function send(key: string, setState: (text: string) => void): Promise<KeptRecord | undefined> {
    for (let wait = 1000; mayContinue(); wait = Math.min(wait * 2, 30_000)) {
      const kept = offline.records.get(key)
      // The previous run may have sent it after all.
      if (!kept || kept.sent) {
        setState('上传成功')
        return undefined
      }
      try {
        return (await uploadRecord(offline, kept, { setState, mayContinue })) ? kept : undefined
      } catch (error) {
        // After a logout, the error isn't about the record.
        if (!mayContinue()) return undefined
        if (!(error instanceof ConnectionLost)) {
          const message = (error as Error).message
          setState(message)
          await changeRecord(offline, kept, { error: message })
          return undefined
        }
      }
      setState(WAITING)
      await waitForNetwork(wait, stopped.signal)
    }
    return undefined
  }

  async function runAll() {
    await previousRun
    do {
      await Promise.all(Array.from({ length: AT_ONCE }, sendNext))
      await Promise.all(saves.splice(0))
    } while (queue.length && mayContinue())
    if (stored.user_token === login) await catchUp(offline)
    run.running = false
  }

  function stop() {
    run.running = false
    stopped.abort()
  }

  const run: Run = shallowReactive<Run>({ states, running: true, stop, ended: Promise.resolve() })
  run.ended = runAll()
  runs.set(offline, run)
  return run
}

/** Waits for `wait` milliseconds, or until the phone is online. */
function waitForNetwork(wait: number, stopped: AbortSignal) {
  return new Promise<void>(resolve => {
    function go() {
      clearTimeout(timer)
      removeEventListener('online', go)
      resolve()
    }
    const timer = setTimeout(go, wait)
    addEventListener('online', go)
    stopped.addEventListener('abort', go)
  })
}

/** Updates an offline task from the server. If nothing is left to do, it is removed. */
export async function catchUp(offline: OfflineTask) {
  const records = [...offline.records.values()]
  if (records.some(({ sent, error }) => sent || error)) await reloadTask(offline, records)
  await removeIfFinished(offline)
}

/** Reloads the task, which then replaces the uploaded records and may show why others were refused. */
async function reloadTask(offline: OfflineTask, records: KeptRecord[]) {
  const task = await ask(xunjian_task_detail({ id: offline.task.id }), 'silent')
  if (!task) return
  try {
    await updateOfflineTask(offline, task)
  } catch (error) {
    // If there is no room for it, the records stay and show what was done.
    return console.warn('task not updated', error)
  }
  await dropRecords(
    offline,
    records.filter(({ sent }) => sent),
  )
}
