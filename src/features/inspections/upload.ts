import { shallowReactive } from 'vue'
import { xunjian_task_detail } from '@/api/endpoints/xunjian_task'
import { stored } from '@/api/stored'
import { ask } from '@/ui/ask'
import { CutOff, deliver, noteSent } from './deliver'
import { changeRecord, dropRecords, type KeptRecord, leaveFinished, type OfflineTask, renew, unsentOf } from './offline'
import { keyOf } from './tree'

export interface Run {
  /** How far each record is, in words, by the key of its object. */
  states: Map<string, string>
  running: boolean
  /** Nothing new goes out; what is on its way may arrive. */
  stop: () => void
  ended: Promise<void>
}

/** What a record says while there is no network. It goes on by itself when there is one. */
export const WAITING = '等待上传'

/** How many records leave at once: more would only take the network from each other. */
const AT_ONCE = 5

/** The latest run of each task: the next one waits until nothing of it is on its way. */
const runs = new WeakMap<OfflineTask, Run>()

/**
 * Sends what was done without a network. It may end anywhere, with the app too: what the server has taken is noted at
 * once, and the next run goes on from there.
 */
export function upload(offline: OfflineTask): Run {
  const login = stored.user_token
  const goesOn = () => run.running && stored.user_token === login
  const queue = unsentOf(offline)
  const states = shallowReactive(new Map(queue.map(({ record }) => [keyOf(record), '准备上传'])))
  const stopped = new AbortController()
  const before = runs.get(offline)?.ended

  /** What is written down while the next records leave. */
  const notes: Promise<void>[] = []

  async function work() {
    for (let kept = queue.shift(); kept && goesOn(); kept = queue.shift()) {
      const key = keyOf(kept.record)
      const sent = await send(key, text => states.set(key, text))
      notes.push(note(key, sent))
    }
  }

  async function note(key: string, sent?: KeptRecord) {
    if (sent) await noteSent(offline, sent)
    // The user may have saved a new version meanwhile.
    const present = offline.records.get(key)
    if (present && !present.sent && !present.fault) queue.push(present)
  }

  /** Tries until the server has said something. Gives what it has taken. */
  async function send(key: string, say: (text: string) => void): Promise<KeptRecord | undefined> {
    for (let wait = 1000; goesOn(); wait = Math.min(wait * 2, 30_000)) {
      const kept = offline.records.get(key)
      // The run before may have ended with it.
      if (!kept || kept.sent) {
        say('上传成功')
        return undefined
      }
      try {
        return (await deliver(offline, kept, { say, goesOn })) ? kept : undefined
      } catch (error) {
        // A login that has ended says nothing of the record.
        if (!goesOn()) return undefined
        if (!(error instanceof CutOff)) {
          const fault = (error as Error).message
          say(fault)
          await changeRecord(offline, kept, { fault })
          return undefined
        }
      }
      say(WAITING)
      await waitForNetwork(wait, stopped.signal)
    }
    return undefined
  }

  async function runAll() {
    await before
    do {
      await Promise.all(Array.from({ length: AT_ONCE }, work))
      await Promise.all(notes.splice(0))
    } while (queue.length && goesOn())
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

/** Waits a while, but no longer than until the phone says that it is online. */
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

/** Brings a task on the phone in line with what the server has. One with nothing left to do leaves the phone. */
export async function catchUp(offline: OfflineTask) {
  const records = [...offline.records.values()]
  if (records.some(({ sent, fault }) => sent || fault)) await takeWord(offline, records)
  await leaveFinished(offline)
}

/** Lets the server's word take the place of what it has taken, and tell why it took something not. */
async function takeWord(offline: OfflineTask, records: KeptRecord[]) {
  const task = await ask(xunjian_task_detail({ id: offline.task.id }), 'silent')
  if (!task) return
  try {
    await renew(offline, task)
  } catch (error) {
    // Without room for it, the records go on telling what was done.
    return console.warn('task not brought in line', error)
  }
  await dropRecords(
    offline,
    records.filter(({ sent }) => sent),
  )
}
