import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'

prepareZXingModule({ overrides: { locateFile: () => readerUrl } })

/** Longer pictures are scaled down to this side in pixels: more would cost time and not help to find codes. */
const LONGEST_SIDE = 1600
const canvas = document.createElement('canvas')

/** Returns the text of a QR code or barcode in a picture; undefined without one. */
export async function decode(picture: HTMLVideoElement | ImageBitmap): Promise<string | undefined> {
  const [width, height] =
    picture instanceof ImageBitmap ? [picture.width, picture.height] : [picture.videoWidth, picture.videoHeight]
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height))
  canvas.width = width * scale
  canvas.height = height * scale
  if (!canvas.width || !canvas.height) return undefined
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const [code] = await readBarcodes(context.getImageData(0, 0, canvas.width, canvas.height), { maxNumberOfSymbols: 1 })
  return code?.text
}
