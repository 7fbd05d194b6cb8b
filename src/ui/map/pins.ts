/** The pins of a map: the character, and a colour on which white is readable. */
export const pins = {
  engineer: ['师', '#3860e6'],
  /** An engineer who is not at work. */
  resting: ['师', '#646b79'],
  dealer: ['店', '#6a48e8'],
  /** The user's position. */
  me: ['我', '#1a1d26'],
  /** The place where an engineer is needed. */
  order: ['单', '#cc3434'],
  customer: ['客', '#3860e6'],
  /** A machine. */
  equip: ['设', '#b84c14'],
  start: ['起', '#07783d'],
  end: ['终', '#cc3434'],
  /** Orders by their state: to assign, to accept, in progress, to review. */
  order1: ['派', '#0b6fb3'],
  order2: ['接', '#cc3434'],
  order3: ['修', '#07783d'],
  order4: ['审', '#b84c14'],
} satisfies Record<string, [sign: string, color: string]>

export type PinName = keyof typeof pins

/** Canvas pixels per CSS pixel, for sharp pictures on any screen. */
export const PIXEL_RATIO = Math.ceil(globalThis.devicePixelRatio)

function createCanvas(width: number, height: number) {
  const element = document.createElement('canvas')
  element.width = width * PIXEL_RATIO
  element.height = height * PIXEL_RATIO
  const context = element.getContext('2d', { willReadFrequently: true })!
  context.scale(PIXEL_RATIO, PIXEL_RATIO)
  return { element, context }
}

/** The height of the middle of a pin's head, where fingers aim, above its tip. */
export const HEAD_HEIGHT = 21

/** Draws a drop with its tip on the place. */
export function drawPin(name: PinName, ownSign?: string) {
  const [sign, color] = pins[name]
  const { element, context } = createCanvas(30, 36)
  context.fillStyle = color
  context.strokeStyle = '#fff'
  context.lineWidth = 2
  context.beginPath()
  context.arc(15, 15, 13, Math.PI * 0.75, Math.PI * 0.25)
  context.lineTo(15, 34)
  context.closePath()
  context.fill()
  context.stroke()
  context.fillStyle = '#fff'
  context.font = '600 14px sans-serif'
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.fillText(ownSign || sign, 15, 15.5)
  return element
}

/** Draws a label's background, which the map stretches to fit the text. */
export function drawBubble(color: string) {
  const { element, context } = createCanvas(20, 20)
  context.fillStyle = color
  context.roundRect(0, 0, 20, 20, 6)
  context.fill()
  return element
}

/** Draws an arrow for the direction of a line, pointing right. */
export function drawArrow() {
  const { element, context } = createCanvas(8, 8)
  context.strokeStyle = '#fff'
  context.lineWidth = 1.6
  context.lineCap = context.lineJoin = 'round'
  context.stroke(new Path2D('M2.5 1.5 5.5 4l-3 2.5'))
  return element
}

/** Draws a square of the background's grid, without which an empty map wouldn't seem to move. */
export function drawGrid() {
  const { element, context } = createCanvas(64, 64)
  context.fillStyle = '#eff1f6'
  context.fillRect(0, 0, 64, 64)
  context.strokeStyle = '#e1e5ed'
  context.strokeRect(0, 0, 64, 64)
  return element
}
