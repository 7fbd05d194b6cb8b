import { openModal } from './modal'

/** Reads a QR code or barcode with the camera or from a picture in the album; undefined if the user cancels. */
export const scan = (): Promise<string | undefined> => openModal(() => import('./ScanView.vue'))
