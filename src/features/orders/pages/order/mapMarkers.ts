/*
 * Converts orders, dealers and engineers to map markers. An order's pin follows its state, so
 * `shownStates` may hold only keys of `states`: the lookup of a pin fails for others. Cancelled
 * orders with the status -1 are left out.
 */
import type { MapOrder } from '@/api/endpoints/order'
import type { Engineer } from '@/api/endpoints/repair_man'
import type { Dealer } from '@/api/endpoints/setting'
import { is } from '@/api/flags'
import type { PinName } from '@/ui/map/pins'
import type { Marker } from '@/ui/map/places'

/** The names and pins of order states on the map, where 4 means 待审核 instead of 已完成. */
export const states: Record<string, { text: string; pin: PinName }> = {
  1: { text: '待指派', pin: 'order1' },
  2: { text: '待接单', pin: 'order2' },
  3: { text: '进行中', pin: 'order3' },
  4: { text: '待审核', pin: 'order4' },
}

/** The markers of orders in the chosen states. */
export const orderMarkers = (orders: MapOrder[], shownStates: string[]): Marker[] =>
  orders
    .filter(({ status, cancel_order_status }) => shownStates.includes(String(status)) && cancel_order_status !== -1)
    .map(({ id, lat, lng, status }) => ({ key: `order_${id}`, lat, lng, pin: states[status]!.pin }))

/**
 * The prefix keeps keys of different kinds apart, such as `dealer_7` and `order_7`.
 */
export const dealerMarkers = (dealers: Dealer[]): Marker[] =>
  dealers.map(({ id, lat, lng }) => ({ key: `dealer_${id}`, lat, lng, pin: 'dealer' }))

/**
 * Without a name there is no sign, and a missing count of current repairs is shown as 0.
 */
export const engineerMarkers = (engineers: Engineer[]): Marker[] =>
  engineers.map(({ lat, lng, is_work, name, cur_repair_num, repair_man_id }) => ({
    key: `engineer_${repair_man_id}`,
    yields: true,
    lat,
    lng,
    pin: is(is_work, 1) ? 'engineer' : 'resting',
    sign: name?.[0],
    label: `${name ?? ''} 进行中：${cur_repair_num ?? 0}`,
  }))
