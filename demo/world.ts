import { type LeaveMessage, makeLeaveMessages } from './orders/leaveMessages.ts'
import { makeMessages, type StoredMessage } from './messages/messages.ts'
import { makeOrders, type Order } from './orders/orders.ts'
import { accounts, type Account } from './people.ts'
import { addMinutes, addWorkingMinutes, randomFrom } from './tools.ts'

export interface WorldSettings {
  orders: number
  customers: number
  /** The day on which the demo starts, YYYY-MM-DD. */
  today: string
  /** Whether it works with dealers, which changes who reviews what. */
  dealers: boolean
  /** Whether the company has just registered and has no data. */
  isNew: boolean
}

/** A signed-in account. */
export type Member = Account

export interface World {
  settings: WorldSettings
  /** Gives the same sequence in every run, so that the data repeats. */
  random: () => number
  pick: <Item>(items: readonly Item[]) => Item
  /** A time in the server's format, counted from the start of `today`. */
  at: (days: number, hours?: number) => string
  /** A time in the past. For today, it's some working hours before the demo began. */
  past: (days: number, hours: number) => string
  /** When the demo began. */
  startedAt: string
  now: () => string
  accounts: Account[]
  /** Members by token. */
  logins: Map<string, Member>
  signOut: (member: Member) => void
  /** Newest first. */
  orders: Order[]
  /** Newest first. */
  messages: StoredMessage[]
  leaveMessages: LeaveMessage[]
}

const HOUR = 3_600_000

export function createWorld(settings: Partial<WorldSettings>): World {
  const start = new Date()
  const today = settings.today ?? start.toLocaleDateString('sv')
  const random = randomFrom(20)
  const at = (days: number, hours = 0) =>
    new Date(Date.parse(today) + (days * 24 + hours) * HOUR).toISOString().slice(0, 19).replace('T', ' ')

  const startedAt = `${today} ${start.toTimeString().slice(0, 8)}`

  const world: World = {
    settings: { orders: 160, customers: 320, dealers: true, isNew: false, ...settings, today },
    random,
    pick: items => items[Math.floor(random() * items.length)],
    at,
    past(days, hours) {
      // For today, `hours` only orders events: 8 is three working hours before the start, 28 half an hour.
      if (!days) return addWorkingMinutes(startedAt, (hours - 32) * 7.5)
      // Leaves yesterday afternoon free, since today's events fall there early in the morning.
      return at(days, days === -1 ? 8 + (hours - 8) * 0.6 : hours)
    },
    startedAt,
    now: () => addMinutes(startedAt, (Date.now() - start.getTime()) / 60_000),
    accounts: structuredClone(accounts).map(account => ({
      ...account,
      update_time: account.lat && addMinutes(startedAt, -12),
    })),
    logins: new Map(),
    signOut(member) {
      for (const [token, holder] of world.logins) if (holder === member) world.logins.delete(token)
    },
    orders: [],
    messages: [],
    leaveMessages: [],
  }
  world.orders = makeOrders(world)
  world.messages = world.settings.isNew ? [] : makeMessages(world)
  world.leaveMessages = makeLeaveMessages(world)
  return world
}

/** Creates the world of a newly registered company. All companies share one list of logins. */
export function createCompany(first: World, founder: Member): World {
  const today = first.now().slice(0, 10)
  const world = createWorld({ ...first.settings, today, orders: 0, isNew: true })
  return Object.assign(world, { accounts: [founder], logins: first.logins })
}
