/*
 * Follows photos through the grid: picked, uploaded, failed, retried, removed, and resumed after
 * the page or the app was left. Tests hold uploads back at `XMLHttpRequest.send` and then let them
 * go or break them, which fixes the order of events. They compare the emitted items with
 * `uploadError`, which tells whether the form must wait, has a failed file or may be sent.
 * `pendingFiles` and `resumeFiles` stand for what survives a restart, so a list must be taken
 * before its page is left.
 */
import { page, userEvent } from 'vitest/browser'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { h, nextTick, provide, reactive, ref } from 'vue'
import { login } from '@/api/endpoints/login'
import type { Answers, FieldDef, MediaItem } from '@/api/fields'
import { stored } from '@/api/stored'
import { mount } from '@/navigation/mount'
import { currentPage } from '@/navigation/stack'
import { pickImages } from '@/platform/camera'
import { readFile } from '@/platform/fileStore'
import { currentPosition, type Position } from '@/platform/position'
import FieldBranch from '@/ui/forms/FieldBranch.vue'
import MediaGrid from './MediaGrid.vue'
import { workKey } from '@/ui/work'
import { uploadError } from './uploads'
import { beingSaved, filesToResume, lostFiles, pendingFiles, resumeFiles } from './pendingFiles'

vi.mock('@/platform/camera')
vi.mock('@/platform/position')
beforeAll(async () => {
  stored.user_token = (await login({ username: 'wang', password: 'demo1234' })).data.token
})
// Puts the real `send` back even if a test failed before doing so, or its uploads would stay held
// in the next one.
afterEach(() => void vi.restoreAllMocks())

/**
 * The content is just the name, which is enough as long as nothing has to decode the picture.
 */
const photos = (...names: string[]) => names.map(name => new File([name], `${name}.png`, { type: 'image/png' }))
const error = () => uploadError(currentPage.value!)
const work = 'work/1'
const onItsWay = '文件上传中，请稍后'
const failed = '文件上传错误，请重新上传'

function show(saved: MediaItem[] = [], more: { cameraOnly?: boolean; watermark?: string[] } = {}) {
  const items = ref(saved)
  const update = (value: MediaItem[]) => (items.value = value)
  const { leave } = mount({
    setup() {
      // Pending files are found by this key. Without it they would belong to the work '' and
      // `pendingFiles(work)` would be empty.
      provide(workKey, work)
      return () => h(MediaGrid, { kind: 'image', ...more, modelValue: items.value, 'onUpdate:modelValue': update })
    },
  })
  // The stored address ends with the file's name, which identifies a photo whatever comes before
  // it.
  const names = () => items.value.map(({ url }) => url.split('/').at(-1))
  return { items, names, leave }
}

/** Holds back the upload of this file. The returned function breaks its connection. */
function hold(name: string) {
  const { send } = XMLHttpRequest.prototype
  let cut: (() => void) | undefined
  const spy = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest, form) {
    // Other files pass straight through, so they finish while the named one hangs.
    if (((form as FormData).get('file') as File).name !== name) return send.call(this, form)
    // Fires the event that a browser sends when the connection is lost, without any request
    // leaving the phone.
    cut = () => this.dispatchEvent(new ProgressEvent('error'))
  })
  return async () => {
    // Until the upload has reached `send`, `cut` is undefined and the call throws, so `waitFor`
    // tries again.
    await vi.waitFor(() => cut!())
    // From here on uploads are real again, so a retry of the same file succeeds.
    spy.mockRestore()
  }
}

test('a failed photo upload can be retried, and the photos keep their order', async () => {
  const { names, items } = show()
  const cut = hold('b.png')
  vi.mocked(pickImages).mockResolvedValue(photos('a', 'b', 'c'))
  await userEvent.click(page.getByLabelText('添加照片'))
  expect(error()).toBe(onItsWay)
  await cut()
  // The failed photo is missing from the value, but keeps its place: the retry below puts it
  // between the other two.
  await vi.waitFor(() => expect(names()).toEqual(['a.png', 'c.png']))
  expect(error()).toBe(failed)
  await expect.element(page.getByText('1个文件上传失败：网络连接失败')).toBeVisible()

  await userEvent.click(page.getByLabelText('点击重试'))
  await vi.waitFor(() => expect(names()).toEqual(['a.png', 'b.png', 'c.png']))
  expect(error()).toBeUndefined()
  // Each photo needs its own uuid, also one that was stored by a retry.
  expect(new Set(items.value.map(({ uuid }) => uuid)).size).toBe(3)
})

test('a photo retried while others are uploading is stored once, and the form waits for all', async () => {
  const { names } = show()
  const { send } = XMLHttpRequest.prototype
  const held: { name: string; go: () => void; cut: () => void }[] = []
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest, form) {
    held.push({
      name: ((form as FormData).get('file') as File).name,
      // Keeps the real `send` for later, so that the test decides when each request starts.
      go: () => send.call(this, form),
      cut: () => this.dispatchEvent(new ProgressEvent('error')),
    })
  })
  vi.mocked(pickImages).mockResolvedValue(photos('a', 'b', 'c'))
  await userEvent.click(page.getByLabelText('添加照片'))
  await vi.waitFor(() => expect(held).toHaveLength(3))
  // Looked up by name, as the requests need not start in the order of the photos.
  const [a, b, c] = ['a.png', 'b.png', 'c.png'].map(name => held.find(one => one.name === name)!)
  a!.cut()
  await userEvent.click(page.getByLabelText('点击重试'))
  // The retry adds a fourth request, for a alone. Those of b and c are still held and must not be
  // sent again.
  await vi.waitFor(() => expect(held).toHaveLength(4))
  held[3]!.go()
  await vi.waitFor(() => expect(names()).toEqual(['a.png']))
  b!.go()
  // The form still waits, because c is held whatever happens to b.
  expect(error()).toBe(onItsWay)
  c!.cut()
  await vi.waitFor(() => expect(names()).toEqual(['a.png', 'b.png']))
  expect(error()).toBe(failed)
})

test('a double tap removes one photo, not the next one under the finger', async () => {
  const { names } = show(['a', 'b', 'c'].map(uuid => ({ url: `https://files/${uuid}.png`, uuid })))
  // After the first tap b moves under the finger, so the second tap hits its delete button and
  // must be ignored.
  await userEvent.dblClick(page.getByLabelText('删除').first())
  expect(names()).toEqual(['b.png', 'c.png'])
})

test('removed or abandoned photos do not block the form', async () => {
  const { items, names, leave } = show([{ url: 'https://files/old.png', uuid: 'photo_0' }])
  let cut = hold('b.png')
  // The empty file must not stay behind as pending: removing b alone clears the error below.
  vi.mocked(pickImages).mockResolvedValue([...photos('b'), new File([], 'empty.png')])
  await userEvent.click(page.getByLabelText('添加照片'))
  await cut()
  await expect.element(page.getByLabelText('点击重试')).toBeVisible()
  expect(error()).toBe(failed)
  await userEvent.click(page.getByLabelText('删除').last())
  expect(error()).toBeUndefined()
  expect(names()).toEqual(['old.png'])
  await userEvent.click(page.getByLabelText('删除'))
  expect(items.value).toEqual([])

  // The first `cut` restored `send`, so the second attempt needs a new hold.
  cut = hold('b.png')
  await userEvent.click(page.getByLabelText('添加照片'))
  await cut()
  await expect.element(page.getByLabelText('点击重试')).toBeVisible()
  // Leaves with the failed photo still in the grid. Its pending files must go with the page.
  leave()
  expect(error()).toBeUndefined()
})

test('a photo below an unchosen option keeps uploading and does not block the form', async () => {
  const field = (fieldName: string, fieldType: string, more: Partial<FieldDef> = {}): FieldDef => ({
    id: 1,
    name: fieldName,
    fieldName,
    fieldType,
    defType: 'self',
    display: 1,
    ...more,
  })
  // Each option has its own list of fields: A shows `photo`, B shows `b`.
  const branching = field('kind', 'radio', { value: 'A,B', rules: [[field('photo', 'image')], [field('b', 'image')]] })
  const answers = reactive<Answers>({ kind: 'A' })
  mount({ render: () => h(FieldBranch, { field: branching, answers }) })

  const cut = hold('b.png')
  vi.mocked(pickImages).mockResolvedValue(photos('b'))
  await userEvent.click(page.getByLabelText('添加照片'))
  expect(error()).toBe(onItsWay)
  answers.kind = 'B'
  await vi.waitFor(() => expect(error()).toBeUndefined())
  // The upload fails while its field is hidden, and the failed photo must still be there to retry
  // when A is chosen again.
  await cut()
  answers.kind = 'A'
  await userEvent.click(page.getByLabelText('点击重试'))
  // Hides the field again during the retry. The result must reach `photo`, not the field that is
  // now visible.
  answers.kind = 'B'
  await vi.waitFor(() => expect(answers.photo).toMatchObject([{ url: expect.stringContaining('b.png') }]))
  expect(answers.b).toBeUndefined()
})

test('photos added just before leaving a page are uploaded on return, and the form waits for all', async () => {
  const first = show()
  // Large enough to keep the phone busy for a while.
  const photo = new File([new Uint8Array(2e6)], 'a.jpg', { type: 'image/jpeg' })
  vi.mocked(pickImages).mockResolvedValue([photo, ...photos('b', 'c')])
  await userEvent.click(page.getByLabelText('添加照片'))
  // Taken before leaving, since the field removes its pending files when its page goes.
  const left = pendingFiles(work)
  first.leave()

  const again = show()
  resumeFiles(work, left)
  await nextTick()
  // The field has taken over the files, so nothing is left to resume a second time.
  expect(filesToResume(work)).toEqual([])
  // The app may end again at any moment.
  expect(pendingFiles(work)).toEqual(left)
  await vi.waitFor(() => expect(error()).toBeUndefined())
  expect(again.names()).toHaveLength(3)
  // Here "lost" is the good outcome: once uploaded, the files are no longer kept on the phone or
  // being saved.
  expect(await lostFiles(left)).toEqual(left)
})

test('a photo waiting for its position when the app ends is completed after a restart', async () => {
  // A promise that never settles keeps the photo waiting for its watermark.
  vi.mocked(currentPosition).mockReturnValue(new Promise(() => {}))
  const canvas = new OffscreenCanvas(400, 300)
  canvas.getContext('2d')
  // A real picture, because drawing a watermark on it means decoding it.
  const photo = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'a.jpg', { type: 'image/jpeg' })
  vi.mocked(pickImages).mockResolvedValue([photo])
  const marked = { cameraOnly: true, watermark: ['cur_address'] }
  const first = show([], marked)
  await userEvent.click(page.getByLabelText('添加照片'))
  await expect.element(page.getByText('获取定位中')).toBeVisible()
  const left = pendingFiles(work)
  // Waits for the untouched photo to be on the phone, as leaving earlier could lose it.
  await vi.waitFor(async () => expect(await readFile(left[0]!.raw!.kept)).toBeDefined())
  first.leave()
  // This map lives only in memory and would be empty after a restart, so `lostFiles` has to find
  // the photo in storage.
  beingSaved.clear()

  expect(await lostFiles(left)).toEqual([])
  const here: Partial<Position> = { lat: 23.1, lng: 113.3 }
  vi.mocked(currentPosition).mockResolvedValue(here as Position)
  const again = show([], marked)
  resumeFiles(work, left)
  await vi.waitFor(() => expect(again.names()).toEqual(['a.jpg']))
})
