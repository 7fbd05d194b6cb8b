import { closeTopOverlay } from './system'

// Keeps iOS from zooming into text boxes. On Android, it would also keep users from zooming.
if (CSS.supports('-webkit-touch-callout: none'))
  document.querySelector<HTMLMetaElement>('[name=viewport]')!.content += ', maximum-scale=1'

/**
 * Selects elements that only have the role of a button, box or switch. Browsers don't click them when a key is pressed.
 */
const customControls = (...roles: string[]) => roles.map(role => `[role=${role}]:not(button, input)`).join()
const buttons = customControls('button', 'tab')
const boxes = customControls('checkbox', 'radio', 'switch')

/** As with native controls, the space bar presses both, and Enter only buttons. */
const pressedBy: Record<string, string> = { Enter: buttons, ' ': `${buttons},${boxes}` }

/** Marks the focus only after Tab, until the next tap. Browsers mark it after any typing, also on phones. */
const { classList } = document.documentElement
document.addEventListener('pointerdown', () => classList.remove('tabbed'), { capture: true, passive: true })

/** Milliseconds after a typed character in which a key still counts as a scanner's. */
const SCANNED = 200
let typedAt = -Infinity

document.addEventListener('keydown', event => {
  const { key, timeStamp } = event
  const target = event.target as HTMLElement
  if (/^\S$/.test(key)) typedAt = timeStamp
  if (key === 'Tab') classList.add('tabbed')
  // In text boxes, Escape belongs to the browser and to input methods.
  if (target.matches(':read-write')) return
  if (key === 'Escape') closeTopOverlay()

  const pressed = pressedBy[key]
  if (!pressed) return
  // Scanners end with Enter, which must not press the button that was tapped last.
  const isScanned = timeStamp - typedAt < SCANNED
  const isCustom = target.matches(pressed)
  if (isScanned || isCustom) event.preventDefault()
  if (isCustom && !isScanned) target.click()
})
