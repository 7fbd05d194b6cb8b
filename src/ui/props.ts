import type { Component } from 'vue'

/** What a component can be given; of several, what any of them can. */
export type PropsOf<One extends Component> = One extends new () => { $props: infer Props extends object }
  ? Props
  : object

/** Of these values, those that a component declares as props: the others would end up in its markup. */
export function declaredProps(component: Component, values: object) {
  const { props = {} } = component as { props?: object }
  return Object.fromEntries(Object.entries(values).filter(([name]) => name in props))
}
