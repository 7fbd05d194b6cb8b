export interface WatermarkLine {
  name: string
  addText: string
}

/** Canvases on iOS hold no more pixels, so larger photos are scaled down. */
const MAX_PIXELS = 4096 * 4096
const QUALITY = 0.9

/** Redraws a photo with lines of text at the bottom. */
export async function drawPhoto(photo: Blob, lines: WatermarkLine[]): Promise<Blob> {
  const image = await createImageBitmap(photo)
  const scale = Math.min(1, Math.sqrt(MAX_PIXELS / (image.width * image.height)))
  const width = Math.floor(image.width * scale)
  const height = Math.floor(image.height * scale)
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.drawImage(image, 0, 0, width, height)
  image.close()

  context.font = '50px system-ui'
  context.fillStyle = 'red'
  const rows = watermarkRows(lines, width, text => context.measureText(text).width)
  rows.forEach(({ x, text }, row) => context.fillText(text, x, height - 100 * (rows.length - row)))
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY })
}

const LEFT = 20
const RIGHT_MARGIN = 50

/** Breaks the lines before the right margin. Further rows are indented by the label's width. */
export function watermarkRows(lines: WatermarkLine[], width: number, measure: (text: string) => number) {
  const end = width - RIGHT_MARGIN
  return lines.flatMap(({ name, addText }) => {
    const rows = [{ x: LEFT, text: '' }]
    const whole = name + addText
    if (LEFT + measure(whole) <= end) return [{ x: LEFT, text: whole }]
    const indent = LEFT + measure(name)
    let right = LEFT
    for (const character of whole) {
      const size = measure(character)
      right += size
      if (right > end && rows.at(-1)!.text) {
        rows.push({ x: indent, text: '' })
        right = indent + size
      }
      rows.at(-1)!.text += character
    }
    return rows
  })
}
