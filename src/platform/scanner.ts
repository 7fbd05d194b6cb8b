import { cover } from './cover'

/** Reads a QR or bar code with the camera or from a picture of the album. Undefined when the user gives up. */
export const scan = (): Promise<string | undefined> => cover(() => import('./ScanView.vue'))
