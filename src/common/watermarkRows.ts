export interface WatermarkLine {
  name: string
  addText: string
}

const LEFT = 20
const RIGHT_MARGIN = 50

/** Breaks the lines into rows that end before the right margin; what is broken goes on behind the label. */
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
