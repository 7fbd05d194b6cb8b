import type { Component } from 'vue'

/** Of these values, those that a component declares as props: the others would end up in its markup. */
export function declaredProps(component: Component, values: Record<string, unknown>) {
  const { props = {} } = component as { props?: object }
  return Object.fromEntries(Object.entries(values).filter(([name]) => name in props))
}
