import type { InjectionKey, Ref } from 'vue'

/** The element for a page's own title bar, above its content. */
export const barPlaceKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('bar place')
