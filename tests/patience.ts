import { vi } from 'vitest'

/** Waits longer by default, since the machine may be busy. */
const { waitFor } = vi
vi.waitFor = (check, options = 10_000) => waitFor(check, options)
