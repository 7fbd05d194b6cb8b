import { routes } from '@/api/login'
import { user_operation } from '@/api/setting'
import { login } from '@/app/pages'
import { currentPage, relaunch } from '@/app/stack'
import { ask } from './ask'
import { is } from './flags'
import { forgetNotes } from './notes'
import type { Reply } from './request'
import { stored, type Stored, type User } from './stored'

/** What the server answers to a good login. */
export interface Login {
  token: string
  user: User
  expireAt: string | number
}

/** Takes over a new login; menu and rights follow by themselves. */
export function signIn({ token, user, expireAt }: Login) {
  // What an earlier user was granted must not serve this one.
  delete stored.routes
  delete stored.using
  Object.assign(stored, { expire_time: expireAt, user_token: token, user, is_login: 'on' })
  void loadRoutes()
  void loadRights()
}

/** What the phone is to remember of the signed-in user. An answer that comes after the log-out is dropped. */
export async function askForUser<Data>(call: Promise<Reply<Data>>) {
  const { user_token } = stored
  const data = await ask(call, 'silent')
  return stored.user_token === user_token ? data : undefined
}

/** The user's menu. */
export async function loadRoutes() {
  const root = (await askForUser(routes()))?.[0]
  if (root) stored.routes = root.children ?? []
}

/** The operations that the user was granted. */
export async function loadRights() {
  const rows = await askForUser(user_operation())
  if (rows) stored.using = rows.map(({ name, operation }) => ({ name, operation: operation ?? '' }))
}

/** What a log-out leaves on the phone, beside each user's voice switch and unsent work. */
const kept: (keyof Stored)[] = ['user_name', 'lng', 'lat', 'device_type', 'user_audio_play_permmision']

/** Forgets the login and opens the login page. The remembered password lies elsewhere and stays. */
export async function loginOut() {
  const keep = new Set<string>([...kept, ...(stored.user_audio_play_permmision ?? [])])
  for (const key of Object.keys(stored) as (keyof Stored)[])
    if (!key.startsWith('draft:') && (!keep.has(key) || !stored[key])) delete stored[key]
  forgetNotes()
  // A late refusal must not clear what is being typed there.
  if (currentPage.value?.route !== login) return relaunch(login)
}

/**
 * Work that was never sent. It belongs to the signed-in user: it outlives a log-out, comes back with the user's next
 * login, and no one else sees it.
 */
export const drafts = {
  get: <T>(name: string) => stored[draftKey(name)] as T | undefined,
  set: (name: string, value: unknown) => (stored[draftKey(name)] = value),
  remove: (name: string) => delete stored[draftKey(name)],
}

const draftKey = (name: string) => `draft:${stored.user?.merchant_id}:${stored.user?.id}:${name}` as const

/** Whether the signed-in user is an administrator, who passes the tests that say so. */
export function isAdmin() {
  const { user } = stored
  return !!user && [user.user_type, user.roler_type, user.network_roler_type].some(type => is(type, 1))
}

/** Whether the user was granted one of these operations of a module. */
export function can(module: string, ...codes: string[]) {
  const granted = stored.using?.filter(({ name }) => name === module).flatMap(({ operation }) => operation.split(','))
  return codes.some(code => granted?.includes(code))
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
