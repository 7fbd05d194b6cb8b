import { closeTop } from './system'

/** What only looks like a button, a box or a switch: the browser brings it no taps from the keyboard. */
const drawn = (...roles: string[]) => roles.map(role => `[role=${role}]:not(button, input)`).join()
const buttons = drawn('button', 'tab')
const boxes = drawn('checkbox', 'radio', 'switch')

/** The space bar presses both. Enter presses buttons only, as everywhere: scanners that type end with it. */
const pressedBy: Record<string, string> = { Enter: buttons, ' ': `${buttons},${boxes}` }

/** Only who moves by Tab is shown where the focus is: browsers do so for all who have typed, also on a phone's screen. */
const { classList } = document.documentElement
document.addEventListener('keydown', ({ key }) => key === 'Tab' && classList.add('tabbed'))
document.addEventListener('pointerdown', () => classList.remove('tabbed'), { capture: true, passive: true })

document.addEventListener('keydown', event => {
  if (event.isComposing) return
  if (event.key === 'Escape') closeTop()
  const target = event.target as HTMLElement
  const pressed = pressedBy[event.key]
  if (!pressed || !target.matches(pressed)) return
  event.preventDefault()
  target.click()
})
