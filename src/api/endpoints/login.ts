/** Signing in, the menu tree and the registration of a company. */
import { get } from '@/api/request'
import type { RouteNode, User } from '@/api/stored'

/** What the server answers to a good login. */
export interface Login {
  token: string
  user: User
  expireAt: string | number
}

export const login = get<Login, { username: string; password: string; device_type?: string }>(
  'api/repair_app/login/login',
  { token: 'empty' },
)
export const routes = get<RouteNode[]>('api/merchant_user/routes/routes')

/** What a new company says of itself. */
export interface Registration {
  mobile: string
  name: string
  contact: string
}
export const register = get('api/repair_app/register/register', { token: 'empty', writes: true })
