import { isEmptyLine, less, noLots, put, type Scope, type Side, type StockLine, withLot } from './lines'

/** The condition that a first tap takes: if pieces leave, one that is in stock. */
export function firstSide({ sides, isNew }: Scope, { held }: StockLine): Side {
  return (!isNew && sides.find(side => held[side] > 0)) || sides[0]!
}

/** Whether a first piece can be taken. */
export const isThere = (scope: Scope, line: StockLine) => !scope.capped || line.held[firstSide(scope, line)] > 0

/** Sets a line to one piece, or to what is in stock if that is less. */
export function withOne(scope: Scope, line: StockLine) {
  const side = firstSide(scope, line)
  const num = scope.capped ? Math.min(1, line.held[side]) : 1
  return withLot({ ...line, numbered: false, asked: noLots() }, side, { num, serials: [] })
}

/** Takes one of each spare part in stock. If all have pieces already, takes one of each back. */
export function takeEach(lines: StockLine[], spares: StockLine[], scope: Scope): StockLine[] {
  const offered = spares.filter(line => !isEmptyLine(line) || isThere(scope, line))
  const missing = offered.filter(isEmptyLine)
  const changed = missing.length
    ? missing.map(line => withOne(scope, line))
    : offered.map(line => {
        const side = firstSide(scope, line)
        return withLot(line, side, { num: less(line.asked[side].num, 1), serials: [] })
      })
  return changed.reduce(put, lines)
}
