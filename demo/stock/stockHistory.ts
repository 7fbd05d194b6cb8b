/*
 * Fills a world with past stock documents from a text table, so that lists and details have
 * something to show. Each row is parsed into lines, stored with `createDocument` and, unless it is
 * still waiting, decided at once by `settle`. The rows run from the oldest to the newest, and this
 * order matters: `piecesFor` picks serial numbers from the ledger as the rows before have left it.
 * Moving a row or changing a quantity can therefore affect the rows after it.
 */
import { documentTypes } from '../../src/api/endpoints/documentTypes.ts'
import type { Condition, Piece, Place } from './ledger.ts'
import {
  createDocument,
  decide,
  type Document,
  type Line,
  type Lots,
  noLots,
  spareOf,
  steppable,
  stock,
} from './stock.ts'
import type { World } from '../world.ts'

/**
 * Recent documents: type, days ago, person, author, its store (s) or the engineer who gives (u), result, and lines as
 * spare*quantity, marked d for damaged pieces, f for free ones, or b for serial numbers that end with a blank. Results:
 * `part` is partly issued, `open` not yet.
 */
const table = `
stockIn  46 2 2 s1 yes  3*20,7*12,10*60,37*80
draw     44 3 3 s1 yes  1*6,3*8,9*20,15*1,17*6,24*6,37*6,38*4
draw     44 4 4 s1 yes  2*4,16*10,17*20,18*1,25*12,26*4,37*6
draw     43 7 7 s1 yes  4*1,7*4,8*1,12*2,14*3,37*4
draw     41 8 8 s2 yes  27*1,28*1,30*2,31*4,36*4
draw     40 9 9 s1 yes  5*1,9*10,11*2,13*3
surplus  38 2 2 s1 yes  34*3,40*5
loss     37 2 2 s2 yes  10*6,37*2
allot    36 3 2 s1 yes  5*1,8*1,23*2
transfer 34 4 2 u3 yes  17*2,24*2
giveBack 33 3 3 s1 yes  3*2,9*5
stockOut 32 2 2 s1 yes  12*2,13*2
stockIn  30 2 2 s2 yes  16*40,24*20
shortage 28 3 3 -- yes  19*30,40*6
draw     27 10 10 s1 yes 2*3,16*6,18*1,26*3
repair   25 2 2 s1 yes  5*1d,15*1d
transfer 22 7 2 u9 yes  13*1,11*1
stockOut 20 2 1 s1 yes  22*2
giveBack 18 7 7 s1 yes  14*1
stockIn  16 1 1 s1 no   4*4
loss     15 2 2 s3 yes  37*3
draw     13 3 3 s1 yes  4*1,6*2,14*2
shortage 12 4 4 -- yes  29*2
allot    10 4 2 s1 yes  15*1,20*1
shortage  9 7 7 -- no   40*10
draw      8 4 4 s1 part 16*12,18*2,25*8
stockOut  6 2 2 s1 part 10*40,13*4
allot     5 7 2 s1 open 5*1,8*2
giveBack  4 4 4 s1 yes  25*2
stockIn   3 2 2 s3 yes  1*6,9*30
surplus   3 2 2 s2 wait 38*4
shortage  2 3 3 -- yes  40*8,29*1
draw      1 3 3 s1 wait 9*10,17*4,24*4
stockOut  1 2 2 s1 wait 12*2,32*1
giveBack  1 3 3 s1 wait 6*1
transfer  1 4 2 u3 wait 15*1
stockIn   0 1 1 s1 wait 40*24,13*10
loss      0 2 2 s1 wait 24*2
loss      0 2 2 s1 wait 8*3
draw      0 12 12 s1 wait 33*4,34*2
shortage  0 3 3 -- yes  29*1,29*2
stockIn   0 2 2 s1 yes  20*2b
draw      0 3 3 s1 yes  41*3
stockIn   0 2 2 s1 wait 39*12f,36*6
`

/**
 * Used in turn by row number, so the eighth row starts again with the first entry.
 */
const remarks = ['', '月度补货', '', '客户现场急用', '', '', '盘点后调整']

/** Creates the stock documents of the last weeks. */
export function makeStockHistory(world: World) {
  const { ledger } = stock(world)

  /** The serial numbers of a line: the first ones in stock, or new ones if the pieces come from outside. */
  function piecesFor(
    strict: boolean,
    place: Place | undefined,
    spare: number,
    condition: Condition,
    num: number,
    end = '',
  ): Piece[] {
    if (!strict) return []
    // Numbering goes on after the pieces the ledger already knows. With 5 known pieces of spare
    // 20, two new ones become 1020-N6 and 1020-N7, plus the blank in `end` if the row asks for it.
    if (!place)
      return Array.from({ length: num }, (_, index) => ({
        number: `${1000 + spare}-N${ledger.pieces(spare).length + index + 1}${end}`,
      }))
    // Gives fewer numbers than `num` if the place holds fewer, so a row should stay within the
    // stock that earlier rows leave.
    return ledger
      .piecesAt(spare, place, condition)
      .slice(0, num)
      .map(({ number }) => ({ number }))
  }

  table
    .trim()
    .split('\n')
    .forEach((row, index, rows) => {
      // Cells are padded with spaces to line up, hence the split on runs of them. Columns 1 to 3
      // become numbers; the rest stay text.
      const [name, ago, user_id, author_id, source, state, sent] = row
        .split(/ +/)
        .map((cell, column) => (column > 0 && column < 4 ? Number(cell) : cell)) as [
        keyof typeof documentTypes,
        number,
        number,
        number,
        string,
        string,
        string,
      ]
      const type = documentTypes[name]
      // "s3" gives 3, while "--" leaves "-", which is not a number and becomes 0.
      const id = Number(source.slice(1)) || 0
      const [store_id, staff_id] = source.startsWith('u') ? [0, id] : [id, 0]
      // A return comes from the person's own stock even though its source column names a store,
      // which is where the pieces go.
      const from: Place =
        type === documentTypes.giveBack ? `user:${user_id}` : staff_id ? `user:${staff_id}` : `store:${store_id}`
      const lines = sent.split(',').map((text, lineIndex): Line => {
        // "5*1d" gives spare 5, quantity 1 and mark d. An entry that doesn't fit the pattern stops
        // the whole history with an error.
        const [, spare_id, num, mark] = /(\d+)\*(\d+)([dfb]?)/.exec(text)!
        const condition: Condition = mark === 'd' ? 'damaged' : 'good'
        const spare = spareOf(world, spare_id)
        // These two types bring in pieces from outside, so there is no place to take them from and
        // `piecesFor` makes up new numbers.
        const origin = type === documentTypes.stockIn || type === documentTypes.surplus ? undefined : from
        const pieces = piecesFor(
          !!spare.is_open_spare_strict && type !== documentTypes.shortage,
          origin,
          spare.id,
          condition,
          Number(num),
          mark === 'b' ? ' ' : '',
        )
        // Starts from empty lots, so the condition that the row doesn't mention is there too.
        return {
          id: lineIndex + 1,
          spare_id: spare.id,
          store_id,
          staff_id,
          remark: '',
          cost_price: mark === 'f' ? 0 : (spare.money ?? ''),
          asked: { ...noLots(), [condition]: { num: Number(num), pieces } },
        }
      })
      // The hour grows with the row number, from 8.2 to just under 17.2, which keeps rows of the
      // same day in table order.
      const create_time = world.past(-ago, 8.2 + (9 * index) / rows.length)
      const document = createDocument(world, {
        type,
        user_id,
        author_id,
        store_id,
        staff_id,
        lines,
        create_time,
        remark: remarks[index % remarks.length],
      })
      if (state !== 'wait') settle(document, state, create_time)
    })

  function settle(document: Document, state: string, time: string) {
    const status = state === 'no' ? 2 : 1
    const all = document.lines.map(({ asked }) => asked)
    const steps: Record<string, Lots[] | undefined> = { part: half(document), open: document.lines.map(noLots) }
    // A state without an entry in `steps`, such as `yes`, issues everything. Types that aren't
    // issued in steps get undefined.
    const now = steppable.includes(document.type) ? (steps[state] ?? all) : undefined
    const refund_content = status === 2 ? '库存充足，暂不需要' : ''
    decide(world, document, { status, now, refund_content, reviewer_id: 1, sh_time: time })
    // Approved shortages with an even id count as handled, so the lists show both cases.
    if (document.type === documentTypes.shortage) document.handled = status === 1 && document.id % 2 === 0
  }
}

/** All of the first line, half of the others. */
const half = ({ lines }: Document) =>
  lines.map(({ asked: { good, damaged } }, index): Lots => {
    // For 16*12, 18*2 and 25*8 this gives 12, 1 and 4. The serial numbers are cut to the same
    // count so that both agree; damaged pieces are passed on in full.
    const num = index ? Math.floor(good.num / 2) : good.num
    return { good: { num, pieces: good.pieces.slice(0, num) }, damaged }
  })
