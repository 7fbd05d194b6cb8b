import { afterEach, vi } from 'vitest'
import '../src/style.css'

/** A busy machine gets the time that it needs. */
const { waitFor } = vi
vi.waitFor = (check, options = 10_000) => waitFor(check, options)

/** A sheet that a failed test leaves open must not fail the next one. */
afterEach(({ task }) => void (task.result?.state === 'fail' && dispatchEvent(new PopStateEvent('popstate'))))
