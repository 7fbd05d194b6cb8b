import type { ChosenEquipment, Place } from '@/api/endpoints/equipment'
import type { ChosenProduct } from '@/api/endpoints/install'
import type { FlowEvent, SavedSpareLine } from '@/api/endpoints/order_detail'
import type { Dispatch, OrderItem } from '@/api/endpoints/order'
import type { Engineer } from '@/api/endpoints/repair_man'
import type { ApprovalNode, ApproverEntry } from '@/api/endpoints/work_flow'
import type { AcceptanceObject } from '@/api/endpoints/xunjian_task'
import type { OutboundStep } from '@/api/endpoints/spare'
import type { Flag } from '@/api/stored'
import type { ChosenRight } from '@/features/orders/form/rights'
import type { ChosenCost, SpareLine } from '@/features/orders/form/lines'
import type { PrepaidOrder } from '@/features/orders/form/prepaid'
import type { PaymentCode } from '@/features/orders/payment/payment'
import type { Holder, Serial, StockLine } from '@/features/stock/lines'
import type { SerialAsk } from '@/features/stock/serials'

/** What a new company says of itself. */
interface Registration {
  mobile: string
  name: string
  contact: string
}

/** The day, YYYY-MM-DD, and the times, HH:MM, between which an engineer's way is shown. */
export interface TrackRange {
  init_Date: string
  time_data_o: string
  time_data_t: string
}

/** A decision that is taken on the form of its step. */
interface ApprovalSetting {
  node: ApprovalNode
  task_id: number
  work_flow_id: number
  /** The answer that was tapped; without one the form offers both. */
  agreed?: boolean
  /** The lines of a stock document, as they are sent along. */
  lines?: Record<string, unknown>
}

export interface ChosenContact {
  id: number
  name: string
  mobile?: string
}

/**
 * What pages hand to each other, by name. Whoever opens a page hands over with `open(route, query, given)` and gets
 * back what that page put into `usePage().result` before it closed. Both belong to that one opening, so nothing is
 * left behind and nothing reaches another record.
 */
export interface HandOffs {
  reg_data: Registration
  /** The SMS code with which a user has proven to own the phone. */
  code: string
  /** The address of a customer's signature; of one made offline, the id under which `platform/files` keeps it. */
  sign_url: string
  /** The status tab on which the order tab opens, 0 to 6. */
  orderTabIndex: number
  /** Which orders it shows there: all, or only the user's own. */
  orderTabFilterData: { type?: 'total_my_count' }
  /** The company's marks for abnormal orders; those checked filter the list. */
  orderTabyichaoshi_item: { id: string; name: string; isOpen: Flag; color: string; check: 0 | 1 }[]
  /** What was typed and chosen for an order whose engineer is now looked for on the map. */
  dispatch: Partial<Dispatch>
  /** The engineer who is to take over an order. */
  reapir_man_data: Engineer
  init_data: TrackRange
  /** The decision that the form of an approval step is filled in for. */
  setting: ApprovalSetting
  /** Whether it was taken there. */
  decided: boolean
  /** What an approver submitted on the form of an approval step. */
  spare_examine_detail: ApproverEntry
  /** The products of a form, one line a piece: what was chosen so far, and what is chosen now. */
  select_product_list: ChosenProduct[]
  /** The repair items of a form, likewise. */
  select_equip_list: ChosenEquipment[]
  /** The spare parts of an order's form, likewise. */
  select_spare_list: SpareLine[]
  /** The rights that pay for costs of a receipt, likewise. */
  order_deductionList_selectList: ChosenRight[]
  /** Its other costs, likewise. */
  select_goods_list: ChosenCost[]
  /** An order that is made by its payment, as it is sent. */
  post_data: PrepaidOrder
  /** The code that an earlier attempt made: its order is the one to pay. */
  pay_code: PaymentCode
  /**
   * Hears of a new one at once, so that no second order is made even if the app ends here; `unheard` when no answer came,
   * and there may be an order all the same.
   */
  keep_code: (code: PaymentCode | 'unheard') => void
  /** Whether it was paid. */
  paid: boolean
  /** Where a repair item stands. */
  place: Place
  /** An order as its list knows it, to be shown until all of it has come. */
  order: OrderItem
  /** The single pieces of one spare part of an order. */
  spare_detail: SavedSpareLine[]
  /** An edit of an order or of a service record. */
  history: FlowEvent
  /** The lines of a stock document: to a picker, and back with what they became. */
  stock_lines: StockLine[]
  /** The spares that belong to a repair item or a product: all of them, as rows of the catalogue or of a link to it. */
  linked_spares: { id: number; spare_id?: number }[]
  /** Whose pieces a picker offers. */
  holder: Holder
  serial_ask: SerialAsk
  serials: Serial[]
  /** An inspected object as it stood at an earlier step of its task's approval. */
  xj_object: AcceptanceObject
  /** A step in which a stock document was issued. */
  outbound_step: OutboundStep
  /** A contact of a customer, or several. */
  lxr: ChosenContact | ChosenContact[]
}
