/*
 * Drives `readTag` and its dialog with a fake NFC plugin. The tests choose the phone's NFC status
 * and hold tags to it by calling the listener that the plugin was given, then press the dialog's
 * buttons.
 */
import type { NfcEvent } from '@capgo/capacitor-nfc'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { readTag } from './nfc'

type Hold = (event: Pick<NfcEvent, 'tag'>) => void
const phone = vi.hoisted(() => ({ status: 'NFC_OK', hold: (() => {}) as Hold }))
// Without this, `nfcStatus` would return `NO_NFC` before it asks the plugin.
vi.mock('./system', async original => ({ ...(await original<object>()), platform: 'android' }))
vi.mock('@capgo/capacitor-nfc', () => ({
  CapacitorNfc: {
    getStatus: async () => ({ status: phone.status }),
    addListener: async (_: string, heard: Hold) => (phone.hold = heard),
    startScanning: async () => {},
    stopScanning: async () => {},
  },
}))

test('reads tags until one is accepted; a double tap reads once', async () => {
  const offered: string[] = []
  // `push` returns the new length, so the first tag gives 1 > 1 and is refused, and the second
  // gives 2 > 1 and is accepted.
  const result = readTag(async id => offered.push(id) > 1)
  expect(await readTag()).toBeUndefined()
  await expect.element(page.getByText('正在读取数据')).toBeVisible()
  // Bytes may arrive signed: -96 & 0xff is 160, or A0, and 0 and 15 are padded to 00 and 0F.
  phone.hold({ tag: { id: [0, 15, -96] } })
  await page.getByRole('button', { name: '确定' }).click()
  phone.hold({ tag: { id: [4, 161, 11, 255] } })
  await expect.element(page.getByText('04A10BFF')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  expect(await result).toBe('04A10BFF')
  expect(offered).toEqual(['000FA0', '04A10BFF'])
})

test('a tag without an id and a phone without NFC show a message', async () => {
  phone.status = 'NFC_OK'
  const result = readTag()
  await expect.element(page.getByText('正在读取数据')).toBeVisible()
  // `listenForTags` adds its listener only once, so `hold` may still be the one from the test
  // before and must not be reset.
  phone.hold({ tag: {} })
  await expect.element(page.getByText('没有读取到数据！')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await result).toBeUndefined()

  phone.status = 'NO_NFC'
  expect(await readTag()).toBeUndefined()
  await expect.element(page.getByText('维修项目不支持NFC！')).toBeVisible()
})
