import { computed } from 'vue'
import { is } from './flags'
import { type RouteNode, stored } from './stored'

/** Whether the user is an administrator. `alsoOfDealer`: administrators of a dealer count, too. */
export function isAdmin(alsoOfDealer = true) {
  const { user } = stored
  const roles = [user?.user_type, user?.roler_type, alsoOfDealer && user?.network_roler_type]
  return roles.some(role => is(role || 0, 1))
}

/** The user's rights as `module/operation`. Cached, as actions check dozens of them while a page is drawn. */
const granted = computed(
  () => new Set(stored.using?.flatMap(({ name, operation }) => operation.split(',').map(code => `${name}/${code}`))),
)

/** Whether the user has one of these rights of a module. */
export const can = (module: string, ...codes: string[]) => codes.some(code => granted.value.has(`${module}/${code}`))

/** Whether the user's menu has an entry of this name, at any level. */
export function hasRouteNamed(name: string) {
  const isIn = (nodes: RouteNode[] = []): boolean =>
    nodes.some(({ router, children }) => router === name || isIn(children))
  return isIn(stored.routes ?? undefined)
}

/** Whether the user's menu has this path: a module, its child, and so on. */
export function hasRoute(...path: string[]) {
  let nodes = stored.routes ?? []
  return path.every(name => {
    const matches = nodes.filter(node => node.router === name)
    nodes = matches.flatMap(node => node.children ?? [])
    return matches.length > 0
  })
}
