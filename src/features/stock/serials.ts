import { get_spare_serial_list, type SerialRecord, type SpareItem } from '@/api/endpoints/spare'
import { type Reply, settle, succeeded } from '@/api/request'
import { back, open, openPages, usePage } from '@/navigation/stack'
import { cover } from '@/platform/cover'
import { type Holder, type Lot, lotOf, numbersOf, type Serial, type Side } from './lines'

export interface SerialAsk {
  spare: Pick<SpareItem, 'id' | 'spare_name' | 'spare_code'>
  side: Side
  /** The numbers that are chosen so far. */
  serials: Serial[]
  /** Numbers that the company does not know yet, those that a store or an engineer has, or these. */
  from: 'new' | Holder | Serial[]
  /** Numbers that are none of these can be typed all the same. */
  typed?: true
  /** Numbers that other lines hold. */
  taken?: string[]
  /** At least one number must stay. */
  least?: 1
  /** How many numbers can be chosen at most. */
  most?: number
  /** What is told where a number is missing; empty where pieces may have none. */
  blank?: string
  /** Heads the sheet. */
  title?: string
  /** What else is wrong with the numbers. */
  check?: (serials: Serial[]) => string | undefined
}

/** Good numbers of a line make way for others, but not for nothing. */
export const leastOf = (side: Side, { serials }: Lot): SerialAsk['least'] =>
  side === 'good' && serials.length ? 1 : undefined

export interface SerialsGiven {
  serial_ask: SerialAsk
  /** The name of the work that the numbers are for. */
  serials_for: string
}
export interface SerialsResult {
  serials: Serial[]
}

/** Lets the user change which numbered pieces a line is about, on a page of its own. Undefined when the user gives up. */
export async function editSerials(ask: SerialAsk): Promise<Serial[] | undefined> {
  const serials_for = openPages.value.filter(({ work }) => work).at(-1)?.work ?? ''
  const given = { serial_ask: ask, serials_for }
  const { serials } = await (ask.from === 'new'
    ? open('pages/application/spare/tight_enter_add/tight_enter_add', {}, given)
    : open('pages/application/spare/tight_out_add/tight_out_add', {}, given))
  return serials
}

/** `editSerials` in a sheet over the page, where numbers can also be typed that were never seen in stock. */
export const editSerialsHere = (ask: SerialAsk): Promise<Serial[] | undefined> =>
  cover(() => import('./orderSequenceLiang.vue'), { ask })

/** For the pages behind `editSerials`: what was asked, and how to answer. After a reload nobody waits for an answer. */
export function useSerialAsk() {
  const page = usePage<SerialsGiven, SerialsResult>()
  const ask = page.given.serial_ask
  if (!ask) void back()
  function answer(serials: Serial[]) {
    page.result.serials = serials
    void back()
  }
  return { ask, answer }
}

const serialOf = ({ serial_num, img }: SerialRecord): Serial => ({ number: serial_num, photo: img || undefined })
/** Finds the numbers that hold a text. */
export const holds = (text: string) => {
  const wanted = text.toLowerCase()
  return ({ number }: Serial) => number.toLowerCase().includes(wanted)
}

/** How many numbers the server tells at once. */
export const SERIALS = 10

/** A page of the numbers that lie where they may come from. */
export async function offeredSerials(
  ask: SerialAsk,
  page: number,
  keyword: string,
  pageSize = SERIALS,
): Promise<Reply<Serial[]>> {
  const { from, spare, side } = ask
  if (from === 'new') return { code: 1, msg: '', data: [] }
  if (Array.isArray(from)) return { code: 1, msg: '', data: page === 1 ? from.filter(holds(keyword)) : [] }
  const place = from.user_id ? { user_id: from.user_id } : { store_id: from.store_id }
  const status = side === 'good' ? 0 : 1
  const asked = { spare_id: spare.id, keyword, page, pageSize, status, ...place }
  const reply = await get_spare_serial_list(asked)
  return { ...reply, data: reply.data?.list.map(serialOf) }
}

/** Finds the piece whose number was scanned. Some numbers are kept with a blank at an end, which no label shows. */
export const hasNumber =
  (scanned: string) =>
  ({ number }: Serial) =>
    number.trim() === scanned

/** Whether no other line has this number. */
export const isFree = ({ taken = [] }: SerialAsk, { number }: Serial) => !taken.includes(number)

const UNKNOWN = '该物料序列号不存在'

/** The piece with a scanned number where it may come from, or why it cannot be chosen. */
export async function findSerial(ask: SerialAsk, number: string): Promise<{ serial?: Serial; fault?: string }> {
  const { from, taken = [] } = ask
  if (taken.some(other => other.trim() === number)) return { fault: `序列号${number}已在其他行添加` }
  if (from === 'new') return { serial: { number } }
  if (Array.isArray(from)) {
    const serial = from.find(hasNumber(number))
    return serial ? { serial } : { fault: UNKNOWN }
  }
  const reply = await settle(offeredSerials(ask, 1, number, 50))
  if (!succeeded(reply)) return { fault: reply.msg }
  const serial = reply.data.find(hasNumber(number))
  return serial ? { serial } : { fault: UNKNOWN }
}

/** What is wrong with numbers that were typed; `empty` is told where one is missing. */
export function serialFault(serials: Serial[], ask: SerialAsk, empty: string): string | undefined {
  const { taken = [], check, blank = empty } = ask
  const filled = serials.filter(({ number }) => number.trim())
  if (blank && filled.length < serials.length) return blank
  const numbers = numbersOf(lotOf(filled))
  // Lists of numbers travel as one text.
  const split = numbers.find(number => /[,，]/.test(number))
  if (split) return `序列号“${split}”不能包含逗号`
  const twice = numbers.find((number, index) => numbers.indexOf(number) < index)
  if (twice) return `序列号${twice}重复`
  const elsewhere = numbers.find(number => taken.includes(number))
  if (elsewhere) return `序列号${elsewhere}已在其他行添加`
  return check?.(serials)
}
