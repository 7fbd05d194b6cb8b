/** How long after a tap another one still belongs to it. */
const PAUSE = 400

/**
 * Tells the second half of a double tap from a tap of its own: for buttons that make way for others under the finger.
 */
export function useDoubleTap() {
  let tapped = -Infinity
  return {
    tap: () => void (tapped = performance.now()),
    isSecond: () => performance.now() - tapped < PAUSE,
  }
}
