import type { Component } from 'vue'

/** The props of a component, or those of any component in a union. */
export type PropsOf<C extends Component> = C extends new () => { $props: infer Props extends object } ? Props : object

/** Returns the values that a component declares as props. Vue would add any others to its HTML as attributes. */
export function declaredProps(component: Component, values: object) {
  const { props = {} } = component as { props?: object }
  return Object.fromEntries(Object.entries(values).filter(([name]) => name in props))
}
