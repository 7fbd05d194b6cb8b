import { type Login, routes } from '@/api/endpoints/login'
import { user_operation } from '@/api/endpoints/setting'
import type { Reply } from '@/api/request'
import { stored, type Stored } from '@/api/stored'
import { forgetNotes } from '@/navigation/notes'
import { login } from '@/navigation/pages'
import { currentPage, relaunch } from '@/navigation/stack'
import { clearSharedFiles } from '@/platform/tempFiles'
import { ask } from '@/ui/ask'

/** Stores a new login, and loads its menu and rights. */
export function signIn({ token, user, expireAt }: Login) {
  // Removes a previous user first: other windows then notice the change even if the store is too full for the new one.
  if (stored.user?.id !== user.id) delete stored.user
  // The rights of an earlier user must not apply to this one.
  delete stored.routes
  delete stored.using
  Object.assign(stored, { expire_time: expireAt, user_token: token, user, is_login: 'on' })
  completeLogin()
}

/** Loads data about the signed-in user. A reply after the logout is dropped. */
export async function askForUser<Data>(call: Promise<Reply<Data>>) {
  const { user_token } = stored
  const data = await ask(call, 'silent')
  return stored.user_token === user_token ? data : undefined
}

/** Loads the user's menu. */
export async function loadRoutes() {
  const root = (await askForUser(routes()))?.[0]
  if (root) stored.routes = root.children ?? []
}

export async function loadRights() {
  const rows = await askForUser(user_operation())
  if (rows !== undefined)
    stored.using = (rows ?? []).map(({ name, operation }) => ({ name, operation: operation ?? '' }))
}

/** Loads the menu and the rights if they are missing. */
export function completeLogin() {
  if (!stored.user_token) return
  if (!stored.routes) void loadRoutes()
  if (!stored.using) void loadRights()
}

/** The stored values that stay after a logout. The voice switch of each user stays, too. */
const keptKeys: (keyof Stored)[] = ['user_name', 'lng', 'lat', 'device_type', 'user_audio_play_permmision']

/** Deletes the login and opens the login page. The saved password is stored elsewhere and stays. */
export async function loginOut() {
  const allKept = new Set<string>([...keptKeys, ...(stored.user_audio_play_permmision ?? [])])
  for (const key of Object.keys(stored) as (keyof Stored)[]) if (!allKept.has(key) || !stored[key]) delete stored[key]
  forgetNotes()
  void clearSharedFiles()
  // On the login page, a late refusal must not clear the user's input.
  if (currentPage.value?.route !== login) return relaunch(login)
}
