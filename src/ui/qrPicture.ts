import { encode } from 'uqr'

/** Large enough for a printer. */
const PIXELS = 12

/** A text as a code to be passed on, with the white rim that cameras need around it. */
export function qrPicture(text: string): string {
  const { data, size } = encode(text, { ecc: 'H', border: 4 })
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size * PIXELS
  const paper = canvas.getContext('2d')!
  paper.fillStyle = '#fff'
  paper.fillRect(0, 0, canvas.width, canvas.height)
  paper.fillStyle = '#000'
  for (const [y, line] of data.entries())
    for (const [x, dark] of line.entries()) if (dark) paper.fillRect(x * PIXELS, y * PIXELS, PIXELS, PIXELS)
  return canvas.toDataURL()
}
