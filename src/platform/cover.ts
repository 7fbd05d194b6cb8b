import { type Component, createApp } from 'vue'
import { layOver } from './system'

/** Drops what is being fetched for a tap. */
let drop: (() => void) | undefined
export const giveUp = () => drop?.()

/**
 * Fetches what a tap needs before something can come up. Meanwhile other taps fetch nothing; undefined for them, and at
 * once for whoever goes back or on to another page before it came. `show` tells the user that it is on its way.
 */
export async function fetchFor<Wanted>(
  fetch: () => Promise<Wanted>,
  show = (work: Promise<Wanted | undefined>) => work,
): Promise<Wanted | undefined> {
  if (drop) return undefined
  let end!: () => void
  const dropped = new Promise<undefined>(resolve => (end = () => resolve(undefined)))
  const forget = layOver(end)
  drop = end
  try {
    return await show(Promise.race([dropped, fetch()]))
  } finally {
    forget()
    drop = undefined
  }
}

/**
 * Lays a component over the whole app until it emits `done`, with a result or without one. Its file loads with the tap
 * that asks for it.
 */
export async function cover<Result>(
  load: () => Promise<{ default: Component }>,
  props: Record<string, unknown> = {},
): Promise<Result | undefined> {
  const loaded = await fetchFor(load)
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
    const forget = layOver(() => done())
    const app = createApp(component, { ...props, onDone: done })
    app.mount(place)
  })
}
