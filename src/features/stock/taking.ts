import { type Condition, isEmptyLine, noLots, put, type Scope, type StockLine, withLot } from './lines'

/** The condition of the first piece that a tap adds: one in stock, unless the pieces are new. */
export function firstCondition({ conditions, isNew }: Scope, { held }: StockLine): Condition {
  return (!isNew && conditions.find(condition => held[condition] > 0)) || conditions[0]!
}

/** Whether a first piece can be taken. */
export const canTake = (scope: Scope, line: StockLine) => !scope.capped || line.held[firstCondition(scope, line)] > 0

/** Sets a line to one piece, or to what is in stock if that is less. */
export function withOne(scope: Scope, line: StockLine) {
  const condition = firstCondition(scope, line)
  const num = scope.capped ? Math.min(1, line.held[condition]) : 1
  return withLot({ ...line, numbered: false, asked: noLots() }, condition, { num, serials: [] })
}

/** Takes one of each spare part in stock. If all have pieces already, removes them all. */
export function takeEach(lines: StockLine[], spares: StockLine[], scope: Scope): StockLine[] {
  const offered = spares.filter(line => !isEmptyLine(line) || canTake(scope, line))
  const missing = offered.filter(isEmptyLine)
  const changed = missing.length
    ? missing.map(line => withOne(scope, line))
    : offered.map(line => ({ ...line, numbered: false, asked: noLots() }))
  return changed.reduce(put, lines)
}
