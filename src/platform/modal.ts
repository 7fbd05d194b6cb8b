import { type Component, createApp } from 'vue'
import { registerOverlay } from './system'

/** Cancels the current fetch. */
let cancel: (() => void) | undefined
export const cancelFetch = () => cancel?.()
/** Whether data for a tap is still being fetched. */
export const isFetching = () => !!cancel

/**
 * Fetches data that a tap needs, for one tap at a time. Undefined for further taps, and if the user goes back or opens
 * another page meanwhile. `show` tells the user that it's loading.
 */
export async function fetchCancellable<Wanted>(
  fetch: () => Promise<Wanted>,
  show = (work: Promise<Wanted | undefined>) => work,
): Promise<Wanted | undefined> {
  if (cancel) return undefined
  let stop!: () => void
  const cancelled = new Promise<undefined>(resolve => (stop = () => resolve(undefined)))
  const unregister = registerOverlay(stop)
  cancel = stop
  try {
    return await show(Promise.race([cancelled, fetch()]))
  } finally {
    unregister()
    cancel = undefined
  }
}

/**
 * Mounts a component over the whole app until it emits `done`, and resolves with its result, if any. Its file loads on
 * demand.
 */
export async function openModal<Result>(
  load: () => Promise<{ default: Component }>,
  props: Record<string, unknown> = {},
): Promise<Result | undefined> {
  const loaded = await fetchCancellable(load)
  return loaded && mountModal(loaded.default, props)
}

function mountModal<Result>(component: Component, props: Record<string, unknown>): Promise<Result | undefined> {
  return new Promise(resolve => {
    const container = document.body.appendChild(document.createElement('div'))
    const done = (result?: Result) => {
      unregister()
      app.unmount()
      container.remove()
      resolve(result)
    }
    const unregister = registerOverlay(() => done())
    const app = createApp(component, { ...props, onDone: done })
    app.mount(container)
  })
}
