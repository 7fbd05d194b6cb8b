import { computed } from 'vue'
import { is } from './flags'
import { type RouteNode, stored } from './stored'

/** Whether the signed-in user is an administrator, who passes the tests that say so. A dealer's own is not one for all. */
export function isAdmin(alsoOfDealer = true) {
  const { user } = stored
  const roles = [user?.user_type, user?.roler_type, alsoOfDealer && user?.network_roler_type]
  return roles.some(role => is(role || 0, 1))
}

/** What the user was granted, as `module/operation`: actions ask for it dozens of times while a page is drawn. */
const granted = computed(
  () => new Set(stored.using?.flatMap(({ name, operation }) => operation.split(',').map(code => `${name}/${code}`))),
)

/** Whether the user was granted one of these operations of a module. */
export const can = (module: string, ...codes: string[]) => codes.some(code => granted.value.has(`${module}/${code}`))

/** Whether something of this name stands anywhere in the user's menu. */
export function holdsRoute(name: string) {
  const isIn = (nodes: RouteNode[] = []): boolean =>
    nodes.some(({ router, children }) => router === name || isIn(children))
  return isIn(stored.routes ?? undefined)
}

/** Whether the user's menu holds this path: a module, its child, and so on. */
export function hasRoute(...path: string[]) {
  let nodes = stored.routes ?? []
  return path.every(name => {
    const found = nodes.filter(node => node.router === name)
    nodes = found.flatMap(node => node.children ?? [])
    return found.length > 0
  })
}
