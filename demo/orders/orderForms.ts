/*
 * Turns what an order form sends into stored order values, and uses them to create or edit orders.
 * `valuesFrom` translates codes and ids into the names that orders keep, and sets just the keys
 * that were sent, so its result can be laid over an existing order. Editing runs through the
 * shared action handlers between two snapshots for the history. Creating checks the permission,
 * the type and the answers before it changes anything, then enters the first step, stores the
 * lines and hands the order to its work flow or to the next step.
 */
import type { FieldDef, SelfFieldEntry } from '../../src/api/fields'
import type { Id } from '../../src/api/id'
import { orderStates } from '../../src/api/endpoints/orderStates.ts'
import { customerOf, shareWithDealer } from '../customers/customers.ts'
import { departments } from '../customers/departments.ts'
import { addEvent, createDetails, detailsOf } from './orderDetails.ts'
import { actionHandlers, either, granted, interruptions, mine, type OrderAction } from './orderActions.ts'
import { submitStep } from './orderApprovals.ts'
import { linesFrom, saveLines, type SentExtras } from './orderExtras.ts'
import { orderTypes } from './orderTypes.ts'
import { deletedFault, emptyOrder, type Order, orderNumber } from './orders.ts'
import { may } from '../people.ts'
import { dictionaries, tagsOf, withDescendants } from '../products/dictionaries.ts'
import { needsWorkFlow } from './reviews.ts'
import { advance, enterStep } from './progress.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { requireAnswers } from '../tables.ts'
import { listOf, nextId, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

interface SentOrder extends SentExtras, Params {
  more?: SelfFieldEntry[]
}

/** Values that orders keep as sent. */
const copied = ['address', 'detail', 'lat', 'lng', 'contact', 'mobile', 'trouble_des', 'fuwu_time', 'remark'] as const
const numbers = ['is_free', 'is_remote_solve'] as const
const priorities: Record<string, string> = { 1: '低', 2: '中', 3: '高' }

/** The order's values from a form, without those that weren't sent. */
export function valuesFrom(world: World, sent: SentOrder): Partial<Order> {
  // Filled key by key, because a key set here overwrites the order's value. Something the form
  // left out must stay absent, not become empty.
  const values: Params = {}
  const { faults, channels } = dictionaries(world)
  // A key that was sent as null or undefined clears the value to an empty string.
  for (const name of copied) if (name in sent) values[name] = sent[name] ?? ''
  // Form values may arrive as strings: '1' becomes 1, and an empty one becomes 0.
  for (const name of numbers) if (name in sent) values[name] = Number(sent[name] || 0)
  // A sent 2 is stored as '中'. A value outside the table, such as a label that was already
  // translated, is kept as it is.
  if ('priority' in sent) values.priority = priorities[String(sent.priority)] ?? sent.priority
  // Id and name are stored together, so the name can be shown without a lookup. An unknown
  // customer clears both, to 0 and ''.
  if ('custome_id' in sent) {
    const customer = customerOf(world, sent.custome_id)
    Object.assign(values, { custome_id: customer?.id ?? 0, custome_name: customer?.name ?? '' })
  }
  if ('depart_id' in sent) {
    const department = departments(world).find(({ id }) => same(id, sent.depart_id))
    Object.assign(values, { depart_id: department?.id ?? 0, depart_name: department?.name ?? '' })
  }
  if ('gzlx_id' in sent) {
    const ids = listOf(sent.gzlx_id)
    // Searches the whole tree of faults, flattened. `deletedFault` is added so that an order that
    // still has it doesn't lose it when saved. Ids that aren't found are dropped, and the result
    // follows the order of the dictionary, not that of the form.
    const found = [...faults.flatMap(withDescendants), deletedFault].filter(({ id }) => ids.some(one => same(one, id)))
    Object.assign(values, { gzlx_id: found.map(({ id }) => id), gzlx_name: found.map(({ name }) => name).join('，') })
  }
  if ('tags_list' in sent) values.tags_list = tagsOf(world, sent.tags_list)
  // Unlike the customer, the channel is kept by name alone.
  if ('channel' in sent) values.channel = channels.find(({ id }) => same(id, sent.channel))?.name ?? ''
  // Skipped if undefined, which `saveOrderValues` relies on to leave the order's own answers
  // alone.
  if (sent.more) values.more = sent.more
  const { equip_ids, equip_part_ids, equip_list } = sent
  // The order itself carries one machine, the first of the sent lines. If there is none, the three
  // keys stay unset and an edit keeps the previous machine.
  const [machine] = linesFrom(world, { equip_ids, equip_part_ids, equip_list }).equip_list ?? []
  if (machine) {
    const { equip_id, equip_name, equip_code } = machine
    Object.assign(values, { equip_id, equip_name, equip_code })
  }
  return values
}

/** Saves a step form's values for the order itself. `more` is left out: it holds the answers to the step's fields. */
export const saveOrderValues = (world: World, order: Order, sent: object) =>
  void Object.assign(order, valuesFrom(world, { ...sent, more: undefined }))

/** Creating and editing orders. */
export function orderFormHandlers(world: World): Handlers {
  /** The values compared in the edit history. */
  function snapshot(order: Order) {
    const { gzlx_name, trouble_des, mobile, address, detail, priority, remark, more } = order
    const { equip_list, product_list, spare_detail, order_detail } = detailsOf(world, order)
    const p_list = order_detail.map(({ goods_name: name, num, price }) => ({ name, num, price }))
    // A deep copy, since the order and its details go on changing after the snapshot, which would
    // otherwise change the recorded history too.
    return structuredClone({
      gzlx_name,
      trouble_des,
      mobile,
      address,
      detail,
      priority,
      remark,
      more,
      equip_list,
      product_list,
      spare_detail,
      p_list,
    })
  }

  const edit: OrderAction<SentOrder> = {
    name: '编辑订单',
    may: either(mine, granted('edit', 'edit_complete_order')),
    isPossible: ({ status }) => status < orderStates.cancelled,
    ignores: interruptions,
    // Finds the type by position, so the ids in `orderTypes` have to run from 1 in the order of
    // the list: type 3 is at index 2.
    check: (sent, order) => requireAnswers(orderTypes[order.type - 1].order_fields.filter(isSent(sent)), sent),
    run(order, sent, { user }) {
      // Must come before the values are assigned, or the history would show the same state twice.
      const ext_content = snapshot(order)
      Object.assign(order, valuesFrom(world, sent))
      saveLines(world, order, sent)
      // If the order has a work flow, an edit after a refusal starts it again.
      if (order.add_shenhe === 3 && needsWorkFlow(order)) submitStep(world, order, user)
      // Taken after the lines are saved, so that it includes them.
      const post_content = snapshot(order)
      return { ext_content, post_content, ext_data: ext_content, post_data: { p_list: post_content.p_list } }
    },
  }

  return {
    ...actionHandlers(world, { 'api/repair/repair_order/edit_post': edit }),
    'api/repair/repair_order/add_post'(sent: NewOrder, member) {
      const order = makeOrder(world, sent, member)
      // `is_open_waixie` is 1 for an order that belongs to a dealer and 0 if `network_id` is 0.
      return new Success('添加成功', { order_id: order.id, is_open_waixie: order.network_id ? 1 : 0 })
    },
  }
}

export type NewOrder = SentOrder & { type: Id; network_id?: Id }

export function makeOrder(world: World, sent: NewOrder, member: Member): Order {
  if (!may(member, 'repair_order', 'add')) throw new Refusal('您没有添加订单的权限')
  const type = orderTypes.find(({ id }) => same(id, sent.type))
  if (!type) throw new Refusal('请选择订单类型')
  // The required fields go by other names than the sent lists, so both are passed to the check
  // under the field names. Without a full list of machines, the ids of machines and parts are
  // joined into one.
  const equipment_id = sent.equip_list ?? [...listOf(sent.equip_ids), ...listOf(sent.equip_part_ids)]
  const select_goods_list = sent.product_list
  requireAnswers(type.order_fields.filter(isAsked), { ...sent, equipment_id, select_goods_list })
  const { user } = member
  const [id, create_time] = [nextId(world.orders), world.now()]
  // The empty order is cloned so that new orders don't share its nested values. The form's values
  // come next, and those set by the server last, so that they win.
  const order: Order = {
    ...structuredClone(emptyOrder),
    ...valuesFrom(world, sent),
    id,
    create_time,
    order_sn: orderNumber(create_time, id),
    type: type.id,
    gdlx_name: type.name,
    author_id: user.id,
    author: user.name,
    network_id: user.network_id || Number(sent.network_id ?? 0),
  }
  enterStep(world, order, 'xzgd')
  world.orders.unshift(order)
  shareWithDealer(world, order)
  createDetails(world, order, { trouble_pic: [], trouble_video: [] })
  // The empty lists are defaults for what the form didn't send. `sent` is spread last and replaces
  // them.
  saveLines(world, order, { spare_list: [], p_list: [], equip_ids: [], ...sent })
  addEvent(world, order, member, '提交订单')
  // An order that needs approval is submitted and isn't advanced here. Otherwise it moves on at
  // once, which can bring it to 'slgd' for the check below.
  if (needsWorkFlow(order)) submitStep(world, order, user)
  else advance(world, order)
  // Accepted at once if the author may assign orders.
  if (order.step === 'slgd' && may(member, 'repair_order', 'zhipai')) {
    advance(world, order)
    addEvent(world, order, member, '受理订单')
  }
  return order
}

/** Whether the app asks for a field: some are hidden, and `standard` is a read-only list of charges. */
const isAsked = ({ isAppShow, fieldName }: FieldDef) => isAppShow !== 0 && fieldName !== 'standard'

/** An edit sends only some of the fields. */
const isSent =
  (sent: Params) =>
  ({ fieldName, defType }: { fieldName: string; defType: string }) =>
    defType === 'system' ? fieldName in sent : 'more' in sent
