import { type Login, routes } from '@/api/endpoints/login'
import { user_operation } from '@/api/endpoints/setting'
import type { Reply } from '@/api/request'
import { stored, type Stored } from '@/api/stored'
import { forgetNotes } from '@/navigation/notes'
import { login } from '@/navigation/pages'
import { currentPage, relaunch } from '@/navigation/stack'
import { clearLent } from '@/platform/leftovers'
import { ask } from '@/ui/ask'

/** Takes over a new login; menu and rights follow by themselves. */
export function signIn({ token, user, expireAt }: Login) {
  // Windows that are open under another user hear that he is gone, also where the store is full; then the new one comes.
  if (stored.user?.id !== user.id) delete stored.user
  // What an earlier user was granted must not serve this one.
  delete stored.routes
  delete stored.using
  Object.assign(stored, { expire_time: expireAt, user_token: token, user, is_login: 'on' })
  completeLogin()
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
  if (rows !== undefined)
    stored.using = (rows ?? []).map(({ name, operation }) => ({ name, operation: operation ?? '' }))
}

/** Asks for the menu and the rights as long as they have not come. */
export function completeLogin() {
  if (!stored.user_token) return
  if (!stored.routes) void loadRoutes()
  if (!stored.using) void loadRights()
}

/** What a log-out leaves on the phone, beside each user's voice switch. */
const kept: (keyof Stored)[] = ['user_name', 'lng', 'lat', 'device_type', 'user_audio_play_permmision']

/** Forgets the login and opens the login page. The remembered password lies elsewhere and stays. */
export async function loginOut() {
  const keep = new Set<string>([...kept, ...(stored.user_audio_play_permmision ?? [])])
  for (const key of Object.keys(stored) as (keyof Stored)[]) if (!keep.has(key) || !stored[key]) delete stored[key]
  forgetNotes()
  void clearLent()
  // A late refusal must not clear what is being typed there.
  if (currentPage.value?.route !== login) return relaunch(login)
}
