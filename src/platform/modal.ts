import { type Component, createApp } from 'vue'
import { registerOverlay } from './system'

/** Cancels the current fetch. */
let drop: (() => void) | undefined
export const cancelFetch = () => drop?.()

/**
 * Fetches data that a tap needs, for one tap at a time: further taps get undefined, and so does a user who goes back or
 * opens another page meanwhile. `show` tells the user that it's loading.
 */
export async function fetchCancellable<Wanted>(
  fetch: () => Promise<Wanted>,
  show = (work: Promise<Wanted | undefined>) => work,
): Promise<Wanted | undefined> {
  if (drop) return undefined
  let end!: () => void
  const dropped = new Promise<undefined>(resolve => (end = () => resolve(undefined)))
  const forget = registerOverlay(end)
  drop = end
  try {
    return await show(Promise.race([dropped, fetch()]))
  } finally {
    forget()
    drop = undefined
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
  return loaded && lay(loaded.default, props)
}

function lay<Result>(component: Component, props: Record<string, unknown>): Promise<Result | undefined> {
  return new Promise(resolve => {
    const place = document.body.appendChild(document.createElement('div'))
    const done = (result?: Result) => {
      forget()
      app.unmount()
      place.remove()
      resolve(result)
    }
    const forget = registerOverlay(() => done())
    const app = createApp(component, { ...props, onDone: done })
    app.mount(place)
  })
}
