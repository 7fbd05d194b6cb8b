import { clear, createStore } from 'idb-keyval'
import { afterEach, beforeEach } from 'vitest'
import '../src/style.css'
import { letTapsThrough } from './toasts.ts'

letTapsThrough()

let hasFailed = false

/** Closes the overlays and then the pages that a failed test left open, else its retry would fail, too. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  hasFailed = true
  const { closeOverlays } = await import('../src/platform/system')
  const { back, currentPage } = await import('../src/navigation/stack')
  closeOverlays()
  if (currentPage.value) await back(Infinity)
  // Waits until they have faded out, else the retry would still find them.
  await new Promise(faded => setTimeout(faded, 500))
})

/** Clears the data that the failed test has stored. `recall` waits until all of it is written. */
beforeEach(async () => {
  if (!hasFailed) return
  hasFailed = false
  const { recall } = await import('../src/ui/work')
  await recall('')
  await clear(createStore('files', 'files'))
})
