/*
 * Runs the photo grid in a real browser page, with chosen files from a mocked camera and uploads
 * whose connection the test can break. `show` mounts the grid with a ref as its model, and `hold`
 * stops one file by name. The tests then compare the model with the number of uploads that the
 * current page still counts as running.
 */
import { page, userEvent } from 'vitest/browser'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { login } from '@/api/login'
import { currentPage, pageKey, startStack } from '@/app/stack'
import type { MediaItem } from '@/common/fields/types'
import { stored } from '@/common/stored'
import { uploadsRunning } from '@/common/uploads'
import { pickImages } from '@/platform/camera'
import MediaGrid from './MediaGrid.vue'

vi.mock('@/platform/camera')
startStack()
beforeAll(async () => {
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
})
afterEach(() => void vi.restoreAllMocks())

const photos = (...names: string[]) => names.map(name => new File([name], `${name}.png`, { type: 'image/png' }))
const running = () => uploadsRunning(currentPage.value!)

/**
 * Plays the parent: updates go back into `items`, and the provided page is the one whose uploads
 * `running` counts.
 */
function show(saved: MediaItem[] = []) {
  const items = ref(saved)
  const update = (value: MediaItem[]) => (items.value = value)
  const app = createApp({
    render: () => h(MediaGrid, { kind: 'image', modelValue: items.value, 'onUpdate:modelValue': update }),
  }).provide(pageKey, currentPage.value!)
  app.mount(document.body.appendChild(document.createElement('div')))
  const names = () => items.value.map(({ url }) => url.split('/').at(-1))
  return { items, names, app }
}

/** Holds the request that sends a file of this name until its connection is cut. */
function hold(name: string) {
  // Taken before the spy is set, so that files of other names still go out by the real method.
  const { send } = XMLHttpRequest.prototype
  let cut: (() => void) | undefined
  const spy = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest, form) {
    if (((form as FormData).get('file') as File).name !== name) return send.call(this, form)
    cut = () => this.dispatchEvent(new ProgressEvent('error'))
  })
  return async () => {
    // `cut` is unset until the file is sent; calling it throws until then, and `waitFor` tries
    // again.
    await vi.waitFor(() => cut!())
    // With the real method back, a new try of the same file can succeed.
    spy.mockRestore()
  }
}

test('a photo whose connection breaks waits for a new try, the others are stored in their order', async () => {
  const { names, items, app } = show()
  const cut = hold('b.png')
  vi.mocked(pickImages).mockResolvedValue(photos('a', 'b', 'c'))
  await userEvent.click(page.getByLabelText('添加照片'))
  expect(running()).toBe(3)
  await cut()
  await vi.waitFor(() => expect(names()).toEqual(['a.png', 'c.png']))
  // The failed photo still counts as running, as it waits for a new try.
  expect(running()).toBe(1)
  await expect.element(page.getByText('1个文件上传失败：网络连接失败')).toBeVisible()

  await userEvent.click(page.getByLabelText('点击重试'))
  // The retried photo is added at the end, not at its old place between a and c.
  await vi.waitFor(() => expect(names()).toEqual(['a.png', 'c.png', 'b.png']))
  expect(running()).toBe(0)
  expect(new Set(items.value.map(({ uuid }) => uuid)).size).toBe(3)
  app.unmount()
})

test('what is removed or left behind holds up no one', async () => {
  const { items, names, app } = show([{ url: 'https://files/old.png', uuid: 'photo_0' }])
  let cut = hold('b.png')
  // The empty file is not counted: only b.png is still running below.
  vi.mocked(pickImages).mockResolvedValue([...photos('b'), new File([], 'empty.png')])
  await userEvent.click(page.getByLabelText('添加照片'))
  await cut()
  await expect.element(page.getByLabelText('点击重试')).toBeVisible()
  expect(running()).toBe(1)
  // The last button belongs to the failed photo; the saved one comes first.
  await userEvent.click(page.getByLabelText('删除').last())
  expect(running()).toBe(0)
  expect(names()).toEqual(['old.png'])
  await userEvent.click(page.getByLabelText('删除'))
  expect(items.value).toEqual([])

  cut = hold('b.png')
  await userEvent.click(page.getByLabelText('添加照片'))
  await cut()
  await expect.element(page.getByLabelText('点击重试')).toBeVisible()
  // Unmounting must also release a failed upload that nobody retried or removed.
  app.unmount()
  expect(running()).toBe(0)
})
