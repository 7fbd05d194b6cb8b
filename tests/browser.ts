import { clear, createStore } from 'idb-keyval'
import { afterEach, beforeEach } from 'vitest'
import '../src/style.css'
import { letTapsThrough } from './toasts.ts'

letTapsThrough()

let hasFailed = false

/** What a failed test leaves open must not fail the next attempt: sheets and questions, and then the pages. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  hasFailed = true
  const { closeAll } = await import('../src/platform/system')
  const { back, currentPage } = await import('../src/navigation/stack')
  closeAll()
  if (currentPage.value) await back(Infinity)
  // Until they have faded they can be found beside those of the next attempt.
  await new Promise(faded => setTimeout(faded, 500))
})

/** Nor may what the phone remembers of it. Components write that as they go: it is read to have it written. */
beforeEach(async () => {
  if (!hasFailed) return
  hasFailed = false
  const { recall } = await import('../src/ui/work')
  await recall('')
  await clear(createStore('files', 'files'))
})
