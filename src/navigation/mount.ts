import { onTestFinished } from 'vitest'
import { type Component, createApp } from 'vue'
import { currentPage, pageKey, startStack } from './stack'

await startStack()

/** For tests: mounts a component on the current page, until the test ends or calls `leave`. */
export function mount(component: Component, props?: Record<string, unknown>) {
  const container = document.body.appendChild(document.createElement('div'))
  const app = createApp(component, props).provide(pageKey, currentPage.value!)
  app.mount(container)
  function leave() {
    if (!container.isConnected) return
    app.unmount()
    container.remove()
  }
  onTestFinished(leave)
  return { container, leave }
}
