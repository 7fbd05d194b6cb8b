import { onTestFinished } from 'vitest'
import { type Component, createApp } from 'vue'
import { currentPage, pageKey, startStack } from './stack'

startStack()

/** For tests: a component on the page that is open, until the test ends or it is left. */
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
