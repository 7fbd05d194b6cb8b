import { accounts, type Account } from './people.ts'

export interface WorldSettings {
  /** How many orders the company has. */
  orders: number
  /** The day on which the data ends, YYYY-MM-DD. */
  today: string
}

/** A signed-in account. */
export type Member = Account

export interface World {
  settings: WorldSettings
  /** The same sequence in every run: what depends on it repeats. */
  random: () => number
  accounts: Account[]
  /** Who holds which token. */
  logins: Map<string, Member>
}

export function createWorld(settings: Partial<WorldSettings>): World {
  return {
    settings: { orders: 160, today: new Date().toISOString().slice(0, 10), ...settings },
    random: randomFrom(20),
    accounts: structuredClone(accounts),
    logins: new Map(),
  }
}

/** mulberry32: small, even, and the same everywhere. */
function randomFrom(seed: number) {
  return () => {
    seed = (seed + 0x6d2b79f5) | 0
    let t = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}
