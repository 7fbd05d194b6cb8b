const INK = '#1a1d26'

/** The lightest background on which white text still has a contrast of 4.5 to 1. */
const MAX_LUMINANCE = 0.183

/** On backgrounds lighter than this, the text is dark. */
const LIGHT = 0.34

/** Returns a colour's luminance, from 0 to 1. */
function luminanceOf(color: number[]) {
  const [red, green, blue] = color.map(channel =>
    channel / 255 <= 0.04045 ? channel / 255 / 12.92 : ((channel / 255 + 0.055) / 1.055) ** 2.4,
  )
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

/**
 * Returns readable colours for a label: dark text on light backgrounds, white text on all others, which are darkened if
 * necessary.
 */
export function labelColors(color: string) {
  let rgb = color
    .match(/^#[\da-f]{6}$/i)?.[0]
    .match(/\w\w/g)
    ?.map(channel => Number.parseInt(channel, 16))
  if (!rgb) return { background: color, color: '#fff' }
  if (luminanceOf(rgb) > LIGHT) return { background: color, color: INK }
  while (luminanceOf(rgb) > MAX_LUMINANCE) rgb = rgb.map(channel => Math.floor(channel * 0.97))
  return { background: `rgb(${rgb.join(' ')})`, color: '#fff' }
}
