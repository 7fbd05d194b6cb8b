/** A toast holds taps back while it shows. Tests need not wait for that: what lies below it answers at once. */
export function letTapsThrough() {
  const styles = new CSSStyleSheet()
  const below = '.van-toast--unclickable :not(.van-toast, .van-toast *)'
  styles.replaceSync(`${below} { pointer-events: auto !important }`)
  document.adoptedStyleSheets.push(styles)
}
