/*
 * Drives the file field in a browser, from the buttons a user taps to the items it emits, for
 * recorded sound and for picked documents. Each test gets a newly mounted field, but `items`,
 * `kind` and the stored settings outlive it, so the tests depend on their order. The login
 * supplies the token and the user, whose merchant number becomes part of a recording's name.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { login } from '@/api/endpoints/login'
import type { FileItem } from '@/api/fields'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { pickFiles } from '@/platform/camera'
import FileInput from './FileInput.vue'

vi.mock('@/platform/camera')
const items = ref<FileItem[]>([])
const kind = ref<'audio' | 'file'>('audio')
const button = (name: string) => page.getByRole('button', { name })

beforeAll(async () => {
  const { token, user } = (await login({ username: 'wang', password: 'demo1234' })).data
  Object.assign(stored, { user_token: token, user })
})
beforeEach(() => {
  const update = (value: FileItem[]) => (items.value = value)
  // Reads both refs while rendering, so a test can switch the kind or replace the items after
  // mounting.
  mount({ render: () => h(FileInput, { kind: kind.value, modelValue: items.value, 'onUpdate:modelValue': update }) })
})

test('the record button does nothing while uploads are disabled', async () => {
  for (const closed of [undefined, '', 0, '0']) {
    stored.can_upload_file = closed
    await userEvent.click(button('语音录制'))
    expect(document.querySelector('.van-popup')).toBeNull()
  }
})

test('only a confirmed recording is stored', async () => {
  stored.can_upload_file = 1
  // The spy still calls the real microphone, and its results give access to the stream that the
  // field received.
  const microphone = vi.spyOn(navigator.mediaDevices, 'getUserMedia')

  await userEvent.click(button('语音录制'))
  await userEvent.click(button('完成'))
  await expect.element(page.getByText('请录制语音')).toBeVisible()

  // Refuses only the next request, so the popup stays open and a second tap can succeed.
  microphone.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  await userEvent.click(button('点击开始录制'))
  await expect.element(page.getByText('没有麦克风权限')).toBeVisible()

  await userEvent.click(button('点击开始录制'))
  await expect.element(page.getByText('00:01')).toBeVisible()
  await userEvent.click(button('取消'))
  // The result is a promise of the stream. Its track must end on cancelling, or the microphone
  // would stay on.
  const sound = await microphone.mock.results.at(-1)!.value
  await vi.waitFor(() => expect(sound.getTracks()[0].readyState).toBe('ended'))

  await userEvent.click(button('语音录制'))
  await userEvent.click(button('点击开始录制'))
  await expect.element(page.getByText('00:01')).toBeVisible()
  // The same button stops the recording, and only the confirmation after it stores the sound.
  await userEvent.click(button('录制中'))
  await userEvent.click(button('完成'))
  await vi.waitFor(() => expect(items.value).toHaveLength(1))
  const [{ name, url }] = items.value as [FileItem]
  expect(name).toMatch(new RegExp(`^\\d{13}${stored.user!.merchant_id}\\.(m4a|webm)$`))
  // Fetches the stored file again, as an empty recording would also have a valid name and address.
  expect((await (await fetch(url)).blob()).size).toBeGreaterThan(1000)
})

test('a record with three attachments takes a fourth', async () => {
  stored.can_upload_file = 1
  // The kind stays 'file' from here on, which the next test relies on.
  kind.value = 'file'
  items.value = ['a', 'b', 'c'].map(name => ({ name, url: `https://files.example/${name}.pdf` }))
  vi.mocked(pickFiles).mockResolvedValue([new File(['d'], 'd.pdf')])
  await userEvent.click(button('选择附件'))
  await vi.waitFor(() => expect(items.value.map(({ name }) => name)).toEqual(['a', 'b', 'c', 'd.pdf']))
})

// In the first case a.exe is refused and doesn't count towards the three. In the second all are
// acceptable, and e.pdf is one too many.
test.each([
  [['a.exe', 'b.pdf', 'c.pdf', 'd.pdf'], '文件格式不支持，未添加'],
  [['b.pdf', 'c.pdf', 'd.pdf', 'e.pdf'], '最多选择3个，其余未添加'],
])('of the files %s, three are added, and the reason stays visible', async (names, reason) => {
  items.value = []
  vi.mocked(pickFiles).mockResolvedValue(names.map(name => new File(['x'], name)))
  await userEvent.click(button('选择附件'))
  await vi.waitFor(() => expect(items.value.map(({ name }) => name)).toEqual(['b.pdf', 'c.pdf', 'd.pdf']))
  // The reason must outlast the end of the uploads, so it is looked for a moment after the items
  // are complete.
  await new Promise(passed => setTimeout(passed, 300))
  await expect.element(page.getByText(reason)).toBeVisible()
})
