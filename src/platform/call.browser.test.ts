import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { callPhone } from './call'
import { openLink } from './links'

/** The addresses to which the page is about to go; it stays. */
function catchAddresses() {
  const addresses: string[] = []
  const stop = new AbortController()
  onTestFinished(() => stop.abort())
  const stay = (event: NavigateEvent) => {
    event.preventDefault()
    addresses.push(event.destination.url)
  }
  navigation.addEventListener('navigate', stay, stop)
  return addresses
}

test.each([
  ['button', callPhone],
  ['link', (number: string) => openLink(`tel:${encodeURIComponent(number)}`)],
])('a %s calls a number; a code that diverts all calls is only shown', async (_, call) => {
  const addresses = catchAddresses()
  call('020 3800 1234')
  call('*21*13800138000#')
  await expect.element(page.getByText('*21*13800138000#')).toBeVisible()
  await page.getByRole('button', { name: '确' }).click()
  expect(addresses).toEqual(['tel:02038001234'])
})
