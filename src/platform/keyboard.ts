import { closeTop } from './system'

/** What only looks like a button, a box or a switch: the browser brings it no taps from the keyboard. */
const drawn = (...roles: string[]) => roles.map(role => `[role=${role}]:not(button, input)`).join()
const buttons = drawn('button', 'tab')
const boxes = drawn('checkbox', 'radio', 'switch')

/** The space bar presses both, Enter only buttons, as everywhere. */
const pressedBy: Record<string, string> = { Enter: buttons, ' ': `${buttons},${boxes}` }

/** The focus is marked only for people who move by Tab. Browsers mark it for everybody who has typed, also on a phone. */
const { classList } = document.documentElement
document.addEventListener('pointerdown', () => classList.remove('tabbed'), { capture: true, passive: true })

/** How soon after a letter or a digit a key still belongs to what a scanner types, in milliseconds. */
const SCANNED = 200
let typedAt = -Infinity

document.addEventListener('keydown', event => {
  const { key, timeStamp } = event
  const target = event.target as HTMLElement
  if (/^\S$/.test(key)) typedAt = timeStamp
  if (key === 'Tab') classList.add('tabbed')
  // There, Escape clears what is searched for, or ends a word that is being composed.
  if (target.matches(':read-write')) return
  if (key === 'Escape') closeTop()

  const pressed = pressedBy[key]
  if (!pressed) return
  // Scanners end with Enter: a number that meets no text box must not press what was tapped last.
  const isScanned = timeStamp - typedAt < SCANNED
  const isDrawn = target.matches(pressed)
  if (isScanned || isDrawn) event.preventDefault()
  if (isDrawn && !isScanned) target.click()
})
