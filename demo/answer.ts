import type { Member } from './world.ts'

/** The fields of a query or a JSON body. Lists and records arrive as such, also from a query. */
export type Params = Record<string, unknown>

/**
 * Answers one endpoint: what it returns is the reply's `data`; a `Refusal` becomes its `msg`. Each names what it takes
 * as the app sends it; what comes from a query is text all the same.
 */
type Handler = (params: never, member: Member) => unknown
export type Handlers = Record<string, Handler>

/** Endpoints that answer without a login. */
export type OpenHandlers = Record<string, (params: never) => unknown>

/** What the server refuses: the message is what the user reads. */
export class Refusal extends Error {}

/** A good reply whose `msg` the app shows. */
export class Said {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
  ) {}
}
