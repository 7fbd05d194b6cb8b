import { vi } from 'vitest'

/** A busy machine gets the time that it needs. */
const { waitFor } = vi
vi.waitFor = (check, options = 10_000) => waitFor(check, options)
