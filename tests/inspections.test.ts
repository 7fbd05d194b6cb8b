/*
 * Runs inspections on a simulated phone and in a browser, mostly offline: a task is saved to the
 * phone, its forms are filled in and the records are uploaded later. `useNetwork` breaks the
 * connection in chosen ways, `phone.start` restarts the app, and `kept` lists the files that it
 * has left on the phone. `dispatcher` acts on the server as a second user, to change tasks and to
 * read what has arrived. It must be created while the phone's `fetch` still works, because it
 * keeps that function.
 */
import type { Page } from 'playwright'
import { preview } from 'vite'
import { expect, onTestFinished, test } from 'vitest'
import type { AcceptanceTask } from '../src/api/endpoints/xunjian_task.ts'
import { useApp } from './app.ts'
import { type Phone, usePhone } from './phone.ts'
import { Refusal } from './phone/answers.ts'

const newPhone = usePhone()
const { signedIn } = useApp()

/** A photo of one pixel. */
const photo = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** The files that the phone keeps for inspections. */
const kept = (phone: Phone) => [...phone.files.keys()].filter(path => path.includes('/kept/acceptance/'))

/** Controls the phone's network. */
function useNetwork(phone: Phone) {
  // All the methods build on the function found here and replace each other's effect. After
  // `disconnect`, a call of `answer`, `delay` or `loseReply` therefore also brings the network
  // back for the other requests.
  const { fetch } = phone
  return {
    disconnect: () => (phone.fetch = () => Promise.reject(new Refusal('Unable to resolve host'))),
    reconnect: () => (phone.fetch = fetch),
    /** Answers the next request to this path without the server. */
    answer(path: string, reply: { code: number; msg: string }, status = 200) {
      phone.fetch = async (url, init) => {
        if (!url.includes(path)) return fetch.call(phone, url, init)
        // Restores the connection before replying, so that only one request gets the made-up
        // answer and a retry reaches the server.
        phone.fetch = fetch
        const headers = { 'content-type': 'application/json' }
        return { status, headers, body: Buffer.from(JSON.stringify({ ...reply, data: null })) }
      }
    },
    /** Delays requests to this path until the returned function is called. */
    delay(path: string) {
      let release = () => {}
      const delayed = new Promise<void>(done => (release = done))
      phone.fetch = async (url, init) => {
        // Once released, the promise stays resolved, so later requests pass without delay even
        // though this wrapper remains in place.
        if (url.includes(path)) await delayed
        return fetch.call(phone, url, init)
      }
      return release
    },
    /** Lets the next request to this path reach the server, but loses the reply. */
    loseReply(path: string) {
      phone.fetch = async (url, init) => {
        // The server has handled the request before the error is thrown. The app sees a failure
        // although the record exists, which is the case in which a repeated upload could create a
        // duplicate.
        const answer = await fetch.call(phone, url, init)
        if (!url.includes(path)) return answer
        phone.fetch = fetch
        throw new Refusal('Connection reset')
      }
    },
  }
}

const open = (page: Page, address: string) =>
  page.evaluate(address => (location.hash = `#/pages/xunjian/${address}`), address)
async function openTask(page: Page, id: number) {
  await open(page, `xunjian_detail?task_id=${id}`)
  await page.getByRole('heading', { name: '验收计划详情' }).waitFor()
}

async function saveOffline(phone: Phone, id: number, username = 'wang') {
  await phone.signIn(username)
  await openTask(phone.page, id)
  await phone.page.getByRole('button', { name: '离线' }).tap()
  await phone.page.getByText('离线缓存任务成功！').waitFor()
}

async function addPhoto(page: Page) {
  await page.getByRole('button', { name: '添加照片' }).first().tap()
  // On the phone, a sheet first asks for the source of the photo. The wait begins before the tap
  // on the gallery, since the chooser opens in response to it.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').tap()
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: photo })
}

const choose = (page: Page, field: string, answer: string) =>
  page.locator('.row', { hasText: field }).getByText(answer, { exact: true }).tap()

async function fill(page: Page) {
  await choose(page, '运行是否正常', '正常')
  await choose(page, '有无渗漏', '无')
  await choose(page, '验收结论', '正常')
  await addPhoto(page)
  // The photo must be on the phone before a caller submits the form or ends the app.
  await page.getByText('已保存到手机').waitFor()
}

async function submit(page: Page) {
  await page.getByRole('button', { name: '提交' }).tap()
  await page.getByText('保存成功！').waitFor()
  await page.getByRole('button', { name: '返回任务详情' }).tap()
}

async function inspect(page: Page, object: string) {
  await page.getByRole('button', { name: `验收${object}` }).tap()
  await fill(page)
  await submit(page)
}

/** Signs in to the server as the dispatcher. */
async function dispatcher(phone: Phone) {
  // Binds the function as it is now. Calls of the dispatcher hence still reach the server after
  // the test has disconnected the phone.
  const fetch = phone.fetch.bind(phone)
  const call = async (path: string, body: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', 'XX-Token': token }
    const init = { method: 'POST', headers, body: JSON.stringify(body) }
    return JSON.parse((await fetch(`https://api.example.com/api/${path}`, init)).body.toString()).data
  }
  const { token } = await call('repair_app/login/login', { username: 'diaodu', password: 'demo1234' })
  return {
    setStatus: (id: number, status: 1 | 4) =>
      call('xunjian/task/update_task_status', { record_ids: [id], status }, token),
    unpin: (task_id: number) => call('xunjian/task/set_cancel_top_task', { task_id, is_top: 0 }, token),
    /** Returns the photos in the record of an object. */
    async photos(id: number, name: string) {
      const { xunjian_object } = (await call('xunjian/task/detail', { id }, token)) as AcceptanceTask
      const { xunjian_result } = xunjian_object!.find(({ object_name }) => object_name === name)!
      const { answer } = xunjian_result!.find(({ fieldType }) => fieldType === 'image')!
      return (answer as { url: string }[]).map(({ url }) => url)
    },
    /** Returns the names of the objects that have records. */
    async records(plan_name: string) {
      const { list } = await call('xunjian/record/index', { page: 1, pageSize: 99, plan_name }, token)
      // Sorted, so that the order of uploading does not matter. A record that was stored twice
      // would appear as a second equal name.
      return (list as { object_name: string }[]).map(({ object_name }) => object_name).sort()
    },
  }
}

test('offline records survive app crashes and are uploaded once', async () => {
  const phone = await newPhone()
  const desk = await dispatcher(phone)
  const network = useNetwork(phone)
  const objects = ['中央空调 1 号机组', '中央空调 3 号机组'] as const
  await saveOffline(phone, 7)
  network.disconnect()
  await inspect(phone.page, objects[0])

  // The app ends while the second form is open.
  await phone.page.getByRole('button', { name: `验收${objects[1]}` }).tap()
  await fill(phone.page)
  // Gives the form time to store its draft. The restart could otherwise come first, and there
  // would be nothing to continue.
  await phone.page.waitForTimeout(700)
  let page = await phone.start()
  await openTask(page, 7)
  await page.getByText('待上传').first().waitFor()
  await page.getByRole('button', { name: `验收${objects[1]}` }).tap()
  await page.getByRole('button', { name: '继续填写' }).tap()
  await submit(page)

  // The app ends again during the upload; the reply to the first record was lost.
  network.loseReply('add_xj_record')
  await page.getByRole('button', { name: '上传（2）' }).tap()
  // The upload must have started, but not finished, when the app ends. The record whose reply was
  // lost is then on the server, while the phone still has to treat it as open.
  await page.getByText('等待上传').first().waitFor()
  page = await phone.start()
  await openTask(page, 7)
  await page.getByRole('button', { name: /^上传/ }).tap()
  await page.getByText('全部上传成功').waitFor()
  await page.getByRole('button', { name: '关闭' }).last().tap()
  await page.getByText('验收完成').waitFor()

  expect(await desk.records('文化馆空调月检')).toEqual([...objects])
  // With all objects of the task inspected and uploaded, neither records nor photos nor the saved
  // task may remain.
  await expect.poll(() => kept(phone)).toEqual([])
})

test('no record is lost by full storage, a refused photo, an ended login or a suspended task', async () => {
  const phone = await newPhone()
  const desk = await dispatcher(phone)
  const network = useNetwork(phone)
  await saveOffline(phone, 3)
  network.disconnect()
  let { page } = phone

  const write = phone.answers['Filesystem.writeFile']!
  // Makes each write fail while `work` runs. `finally` puts the real answer back even if a step
  // fails, so that the error does not spread to later steps.
  const fullFor = (work: () => Promise<unknown>) => {
    phone.answers['Filesystem.writeFile'] = () => {
      throw new Refusal('No space left on device')
    }
    return work().finally(() => (phone.answers['Filesystem.writeFile'] = write))
  }
  await open(page, 'xunjian?task_id=3&object_type=3&object_id=300')
  await choose(page, '运行是否正常', '正常')
  await choose(page, '有无渗漏', '无')
  await choose(page, '验收结论', '异常')
  await fullFor(async () => {
    await addPhoto(page)
    await page.getByText('点击重试').waitFor()
  })
  await page.getByText('点击重试').tap()
  await page.getByText('已保存到手机').waitFor()
  // The failed submission must leave the form open with its answers, as the next step submits it
  // again without filling anything in.
  await fullFor(async () => {
    await page.getByRole('button', { name: '提交' }).tap()
    await page.getByText('手机存储空间不足，请清理后重试').waitFor()
  })
  await submit(page)

  // This also ends the offline state: only the first upload of a file is refused, and everything
  // else reaches the server.
  network.answer('upload_file', { code: 0, msg: '图片无法识别' })
  await page.getByRole('button', { name: '上传（1）' }).tap()
  await page.getByText('上传图片、视频、附件失败：图片无法识别').first().waitFor()
  // With an empty message and status 500 there is no reason to show, so the app has to use a
  // general text of its own.
  network.answer('add_xj_record', { code: 0, msg: '' }, 500)
  await page.getByRole('button', { name: '重新上传' }).tap()
  await page.getByText('上传失败：服务器异常').first().waitFor()

  network.answer('add_xj_record', { code: 10001, msg: '登录已失效，请重新登录' })
  await page.getByRole('button', { name: '重新上传' }).tap()
  // Another user signs in on the same phone. The record belongs to the first one, so the new user
  // must not be told about it.
  await phone.signIn('liu')
  await page.getByText('刘志强').waitFor()
  expect(await page.getByText('条验收记录未上传').count()).toBe(0)
  // Refuses the first request after the restart, which takes the app to the login, where the owner
  // of the record signs in again.
  network.answer('api/', { code: 10001, msg: '登录已失效，请重新登录' })
  page = await phone.start()
  await phone.signIn('wang')
  await page.getByText('1条验收记录未上传').tap()
  await page.getByText('1条待上传').waitFor()

  // Status 4 suspends the task, and the server then refuses its records. The record has to stay on
  // the phone until status 1 makes the task active again and the upload is repeated.
  await desk.setStatus(3, 4)
  await openTask(page, 3)
  await page.getByRole('button', { name: '上传（1）' }).tap()
  await page.getByText('上传失败：验收任务已挂起').first().waitFor()
  await desk.setStatus(3, 1)
  await page.getByRole('button', { name: '重新上传' }).tap()
  await page.getByText('全部上传成功').waitFor()
  expect(await desk.records('医院锅炉专项验收')).toHaveLength(1)
  // Only the saved copy of the task is left; the record and its photo are deleted after the
  // upload.
  await expect.poll(() => kept(phone).map(path => path.split('/').at(-1))).toEqual(['task'])
})

test('a draft that refers to other files of the app neither uploads nor deletes them', async () => {
  const phone = await newPhone()
  const login = '/shared_prefs/login.xml'
  phone.files.set(login, Buffer.from('token'))
  const { fetch } = phone
  phone.fetch = async (url, init) => {
    const answer = await fetch.call(phone, url, init)
    if (!url.includes('task/detail')) return answer
    const { data, ...rest } = JSON.parse(answer.body.toString()) as { data: AcceptanceTask }
    const object = data.xunjian_object!.find(({ object_name }) => object_name === '消毒供应科')!
    // The path tries to leave the folder for inspections: in
    // 'acceptance/../../../shared_prefs/login.xml' the first '..' cancels 'acceptance', and the
    // other two climb further up.
    const photos = [{ url: 'acceptance/../../..' + login, uuid: '1' }]
    const xunjian_result = object.template_data!.operationpoint!.map(field =>
      field.fieldType === 'image' ? { ...field, answer: photos } : field,
    )
    // Presents the object as already saved with these answers, so that the form starts from the
    // prepared photo.
    Object.assign(object, { is_xunjian: 1, is_save: 1, xunjian_result })
    return { ...answer, body: Buffer.from(JSON.stringify({ ...rest, data })) }
  }
  await saveOffline(phone, 3)
  const { page } = phone
  await open(page, 'xunjian?task_id=3&object_type=2&object_id=31')
  for (const field of ['消防通道畅通', '照明完好', '验收结论']) await choose(page, field, '正常')
  await submit(page)
  await page.getByRole('button', { name: '上传（1）' }).tap()
  // Either outcome will do, but one must be reached: before the upload has ended, the file would
  // exist and the list of requests be empty in any case.
  await page
    .getByText(/上传错误|全部上传成功/)
    .first()
    .waitFor()
  expect(phone.files.has(login)).toBe(true)
  expect(phone.requests.filter(path => path.includes('upload'))).toEqual([])
})

/** Adds a photo to the open form, and restarts the app before the form is submitted. */
async function endWithPhoto(phone: Phone) {
  await addPhoto(phone.page)
  await phone.page.getByText('已保存到手机').waitFor()
  await phone.page.waitForTimeout(700)
  return phone.start()
}

/**
 * Counts photos only, leaving out the saved task and drafts, which lie in the same folder.
 */
const photosOn = (phone: Phone) => kept(phone).filter(path => path.endsWith('.png'))

test('an unsubmitted photo keeps its task on the phone until uploaded, and a removed one stays removed', async () => {
  // A demo company of its own, so that a second try finds the task as it was.
  const company = await preview({ logLevel: 'error', preview: { port: 0 } })
  const phone = await newPhone(company.resolvedUrls!.local[0])
  onTestFinished(async () => {
    await phone.page.context().close()
    await company.close()
  })
  const desk = await dispatcher(phone)
  await desk.setStatus(6, 1)
  await saveOffline(phone, 6)
  const photos = phone.page.getByRole('button', { name: '查看' }).locator('img')
  await phone.page.getByRole('button', { name: '验收燃气锅炉 1 号' }).tap()
  await fill(phone.page)
  await addPhoto(phone.page)
  await expect.poll(() => photos.count()).toBe(2)
  await submit(phone.page)
  await inspect(phone.page, '热水锅炉 2 号')

  // The last uploads finish while the user is editing a form again.
  const release = useNetwork(phone).delay('add_xj_record')
  // Both records are held at the server's door. This leaves time to reopen one of them and delete
  // a photo while its upload is still running.
  await phone.page.getByRole('button', { name: '上传（2）' }).tap()
  await expect.poll(() => phone.page.getByText('上传记录中').count()).toBe(2)
  await phone.page.getByRole('button', { name: '关闭' }).last().tap()
  await phone.page.getByRole('button', { name: '修改燃气锅炉 1 号' }).tap()
  await phone.page.getByRole('button', { name: '删除' }).first().tap()
  await expect.poll(() => photos.count()).toBe(1)
  release()
  // Waits until the uploads have cleaned up after themselves. The photo added next must not be
  // swept away with the files of the finished records.
  await expect.poll(() => kept(phone).length).toBe(1)
  const page = await endWithPhoto(phone)

  await openTask(page, 6)
  await page.getByRole('button', { name: '修改燃气锅炉 1 号' }).tap()
  await page.getByRole('button', { name: '继续填写' }).tap()
  // Of two photos one was deleted and one was added after the upload, so two are right. Three
  // would mean that the deleted one had come back.
  await expect.poll(() => page.getByRole('button', { name: '查看' }).locator('img').count()).toBe(2)
  await submit(page)
  await page.getByRole('button', { name: '上传（1）' }).tap()
  await page.getByText('全部上传成功').waitFor()
  await expect.poll(() => kept(phone)).toEqual([])
  // Both photos must have addresses on the server; a path on the phone would not start with
  // 'http'.
  expect(await desk.photos(6, '燃气锅炉 1 号')).toEqual([
    expect.stringMatching(/^http/),
    expect.stringMatching(/^http/),
  ])
})

test.each(['正常', '删除'])('%s asks before it deletes an unsubmitted photo', async how => {
  const phone = await newPhone()
  // The server does not receive the deletion, so the demo data keeps the task for other tests.
  useNetwork(phone).answer('task/delete', { code: 1, msg: '删除成功' })
  await saveOffline(phone, 1, 'admin')
  await phone.page.getByRole('button', { name: /^验收/ }).first().tap()
  const page = await endWithPhoto(phone)
  await openTask(page, 1)
  // Hides the outer `choose` within this test. Switching to '正常' has its own button, whereas '删除'
  // must first be fetched from the menu; both then ask about the one file.
  async function choose(answer: '取消' | '确认') {
    if (how === '删除') await page.getByRole('button', { name: '更多' }).tap()
    await page.getByRole('button', { name: how, exact: true }).tap()
    await page.getByText(/1个(未提交的)?文件/).waitFor()
    await page.getByRole('button', { name: answer }).tap()
  }
  await choose('取消')
  expect(photosOn(phone)).toHaveLength(1)
  await choose('确认')
  await expect.poll(() => kept(phone)).toEqual([])
  // The page closes, even if the server still returns the deleted task.
  if (how === '删除') await page.locator('nav').waitFor()
})

test('a draft has no photos that were deleted with their task, and a removed photo causes no question', async () => {
  const phone = await newPhone()
  await saveOffline(phone, 1, 'admin')
  await phone.page.getByRole('button', { name: /^验收/ }).first().tap()
  const page = await endWithPhoto(phone)
  await openTask(page, 1)
  await page.getByRole('button', { name: '正常', exact: true }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByText('已切换为正常验收！').waitFor()

  await page.getByRole('button', { name: '离线' }).tap()
  await page.getByText('离线缓存任务成功！').waitFor()
  await page.getByRole('button', { name: /^验收/ }).first().tap()
  await page.getByRole('button', { name: '继续填写' }).tap()
  await addPhoto(page)
  await page.getByText('已保存到手机').waitFor()
  // Exactly one photo: the draft was offered again, but the photo deleted with the earlier offline
  // copy must not appear beside the new one.
  expect(await page.getByRole('button', { name: '查看' }).count()).toBe(1)
  await page.getByRole('button', { name: '删除' }).first().tap()
  await phone.back()
  // No confirmation is tapped here. The only photo has been removed, so the switch must go through
  // without a question.
  await page.getByRole('button', { name: '正常', exact: true }).tap()
  await page.getByText('已切换为正常验收！').waitFor()
  expect(kept(phone)).toEqual([])
})

test('a task is saved offline in its current state, not as the page has loaded it', async () => {
  const phone = await newPhone()
  const desk = await dispatcher(phone)
  await phone.signIn('wang')
  await openTask(phone.page, 2)
  const button = phone.page.getByRole('button', { name: '离线' })
  await button.waitFor()
  // Changes the task on the server after the page has loaded it. The page still holds the old
  // value, so `is_top: 0` in the saved file proves that the task was fetched anew.
  await desk.unpin(2)
  await button.tap()
  await phone.page.getByText('离线缓存任务成功！').waitFor()
  const [task] = kept(phone)
  expect(JSON.parse(phone.files.get(task!)!.toString())).toMatchObject({ is_top: 0 })

  await phone.page.getByRole('button', { name: '正常', exact: true }).tap()
  await button.waitFor()
  await desk.setStatus(2, 4)
  // The page does not know of the suspension yet. Saving has to find out, give the reason and
  // leave no file behind.
  await button.tap()
  await phone.page.getByText('验收任务已挂起').waitFor()
  expect(kept(phone)).toEqual([])
})

test('a browser has loaded all files of a form before it goes offline', async () => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  await openTask(page, 7)
  // Drops the files that the home page has loaded.
  await page.reload()
  await page.getByRole('button', { name: '离线' }).tap()
  await page.getByText('离线缓存任务成功！').waitFor()
  await page.context().setOffline(true)
  // Neither the form nor the signature page has been open since the reload, so their code must
  // have been loaded along with the task.
  await page.getByRole('button', { name: '验收中央空调 1 号机组' }).tap()
  await choose(page, '运行是否正常', '正常')
  await page.getByRole('button', { name: '签名', exact: true }).tap()
  await page.getByRole('heading', { name: '客户签名' }).waitFor()
  await page.goBack()
  await page.getByRole('button', { name: '保存' }).tap()
  await page.getByText('已保存到手机').waitFor()
  await page.getByRole('button', { name: '返回任务详情' }).tap()
  await page.getByText('已保存').waitFor()

  const sent = page.waitForRequest(/add_xj_record/)
  await page.context().setOffline(false)
  await page.getByRole('button', { name: '上传（1）' }).tap()
  // `closeTo(23.13, 1)` accepts numbers less than 0.05 away, roughly 23.08 to 23.18. The position
  // must therefore have been recorded with the signature although the browser was offline.
  expect((await sent).postDataJSON()).toMatchObject({ sign_lat: expect.closeTo(23.13, 1) })
})

test('a machine can be inspected from its order, but only once', async () => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  await page.goto('/#/pages/order/order_detail?order_id=126')
  const machine = page.locator('article', { hasText: '中央空调 3 号机组' })
  await machine.getByText('未验收').waitFor()
  await machine.getByRole('button', { name: '查看' }).tap()
  // The engineer arrives at the machine only now.
  await page.context().setGeolocation({ latitude: 23.1709, longitude: 113.4507 })
  await page.getByRole('button', { name: '刷新' }).tap()

  await choose(page, '运行是否正常', '正常')
  await choose(page, '有无渗漏', '无')
  await choose(page, '验收结论', '异常')
  // Unlike in `addPhoto`, the button opens the file chooser directly, without a sheet for the
  // source. The form is also online here, so the photo is uploaded at once instead of being kept.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加照片' }).first().tap()
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: photo })
  await page.getByText('上传成功').waitFor()
  await page.getByRole('button', { name: '提交', exact: true }).tap()

  await machine.getByText('已验收').waitFor()
  await machine.getByText('异常').waitFor()
  await machine.getByRole('button', { name: '查看' }).tap()
  await page.getByText(/王海波 \d/).waitFor()
  // The inspector's name shows that the finished record has loaded. Only then does the absence of
  // the button mean that it cannot be submitted again.
  expect(await page.getByRole('button', { name: '提交', exact: true }).count()).toBe(0)
})
