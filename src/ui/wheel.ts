/**
 * Moves a strip of tabs by the wheel of a mouse, which turns up and down only. A touchpad moves both ways. At its end the
 * strip lets the page scroll.
 */
export function turnTabs(event: WheelEvent) {
  const strip = (event.target as Element).closest('[role=tablist]')!
  const { scrollLeft } = strip
  strip.scrollLeft += event.deltaX + event.deltaY
  if (strip.scrollLeft !== scrollLeft) event.preventDefault()
}
