import { onTestFinished } from 'vitest'
import { type Component, createApp } from 'vue'
import { currentPage, pageKey, startStack } from './stack'

startStack()

/** For tests: mounts a component on the current page, until the test ends or calls `leave`. */
export function mount(component: Component, props?: Record<string, unknown>) {
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(component, props).provide(pageKey, currentPage.value!)
  app.mount(place)
  function leave() {
    if (!place.isConnected) return
    app.unmount()
    place.remove()
  }
  onTestFinished(leave)
  return { place, leave }
}
