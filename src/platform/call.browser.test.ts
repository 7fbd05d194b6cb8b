/*
 * Checks which `tel:` addresses come out of different number texts. A `navigate` listener cancels
 * and records every attempt, so no dialler opens and the page stays.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { callPhone } from './call'
import { openLink } from './links'

/** Collects the addresses that the page tries to open. */
function catchAddresses() {
  const addresses: string[] = []
  const stop = new AbortController()
  onTestFinished(() => stop.abort())
  const stay = (event: NavigateEvent) => {
    event.preventDefault()
    addresses.push(event.destination.url)
  }
  // The controller itself serves as the options, since it has a `signal`; aborting it removes the
  // listener when the test ends.
  navigation.addEventListener('navigate', stay, stop)
  return addresses
}

test.each([
  ['button', callPhone],
  ['link', (number: string) => openLink(`tel:${encodeURIComponent(number)}`)],
])('a %s calls a number, but only shows a call-forwarding code', async (_, call) => {
  const addresses = catchAddresses()
  call('020 3800 1234')
  call('*21*13800138000#')
  await expect.element(page.getByText('*21*13800138000#')).toBeVisible()
  await page.getByRole('button', { name: '确' }).click()
  // One address for two calls: the code with * and # was shown in a dialog instead.
  expect(addresses).toEqual(['tel:02038001234'])
})

test('the first of two numbers is called, and extensions follow a pause', () => {
  const addresses = catchAddresses()
  for (const text of [
    '13800138000 13900139000',
    '020-38761234/13800138222',
    '020-38776120转8001',
    '(0755) 8345 6789-801',
    '+86 138 0013 8000',
    '86 138 0013 8000',
    '+852 6123 4567',
    '00852 6123 4567',
    '020—38776120（转8001）',
    '95588',
    '13800138000（3号楼）',
    '3号楼 13800138000',
    '020-3876 1234 2单元',
  ])
    callPhone(text)
  // A number needs at least three digits, and its last two must touch. So the 3 of 3号楼 is skipped,
  // and in 020-3876 1234 2单元 the lone 2 is left out.
  expect(addresses).toEqual([
    'tel:13800138000',
    'tel:02038761234',
    'tel:02038776120,8001',
    'tel:075583456789,801',
    'tel:+8613800138000',
    'tel:8613800138000',
    'tel:+85261234567',
    'tel:0085261234567',
    'tel:02038776120,8001',
    'tel:95588',
    'tel:13800138000',
    'tel:13800138000',
    'tel:02038761234',
  ])
})
