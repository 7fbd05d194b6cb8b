import { encode } from 'uqr'

/** Pixels per square: enough for a printer. */
const PIXELS = 12

/** Returns a QR code as a picture to share, with the white border that cameras need. */
export function qrPicture(text: string): string {
  const { data, size } = encode(text, { ecc: 'H', border: 4 })
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size * PIXELS
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.fillStyle = '#000'
  for (const [y, line] of data.entries())
    for (const [x, dark] of line.entries()) if (dark) context.fillRect(x * PIXELS, y * PIXELS, PIXELS, PIXELS)
  return canvas.toDataURL()
}
