import { type Component, createApp } from 'vue'
import { layOver } from './system'

/** Lays a component over the whole app until it emits `done`, with a result or without one. */
export function cover<Result>(component: Component, props: Record<string, unknown> = {}): Promise<Result | undefined> {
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
