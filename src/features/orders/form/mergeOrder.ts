import type { Ref } from 'vue'
import type { ChosenMachine } from '@/api/endpoints/equipment'
import type { Order } from '@/api/endpoints/order_detail'
import type { Answers, FieldDef } from '@/api/fields'
import { askFirst } from '@/ui/ask'
import { askEither } from '@/ui/dialogs'
import { prepare, put } from '@/ui/forms/answers'
import { changesByOthers, mergeFiles } from '@/ui/forms/merge'
import { showToast } from '@/ui/toast'
import { rebaseDrafts, type Work } from '@/ui/work'
import { loadOrder } from '../detail/order'
import { addressOf, updateAddress } from './destination'
import type { OrderFormAnswers } from './formAnswers'
import { isSame } from './machines'
import { areSameLines, conflictingLines, type Line, mergeLines, type Versions } from './mergeLines'
import { orderAnswers } from './record'

const kinds = ['spare_list', 'p_list', 'select_goods_list', 'equipment_id'] as const
type Kind = (typeof kinds)[number]

const linesOf = (answers: OrderFormAnswers, kind: Kind): Line[] => answers[kind] ?? []
/** Whether a form has the same lines, for each kind in `lines`. */
const hasLines = (form: OrderFormAnswers, lines: OrderFormAnswers) =>
  kinds.every(kind => !(kind in lines) || areSameLines(linesOf(form, kind), linesOf(lines, kind)))
const nameOf = (line: Line) => ('spare_name' in line ? line.spare_name : line.name)

/**
 * Merges others' changes to the order's lines into those of a form, and returns the merged lines by kind. In conflicts
 * the user decides whose lines to keep; undefined if he doesn't.
 */
async function mergeOthersLines(
  mine: OrderFormAnswers,
  before: OrderFormAnswers,
  now: OrderFormAnswers,
  sent?: OrderFormAnswers,
): Promise<Answers | undefined> {
  // The order's machines don't belong on a form that has another customer.
  const isMergeable = (kind: Kind) => kind !== 'equipment_id' || mine.custome_id === now.custome_id
  const changed = kinds
    .filter(kind => isMergeable(kind) && !areSameLines(linesOf(before, kind), linesOf(now, kind)))
    .map((kind): [Kind, Versions] => [
      kind,
      {
        before: linesOf(before, kind),
        mine: linesOf(mine, kind),
        now: linesOf(now, kind),
        sent: sent && linesOf(sent, kind),
      },
    ])
  const conflicting = new Set(changed.flatMap(([, versions]) => conflictingLines(versions).map(nameOf)))
  const prefersTheirs =
    conflicting.size > 0 &&
    (await askEither(`订单中的${[...conflicting].join('、')}已被修改，与您填写的不一致。请选择保留哪一份。`, [
      '使用订单中的',
      '保留我填写的',
    ]))
  if (prefersTheirs === undefined) return undefined
  return Object.fromEntries(changed.map(([kind, versions]) => [kind, mergeLines(versions, prefersTheirs)]))
}

/**
 * Drops the machines that the user added for a former customer, since others may have changed the order's customer.
 * Forms without a customer keep all.
 */
function dropForeignMachines({ custome_id, ...answers }: OrderFormAnswers, now: OrderFormAnswers): OrderFormAnswers {
  const belongs = (machine: ChosenMachine) =>
    !custome_id ||
    !machine.custome_id ||
    Number(machine.custome_id) === Number(custome_id) ||
    now.equipment_id?.some(other => isSame(machine, other))
  return answers.equipment_id ? { equipment_id: answers.equipment_id.filter(belongs) } : {}
}

/**
 * Merges the answers `entered` in a draft with the order's current lines. `replaced` has the order's answers from before
 * the draft, and `read` turns an order into answers. Undefined if the user has yet to decide whose lines to keep.
 */
export async function rebaseLines(
  order: Order,
  entered: Answers,
  replaced: Answers,
  read: (order: Order) => OrderFormAnswers = orderAnswers,
): Promise<Answers | undefined> {
  const now = read(order)
  const draft = { ...entered, ...('equipment_id' in entered && dropForeignMachines({ ...now, ...entered }, now)) }
  const lines = await mergeOthersLines({ ...now, ...draft }, { ...now, ...replaced }, now)
  if (!lines) return undefined
  const updated = { ...draft, ...lines }
  // Others may have changed the places from which the draft's address was computed.
  const hasAddress = ['address', 'detail', 'lat', 'lng'].some(name => name in entered)
  return hasAddress ? { ...updated, ...addressOf({ ...now, ...updated }) } : updated
}

const withoutLines = (answers: OrderFormAnswers): Answers =>
  Object.fromEntries(Object.entries(answers).filter(([name]) => !kinds.includes(name as Kind)))

/** All answers that each form sent last; the key is its `answers`. If no reply came, the order may have them already. */
const sentAnswers = new WeakMap<OrderFormAnswers, OrderFormAnswers>()

/**
 * Merges others' changes to the `order` into a form. Returns whether the form can be sent: if lines or the customer
 * have changed, the user has to check them first.
 */
export async function mergeOrderChanges(
  order: Ref<Order | undefined>,
  { work, answers, fields = [] }: { work: Work; answers: OrderFormAnswers; fields?: FieldDef[] },
  read: (order: Order) => OrderFormAnswers = orderAnswers,
) {
  const { id } = order.value!
  const fresh = await askFirst(() => loadOrder(id))
  if (!fresh) return false
  const now = read(fresh)
  const lastSent = sentAnswers.get(answers)
  const before = read(order.value!)
  const otherAnswers = (all: OrderFormAnswers) => withoutLines(prepare(fields, all))
  const versions = [answers, otherAnswers(before), otherAnswers(now), lastSent] as const
  const others = changesByOthers(...versions)
  const files = mergeFiles(...versions)
  const hasNewCustomer = 'custome_id' in others || 'depart_id' in others
  const machines = hasNewCustomer ? dropForeignMachines({ ...answers, ...others }, now) : {}
  const lines = await mergeOthersLines({ ...answers, ...others, ...machines }, before, now, lastSent)
  // The user hasn't decided, so the next submit asks again.
  if (!lines) return false
  order.value = fresh
  rebaseDrafts(work, {
    ...others,
    ...Object.fromEntries(kinds.filter(kind => kind in now).map(kind => [kind, now[kind]])),
  })
  // With a new customer, the user has to check his own answers, since they may belong to the former one.
  const isUnchanged = !hasNewCustomer && hasLines(answers, lines)
  put(answers, { ...others, ...files, ...machines, ...lines })
  if (hasNewCustomer) {
    put(answers, { customerPlace: now.customerPlace, departmentPlace: now.departmentPlace })
    updateAddress(answers)
  }
  if (isUnchanged) sentAnswers.set(answers, { ...answers })
  else showToast(`${hasNewCustomer ? '客户或部门' : '物料或费用'}已变更，请核对后再提交`)
  return isUnchanged
}
