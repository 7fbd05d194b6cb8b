import { makeQueue } from './queue'
import { platform } from './system'

const queue = makeQueue()

/** Queues the system's permission prompts: while one is open, Android rejects a second one. */
export function queuePrompt<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  return platform === 'android' ? queue(ask) : ask()
}
