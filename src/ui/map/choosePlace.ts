import { openModal } from '@/platform/modal'
import type { Located } from './places'

/** A place that the user chose on a map, in GCJ02. An address that was only typed has no position. */
export interface ChosenPlace extends Located {
  address: string
  /** The name of the building or the door; empty if unknown. */
  name: string
}

/** Lets the user choose a place by moving a map under a pin. Undefined if he cancels. */
export const choosePlace = (initialPlace: Located & { address?: string } = {}): Promise<ChosenPlace | undefined> =>
  openModal(() => import('./PlaceView.vue'), { ...initialPlace })
