import { afterEach } from 'vitest'
import '../src/style.css'

/** What a failed test leaves open must not fail the next attempt: sheets and questions, and then the pages. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  const { closeAll } = await import('../src/platform/system')
  const { back, currentPage } = await import('../src/navigation/stack')
  closeAll()
  if (currentPage.value) await back(Infinity)
})
