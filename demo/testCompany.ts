/** A company for tests, with its staff signed in. */
import { expect } from 'vitest'
import type { Params } from './answer.ts'
import { createDemo } from './server.ts'

export const today = '2026-12-22'

/** `call` returns the data of a good reply, `refusal` the message of a refusal. */
export function company(orders = 3000) {
  const demo = createDemo({ today, orders })
  const tokens = new Map<string, string>()
  const answer = (username: string, path: string, params: Params = {}) =>
    demo.answer({ path: `api/${path}`, params, token: tokens.get(username) ?? '' })
  for (const username of ['admin', 'diaodu', 'wang', 'liu', 'jingxiao'])
    tokens.set(
      username,
      (answer('', 'repair_app/login/login', { username, password: 'demo1234' }).data as { token: string }).token,
    )
  return {
    demo,
    refusal: (username: string, path: string, params?: Params) => {
      const { code, msg } = answer(username, path, params)
      return code === 1 ? undefined : msg
    },
    call<Data>(username: string, path: string, params?: Params) {
      const { code, msg, data } = answer(username, path, params)
      expect(code, `${username} ${path}: ${msg}`).toBe(1)
      return data as Data
    },
  }
}
