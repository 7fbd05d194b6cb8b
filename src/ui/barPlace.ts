import type { InjectionKey, Ref } from 'vue'

/** Where a page's own title bar lies: above what scrolls. */
export const barPlaceKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('bar place')
