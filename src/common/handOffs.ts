import type { Flag } from './stored'

/** What a new company says of itself; the SMS code proves the phone number. */
export interface Registration {
  mobile: string
  name: string
  contact: string
  code?: string
}

/**
 * What pages hand to each other, by name. Whoever opens a page hands over with `open(route, query, given)` and gets
 * back what that page put into `usePage().result` before it closed. Both belong to that one opening, so nothing is
 * left behind and nothing reaches another record.
 */
export interface HandOffs {
  reg_data: Registration
  /** The SMS code with which a user has proven to own an account's phone. */
  code: string
  /** Which ranking the data analysis opens with. */
  rankType: number
  /** The address of a customer's signature. */
  sign_url: string
  /** The status tab on which the order tab opens, 0 to 6. */
  orderTabIndex: number
  /** Which orders it shows there: all, or only the user's own. */
  orderTabFilterData: { type?: 'total_my_count' }
  /** The company's marks for abnormal orders; those checked filter the list. */
  orderTabyichaoshi_item: { id: string; name: string; isOpen: Flag; color: string; check: 0 | 1 }[]
}
