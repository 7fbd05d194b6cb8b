import { cover } from './cover'

/** Reads a QR or bar code with the camera or from a picture of the album. Undefined when the user gives up. */
export async function scan(): Promise<string | undefined> {
  const { default: ScanView } = await import('./ScanView.vue')
  return cover<string>(ScanView)
}
