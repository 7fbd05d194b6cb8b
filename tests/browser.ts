import { clear, createStore } from 'idb-keyval'
import { afterEach, beforeEach } from 'vitest'
import '../src/style.css'
import { letTapsThrough } from './toasts.ts'

letTapsThrough()

let hasFailed = false

/** Closes what a failed test left open, else its retry would fail, too: first overlays, then pages. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  hasFailed = true
  const { closeAll } = await import('../src/platform/system')
  const { back, currentPage } = await import('../src/navigation/stack')
  closeAll()
  if (currentPage.value) await back(Infinity)
  // While they fade out, the retry would still find them.
  await new Promise(faded => setTimeout(faded, 500))
})

/** Clears what the failed test has stored on the phone. `recall` waits until all of it is written. */
beforeEach(async () => {
  if (!hasFailed) return
  hasFailed = false
  const { recall } = await import('../src/ui/work')
  await recall('')
  await clear(createStore('files', 'files'))
})
