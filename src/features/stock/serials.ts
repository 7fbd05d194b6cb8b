import { get_spare_serial_list, type SerialRecord, type SpareItem } from '@/api/endpoints/spare'
import { type Reply, settle, succeeded } from '@/api/request'
import { back, open, openPages, usePage } from '@/navigation/stack'
import { openModal } from '@/platform/modal'
import { type Condition, type Holder, type Lot, lotOf, numbersOf, type Serial } from './lines'

export interface SerialAsk {
  spare: Pick<SpareItem, 'id' | 'spare_name' | 'spare_code'>
  condition: Condition
  /** The serial numbers chosen so far. */
  serials: Serial[]
  /** The allowed numbers: new ones, those of a store or an engineer, or the listed ones. */
  from: 'new' | Holder | Serial[]
  /** Other numbers can be typed, too. */
  typed?: true
  /** The numbers on other lines, which can't be used again. */
  taken?: string[]
  /** At least one number must stay. */
  min?: 1
  max?: number
  /** The message if a number is missing; empty if pieces may have none. */
  missing?: string
  /** The title of the sheet. */
  title?: string
  /** Returns a further error in the numbers. */
  check?: (serials: Serial[]) => string | undefined
}

/** A line's good serial numbers can be replaced, but not all removed. */
export const minSerials = (condition: Condition, { serials }: Lot): SerialAsk['min'] =>
  condition === 'good' && serials.length ? 1 : undefined

export interface SerialsGiven {
  serial_ask: SerialAsk
  /** The name of the work that the numbers are for. */
  serials_for: string
}
export interface SerialsResult {
  serials: Serial[]
}

/** Lets the user edit a line's serial numbers on a page of their own; undefined if he just goes back. */
export async function editSerials(ask: SerialAsk): Promise<Serial[] | undefined> {
  const serials_for = openPages.value.filter(({ work }) => work).at(-1)?.work ?? ''
  const given = { serial_ask: ask, serials_for }
  const { serials } = await (ask.from === 'new'
    ? open('pages/application/spare/tight_enter_add/tight_enter_add', {}, given)
    : open('pages/application/spare/tight_out_add/tight_out_add', {}, given))
  return serials
}

/** Like `editSerials`, but in a sheet. Unless `from` is a list, other numbers can be typed there, too. */
export const editSerialsInSheet = (ask: SerialAsk): Promise<Serial[] | undefined> =>
  openModal(() => import('./orderSequenceLiang.vue'), { ask })

/** For the pages of serial numbers: the request, and a function that answers it. After a reload they close. */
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

/** Matches serial numbers that contain a text, ignoring case. */
export const numberIncludes = (text: string) => {
  const lowerCase = text.toLowerCase()
  return ({ number }: Serial) => number.toLowerCase().includes(lowerCase)
}

export const SERIALS_PER_PAGE = 10

/** Loads a page of the allowed serial numbers. */
export async function offeredSerials(
  ask: SerialAsk,
  page: number,
  keyword: string,
  pageSize = SERIALS_PER_PAGE,
): Promise<Reply<Serial[]>> {
  const { from, spare, condition } = ask
  if (from === 'new') return { code: 1, msg: '', data: [] }
  if (Array.isArray(from)) return { code: 1, msg: '', data: page === 1 ? from.filter(numberIncludes(keyword)) : [] }
  const holder = from.user_id ? { user_id: from.user_id } : { store_id: from.store_id }
  const status = condition === 'good' ? 0 : 1
  const query = { spare_id: spare.id, keyword, page, pageSize, status, ...holder }
  const reply = await get_spare_serial_list(query)
  return { ...reply, data: reply.data?.list.map(serialOf) }
}

/** Matches a scanned number. Some numbers in stock have a space at an end, which labels don't show. */
export const hasNumber =
  (scanned: string) =>
  ({ number }: Serial) =>
    number.trim() === scanned

/** Whether no other line has this number. */
export const isFree = ({ taken = [] }: SerialAsk, { number }: Serial) => !taken.includes(number)

const UNKNOWN = '该物料序列号不存在'

/** Finds a scanned number among the allowed ones, or returns why it can't be chosen. */
export async function findSerial(ask: SerialAsk, number: string): Promise<{ serial?: Serial; error?: string }> {
  const { from, taken = [] } = ask
  if (taken.some(other => other.trim() === number)) return { error: `序列号${number}已在其他行添加` }
  if (from === 'new') return { serial: { number } }
  if (Array.isArray(from)) {
    const serial = from.find(hasNumber(number))
    return serial ? { serial } : { error: UNKNOWN }
  }
  const reply = await settle(offeredSerials(ask, 1, number, 50))
  if (!succeeded(reply)) return { error: reply.msg }
  const serial = reply.data.find(hasNumber(number))
  return serial ? { serial } : { error: UNKNOWN }
}

/** Returns the error in typed numbers. `defaultMissing`: the message if one is missing, unless the request has its own. */
export function serialError(serials: Serial[], ask: SerialAsk, defaultMissing: string): string | undefined {
  const { taken = [], check, missing = defaultMissing } = ask
  const filled = serials.filter(({ number }) => number.trim())
  if (missing && filled.length < serials.length) return missing
  const numbers = numbersOf(lotOf(filled))
  // The server joins the numbers with commas.
  const withComma = numbers.find(number => /[,，]/.test(number))
  if (withComma) return `序列号“${withComma}”不能包含逗号`
  const duplicate = numbers.find((number, index) => numbers.indexOf(number) < index)
  if (duplicate) return `序列号${duplicate}重复`
  const takenNumber = numbers.find(number => taken.includes(number))
  if (takenNumber) return `序列号${takenNumber}已在其他行添加`
  return check?.(serials)
}
