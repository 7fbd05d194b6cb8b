/** Runs steps one after the other. A step that fails doesn't stop the next. */
export function makeQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return function inTurn<Result>(step: () => Result | Promise<Result>): Promise<Result> {
    const done = last.then(step)
    last = done.catch(() => {})
    return done
  }
}
