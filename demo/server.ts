import { accountHandlers } from './account.ts'
import { createWorld, type Member, type World, type WorldSettings } from './world.ts'

/** The fields of a query or a JSON body. Lists and records arrive as such, also from a query. */
export type Params = Record<string, unknown>

/** Answers one endpoint: what it returns is the reply's `data`; a `Refusal` becomes its `msg`. */
export type Handler = (params: Params, member: Member) => unknown
export type Handlers = Record<string, Handler>

/** Endpoints that answer without a login. */
export type OpenHandlers = Record<string, (params: Params) => unknown>

export class Refusal extends Error {}

/** A good reply whose `msg` the app shows. */
export class Said {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
  ) {}
}

export interface DemoRequest {
  path: string
  params: Params
  token: string
}

export interface DemoReply {
  code: number
  msg: string
  data: unknown
}

export interface Demo {
  world: World
  answer(request: DemoRequest): DemoReply
}

/** A small company's server with made-up data, in memory. */
export function createDemo(settings: Partial<WorldSettings> = {}): Demo {
  const world = createWorld(settings)
  const { open, guarded } = accountHandlers(world)
  const handlers: Handlers = { ...guarded }

  function answer({ path, params, token }: DemoRequest): DemoReply {
    try {
      const member = world.logins.get(token)
      let data: unknown
      if (open[path]) data = open[path](params)
      else if (!member) return { code: 10001, msg: '登录已失效，请重新登录', data: null }
      else if (handlers[path]) data = handlers[path](params, member)
      else throw new Refusal(`演示服务器没有此接口：${path}`)
      // Replies are copies, as over a network.
      if (data instanceof Said) return { code: 1, msg: data.msg, data: structuredClone(data.data) }
      return { code: 1, msg: '操作成功', data: structuredClone(data ?? null) }
    } catch (error) {
      if (error instanceof Refusal) return { code: 0, msg: error.message, data: null }
      throw error
    }
  }

  return { world, answer }
}
