/** Lets taps through to the page while a toast shows, so that tests need not wait for it. */
export function letTapsThrough() {
  const styles = new CSSStyleSheet()
  const below = '.van-toast--unclickable :not(.van-toast, .van-toast *)'
  styles.replaceSync(`${below} { pointer-events: auto !important }`)
  document.adoptedStyleSheets.push(styles)
}
