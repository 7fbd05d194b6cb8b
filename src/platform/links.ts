/** Opens an address outside the app: in the browser, or in the app that it belongs to. */
export function openLink(url: string) {
  const link = document.createElement('a')
  link.href = url
  link.target = '_blank'
  link.rel = 'noopener'
  link.click()
}
