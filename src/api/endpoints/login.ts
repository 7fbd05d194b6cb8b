/** Login, the menu tree and the registration of a company. */
import { get } from '@/api/request'
import type { RouteNode, User } from '@/api/stored'

/** The server's reply to a successful login. */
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

/** The data for registering a company. */
export interface Registration {
  mobile: string
  name: string
  contact: string
}
export const register = get('api/repair_app/register/register', { token: 'empty', writes: true })
