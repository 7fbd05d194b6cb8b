import type { Ref } from 'vue'
import type { Order } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef } from '@/api/fields'
import { askFirst } from '@/ui/ask'
import { askEither } from '@/ui/dialogs'
import { prepare, put } from '@/ui/forms/answers'
import { joinedFiles, othersAnswers } from '@/ui/forms/others'
import { showToast } from '@/ui/toast'
import { rebaseDrafts, type Work } from '@/ui/work'
import { loadOrder } from '../detail/order'
import { disputedLines, type Line, mergeLines, saySame, type Versions } from './mergeLines'
import { type OrderAnswers, orderAnswers } from './record'

const kinds = ['spare_list', 'p_list', 'select_goods_list', 'equipment_id'] as const
type Kind = (typeof kinds)[number]
type Held = Answers & Partial<Pick<OrderAnswers, Kind>>

const linesOf = (held: Held, kind: Kind): Line[] => held[kind] ?? []
/** Whether a form says the same as these lines, of whatever kinds they are. */
const holds = (form: Held, lines: Held) =>
  kinds.every(kind => !(kind in lines) || saySame(linesOf(form, kind), linesOf(lines, kind)))
const nameOf = (line: Line) => ('spare_name' in line ? line.spare_name : line.name)

/**
 * The lines of a form with what others have changed on the order since it was read, by their kind. Where they have changed
 * what the user has changed as well, he says what holds; undefined when he leaves that open.
 */
async function withOthersLines(mine: Held, before: Held, now: Held, sent?: Held): Promise<Answers | undefined> {
  // Machines are those of the customer whom the form names.
  const fits = (kind: Kind) => kind !== 'equipment_id' || mine.custome_id === now.custome_id
  const news = kinds
    .filter(kind => fits(kind) && !saySame(linesOf(before, kind), linesOf(now, kind)))
    .map((kind): [Kind, Versions] => [
      kind,
      {
        before: linesOf(before, kind),
        mine: linesOf(mine, kind),
        now: linesOf(now, kind),
        sent: sent && linesOf(sent, kind),
      },
    ])
  const disputed = new Set(news.flatMap(([, versions]) => disputedLines(versions).map(nameOf)))
  const yields =
    disputed.size > 0 &&
    (await askEither(`订单中的${[...disputed].join('、')}已被修改，与您填写的不一致。请选择保留哪一份。`, [
      '使用订单中的',
      '保留我填写的',
    ]))
  if (yields === undefined) return undefined
  return Object.fromEntries(news.map(([kind, versions]) => [kind, mergeLines(versions, yields)]))
}

/**
 * What was typed some time ago, with the lines of the order as it is today. `read` makes answers of an order. Undefined
 * when it is to wait until the user says whose lines hold.
 */
export async function renewLines(
  order: Order,
  entered: Answers,
  replaced: Answers,
  read: (order: Order) => Held = orderAnswers,
): Promise<Answers | undefined> {
  const now = read(order)
  const { custome_id = now.custome_id, equipment_id } = entered as Held
  // Others may have given the order to another customer: machines of the former one do not go along.
  const machines = equipment_id?.filter(machine => !machine.custome_id || machine.custome_id === custome_id)
  const typed = { ...entered, ...(machines && { equipment_id: machines }) }
  const lines = await withOthersLines({ ...now, ...typed }, { ...now, ...replaced }, now)
  return lines && { ...typed, ...lines }
}

const withoutLines = (held: Held): Answers =>
  Object.fromEntries(Object.entries(held).filter(([name]) => !kinds.includes(name as Kind)))

/** The answers with which a form was sent last. Where no answer came, the order may hold their lines by now. */
const sent = new WeakMap<Held, Held>()

/**
 * Whether a form can be sent with its lines as they are. Others work on the same `order`: what they have changed since the
 * form has read it comes into the form, and where that are lines or the customer, the user looks at it first.
 */
export async function areCurrent(
  order: Ref<Order | undefined>,
  { work, answers, fields = [] }: { work: Work; answers: Held; fields?: FieldDef[] },
  read: (order: Order) => Held = orderAnswers,
) {
  const { id } = order.value!
  const fresh = await askFirst(() => loadOrder(id))
  if (!fresh) return false
  const now = read(fresh)
  const last = sent.get(answers)
  const known = read(order.value!)
  const besideLines = (held: Held) => withoutLines(prepare(fields, held))
  const versions = [answers, besideLines(known), besideLines(now), last] as const
  const others = othersAnswers(...versions)
  const files = joinedFiles(...versions)
  const lines = await withOthersLines({ ...answers, ...others }, known, now, last)
  // Whoever does not say whose lines hold is asked again.
  if (!lines) return false
  order.value = fresh
  rebaseDrafts(work, {
    ...others,
    ...Object.fromEntries(kinds.filter(kind => kind in now).map(kind => [kind, now[kind]])),
  })
  // What the user has entered himself may belong to the former customer, such as the way to his door.
  const isMoved = 'custome_id' in others || 'depart_id' in others
  const isAsSeen = !isMoved && holds(answers, lines)
  put(answers, { ...others, ...files, ...lines })
  if (isAsSeen) sent.set(answers, { ...answers })
  else showToast(`${isMoved ? '客户或部门' : '物料或费用'}已变更，请核对后再提交`)
  return isAsSeen
}
