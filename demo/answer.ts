import type { Member } from './world.ts'

/** The fields of a query or a JSON body, with lists as arrays. */
export type Params = Record<string, unknown>

/**
 * Answers one endpoint: the result is the reply's `data`, a `Refusal` becomes its `msg`. Parameters have the app's
 * types, but values from a query arrive as text.
 */
type Handler = (params: never, member: Member) => unknown
export type Handlers = Record<string, Handler>

/** Endpoints that answer without a login. */
export type OpenHandlers = Record<string, (params: never) => unknown>

/** Refuses a request. The app shows the message. */
export class Refusal extends Error {}

/** A good reply whose `msg` the app shows. */
export class Success {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
  ) {}
}
