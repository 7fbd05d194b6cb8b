import type { SavedSpareLine } from '../../src/api/endpoints/order_detail'
import { detailsOf } from '../orders/orderDetails.ts'
import { type Move, type Place, rounded } from './ledger.ts'
import { linesFrom, type SentExtras } from '../orders/orderExtras.ts'
import type { Order } from '../orders/orders.ts'
import { Refusal } from '../answer.ts'
import { spareOf, stock } from './stock.ts'
import { same } from '../tools.ts'
import type { Member, World } from '../world.ts'

const countOf = (lines: SavedSpareLine[], spare_id: number) => {
  const own = lines.filter(line => same(line.spare_id, spare_id))
  return { num: own.reduce((sum, { num }) => sum + num, 0), numbers: own.flatMap(({ serial_nums }) => serial_nums) }
}

/**
 * Takes an order's spare parts from its engineer's stock, or the member's (`useBy` 2), and puts back those no longer
 * used. Refuses pieces that aren't in stock.
 */
export function bookUsedSpares(
  world: World,
  order: Order,
  sent: SentExtras & { useBy?: unknown },
  { user }: Pick<Member, 'user'>,
) {
  const { spare_detail: now } = linesFrom(world, sent)
  if (!now) return
  const invalid = now.find(({ recycle_num = 0, num }) => recycle_num > num)
  if (invalid) throw new Refusal(`${invalid.spare?.spare_name}：回收数量不能大于使用数量`)

  const user_id = same(sent.useBy, 2) ? user.id : order.repair_man_id
  // Without an engineer, the order's spare parts are only planned.
  if (!user_id) return
  const details = detailsOf(world, order)
  const holder: Place = `user:${user_id}`
  // A deleted spare has no stock to move.
  const known = [...details.used, ...now].filter(({ spare }) => spare)
  const ids = new Set(known.map(({ spare_id }) => Number(spare_id)))
  const moves = [...ids].flatMap((id): Move[] => {
    const [before, after] = [countOf(details.used, id), countOf(now, id)]
    const gone = before.numbers.filter(number => !after.numbers.includes(number))
    const fresh = after.numbers.filter(number => !before.numbers.includes(number))
    // The change in pieces without serial numbers.
    const change = rounded(after.num - before.num - fresh.length + gone.length)
    const move = (from: Place, to: Place, numbers: string[], unnumbered: number): Move => ({
      spare: spareOf(world, id),
      from,
      to,
      condition: 'good',
      num: numbers.length + unnumbered,
      pieces: numbers.map(number => ({ number })),
    })
    return [move('outside', holder, gone, Math.max(0, -change)), move(holder, 'outside', fresh, Math.max(0, change))]
  })
  stock(world).ledger.book(moves.filter(({ num }) => num))
  details.used = now
}
