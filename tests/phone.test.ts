/*
 * Runs the app on a simulated Android phone and checks what reaches the outside: permission
 * questions, notices, requests, files and position reports. Each test gets a phone of its own,
 * which has already started the app once, and sets refusals or files before the step that meets
 * them. The app talks to the phone asynchronously, so results are mostly polled for; an absence is
 * checked only after something else has shown that the app got that far.
 */
import { expect, test } from 'vitest'
import { type Phone, usePhone } from './phone.ts'

const newPhone = usePhone()

/**
 * Returns only once the welcome text is back, so callers can sign in again or check what logging
 * out has stopped.
 */
async function logOut({ page }: Phone) {
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  await tap('我的')
  await page.getByText('退出登录').tap()
  await tap('确认')
  await page.getByText('欢迎来到').waitFor()
}

test('a new phone starts, signs in and reports its position until logout', async () => {
  const phone = await newPhone()
  await phone.signIn('wang')
  await phone.page.getByText('王海波').waitFor()
  await phone.page.getByText('已获取位置').waitFor()
  // One report from the home page, and one from the service that also runs in the background.
  const reports = () => phone.requests.filter(path => path.endsWith('update_address'))
  await expect.poll(reports).toHaveLength(2)
  // The exact list also fixes the order of the questions and shows that neither is asked twice.
  expect(phone.seen).toEqual(['question: notifications', 'question: location'])

  await logOut(phone)
  // The phone has this function only while the background service runs, so undefined means that
  // logging out stopped it.
  await expect.poll(() => phone.reportPosition).toBeUndefined()
})

test('the position is reported once the user has allowed it in the settings', async () => {
  const phone = await newPhone()
  // Must come before signing in, because that is when the question is asked.
  phone.refused.add('location')
  await phone.signIn('wang')
  await expect.poll(() => phone.seen).toContain('question: location')
  // The phone looks at allowed before refused, so the earlier refusal needn't be removed.
  phone.allowed.add('location')
  const comeBack = async () => {
    await phone.leave('in the background')
    await phone.comeBack()
    return phone.reportPosition
  }
  // Each try leaves and returns again. The phone takes 150 ms to answer a question, so a first
  // return may come while the app is still waiting for the refusal.
  await expect.poll(comeBack).toBeDefined()
})

test('notifications allowed later work without a restart', async () => {
  const phone = await newPhone()
  phone.refused.add('notifications')
  await phone.signIn('wang')
  // The phone records a question only when no other is open, so by now the one about notifications
  // has been refused.
  await expect.poll(() => phone.seen).toContain('question: location')
  const getsMessages = () => phone.requests.some(path => path.endsWith('update_cid'))
  expect(getsMessages()).toBe(false)
  phone.allowed.add('notifications')
  const comeBack = async () => {
    await phone.leave('in the background')
    await phone.comeBack()
    return getsMessages()
  }
  await expect.poll(comeBack).toBe(true)
})

test('notifications allowed after a logout work for the next user', async () => {
  const phone = await newPhone()
  phone.refused.add('notifications')
  await phone.signIn('wang')
  await expect.poll(() => phone.seen).toContain('question: location')
  await logOut(phone)
  // Forgets the first user's requests, so the positions compared below belong to what follows.
  phone.requests.length = 0
  phone.allowed.add('notifications')
  await phone.leave('in the background')
  await phone.comeBack()
  await phone.signIn('liu')
  const placeOf = (name: string) => phone.requests.findIndex(path => path.endsWith(name))
  // A missing request has index -1, so the poll goes on until update_cid appears. With login at 0
  // and update_cid at 3 it passes; had update_cid been sent before the login, it would fail.
  await expect.poll(() => placeOf('update_cid')).toBeGreaterThan(placeOf('login'))
})

// Each function runs in the page before the login and returns what the storage will hold at the
// restart: nothing, or the state from before the login.
test.each([
  ['cleared', () => ({})],
  ['not written yet when the app ended', () => ({ ...localStorage })],
])('a login is restored if the storage was %s', async (_, left) => {
  const phone = await newPhone()
  const store = await phone.page.evaluate(left)
  await phone.signIn('wang')
  // The login must have reached the phone's files before the storage is reset, as nothing else
  // would be left to restore it from.
  await expect.poll(() => phone.files.has('/LIBRARY_NO_CLOUD/kept/stored/using')).toBe(true)
  // Changes the store while the app isn't running.
  await phone.page.goto('https://localhost/old.html')
  await phone.page.evaluate(store => {
    localStorage.clear()
    Object.assign(localStorage, store)
  }, store)
  const page = await phone.start()
  await page.getByText('王海波').waitFor()
})

test('an incompletely unpacked update is deleted at the next start', async () => {
  const phone = await newPhone()
  const left = '/LIBRARY_NO_CLOUD/ionic_built_snapshots/1766480000000/index.html'
  phone.files.set(left, Buffer.from('<html>'))
  // The phone has already started once, so this is a restart, and it finds the file added above.
  await phone.start()
  await expect.poll(() => phone.files.has(left)).toBe(false)
})

test('camera pictures are deleted at the next start, but pending uploads are kept', async () => {
  const phone = await newPhone()
  const [picture, waiting] = ['/EXTERNAL/Pictures/JPEG_1.jpg', '/LIBRARY_NO_CLOUD/kept/uploads/1-3.7.jpg'] as const
  phone.files.set(picture, Buffer.from('photo')).set(waiting, Buffer.from('photo'))
  await phone.start()
  await expect.poll(() => phone.files.has(picture)).toBe(false)
  // Checked after the picture has gone, when the cleanup has shown that it runs.
  expect(phone.files.has(waiting)).toBe(true)
})

/** Opens a page on a new phone, as an engineer. */
async function phoneAt(route: string) {
  const phone = await newPhone()
  await phone.signIn('wang')
  // Changing only the hash keeps the app running and adds a history entry, so back has a page to
  // return to.
  await phone.page.evaluate(route => (location.hash = `#/${route}`), route)
  return phone
}

test('back closes a sheet, then the page, and then leaves the app', async () => {
  const phone = await phoneAt('pages/application/settle/list')
  const { page } = phone
  await page.getByRole('button', { name: '时间筛选' }).tap()
  const sheet = page.getByRole('button', { name: '确定' })
  await sheet.waitFor()
  await phone.back()
  await sheet.waitFor({ state: 'hidden' })
  expect(await page.title()).toBe('我的结算')
  await phone.back()
  await page.getByText('王海波').waitFor()
  expect(phone.seen).not.toContain('app in the background')
  // On the home page nothing is left to close, so the third press leaves the app. Position reports
  // must go on in the background.
  await phone.back()
  await expect.poll(() => phone.seen).toContain('app in the background')
  expect(phone.reportPosition).toBeDefined()
})

test('a push message is spoken and shown, and nothing else opens', async () => {
  const phone = await newPhone()
  await phone.signIn('wang')
  await phone.page.getByText('已获取位置').waitFor()
  // Drops the permission questions from signing in, so the comparison below covers the push
  // message alone.
  phone.seen.length = 0
  await phone.push({ title: '新订单', body: '请接单', data: { id: 7 } })
  await expect.poll(() => phone.seen).toContain('notice: 新订单')
  expect(phone.seen).toEqual(['voice: 新订单,请接单', 'notice: 新订单'])
})

test('back closes the question about a missing permission, and keeps the form below it', async () => {
  const phone = await phoneAt('pages/user/message')
  const { page } = phone
  await page.getByPlaceholder('请输入反馈意见').fill('空调漏水')
  // Browsers reject with this error name when camera access is denied, so the app sees a refusal
  // without a real camera.
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  await page.getByRole('button', { name: '添加' }).tap()
  await page.getByText('拍摄').tap()
  const question = page.getByText('没有相机权限')
  await question.waitFor()
  await phone.back()
  await question.waitFor({ state: 'hidden' })
  expect(await page.getByPlaceholder('请输入反馈意见').inputValue()).toBe('空调漏水')
})

test('an outdated web view shows a request to update', async () => {
  const { page } = await newPhone()
  // Init scripts take effect at the next load, and the app is already open, so the page has to be
  // reloaded.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'OffscreenCanvas'))
  await page.reload()
  await page.getByText('版本过低').waitFor()
})
