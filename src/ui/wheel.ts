/**
 * Scrolls tabs with a mouse wheel, which only turns up and down, while touchpads also scroll sideways. At the end of
 * the tabs, the page scrolls.
 */
export function scrollTabs(event: WheelEvent) {
  const strip = (event.target as Element).closest('[role=tablist]')!
  const { scrollLeft } = strip
  strip.scrollLeft += event.deltaX + event.deltaY
  if (strip.scrollLeft !== scrollLeft) event.preventDefault()
}
