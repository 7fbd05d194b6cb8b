import { shallowRef } from 'vue'

/** Whether the phone has a network; `watch` it to learn of changes. */
export const online = shallowRef(globalThis.navigator?.onLine ?? true)

addEventListener('online', () => (online.value = true))
addEventListener('offline', () => (online.value = false))
