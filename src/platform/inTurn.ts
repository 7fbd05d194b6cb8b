import { platform } from './system'

let asked: Promise<unknown> = Promise.resolve()

/** Questions of the system for the user's leave take turns: while one is open, Android answers another with no. */
export function inTurn<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  if (platform !== 'android') return ask()
  const answer = asked.then(ask)
  asked = answer.catch(() => {})
  return answer
}
