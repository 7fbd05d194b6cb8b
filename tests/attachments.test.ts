/*
 * Checks what happens to links, videos and attachments of articles, on a simulated phone and in a
 * browser. `phoneWith` wraps the phone's `fetch`, so that the article's reply carries the test's
 * own content and its attachment has a chosen type and body. The tests then read the effect from
 * what the phone has recorded: `seen`, `files` and `requests`. The browser tests use the demo
 * server and watch downloads and new pages of the context instead.
 */
import { expect, test } from 'vitest'
import { useApp } from './app.ts'
import { usePhone } from './phone.ts'
import { changeData } from './replies.ts'

const newPhone = usePhone()
const { signedIn } = useApp()

const HOST = 'https://api.example.com/'

/** Opens an article on a new phone. Its content and files may be malicious. */
async function phoneWith(
  article: { content?: string; fujian?: string; video?: string },
  file = { type: '', body: '' },
) {
  const phone = await newPhone()
  // Keeps the function from before the replacement. Calling `phone.fetch` inside the wrapper would
  // make it call itself.
  const { fetch } = phone
  phone.fetch = async (url, init) => {
    // Without `fujian` in the article, no address equals `undefined`, and each request goes on to
    // the original function.
    if (url === article.fujian)
      return { status: 200, headers: { 'content-type': file.type }, body: Buffer.from(file.body) }
    const answer = await fetch.call(phone, url, init)
    if (!url.includes('api/knowledge/index/detail')) return answer
    const { data, ...rest } = JSON.parse(answer.body.toString())
    // Fields given by the test replace those of the server's article; the others stay, so the page
    // still gets a complete reply.
    return { ...answer, body: Buffer.from(JSON.stringify({ ...rest, data: { ...data, ...article } })) }
  }
  await phone.signIn('wang')
  // Only the hash changes, so the running app navigates without being loaded again.
  await phone.page.evaluate(() => (location.hash = '#/pages/application/knowledge/info?id=2'))
  return phone
}

test('links cannot open pages at the app’s address, nor attachments on the phone', async () => {
  const known = '/CACHE/guide.html'
  // The first link guesses where the attachment might be stored and asks for it under the app's
  // own address, where a script could read the app's storage. The second is an ordinary link to
  // another host.
  const content = `<a href="https://localhost/_capacitor_file_${known}">步骤</a> <a href="${HOST}">官网</a>`
  const harm = { type: 'text/html', body: '<script>steal(localStorage)</script>' }
  const phone = await phoneWith({ content, fujian: `${HOST}guide.html` }, harm)
  await phone.page.getByRole('button', { name: 'guide.html' }).tap()
  await expect.poll(() => phone.seen).toContain('opened: guide.html')
  expect([...phone.files.keys()]).not.toContain(known)

  const opened: string[] = []
  phone.page.context().on('page', page => opened.push(page.url()))
  // The forbidden link is tapped first. Had it opened a page, its address would stand before
  // `HOST` in the list and the comparison would fail.
  await phone.page.getByText('步骤').tap()
  await phone.page.getByText('官网').tap()
  await expect.poll(() => opened).toEqual([HOST])
})

// Either the name or the type is enough for a refusal: 'guide.pdf' fails by its type, whereas
// 'guide.APK' comes with a general type and fails by its ending, in spite of the capitals.
test.each([
  ['guide.pdf', 'application/vnd.android.package-archive'],
  ['guide.APK', 'application/octet-stream'],
  ['guide.pdf', 'application/x-x509-ca-cert'],
  ['guide', 'application/x-wifi-config'],
  ['keys.p12', '*/*'],
])('the attachment %s of the type %s is not opened by the phone', async (name, type) => {
  const phone = await phoneWith({ fujian: HOST + name }, { type, body: 'PK' })
  await phone.page.getByRole('button', { name }).tap()
  await phone.page.getByText('加载失败').waitFor()
  expect(phone.seen.filter(what => what.startsWith('opened'))).toEqual([])
})

// The names hold characters with a meaning in addresses. Unescaped, '3#锅炉.pdf' would end the path
// at '3', and the '%.p' in '满意度96%.pdf' is no valid escape for `decodeURIComponent`.
test.each([
  ['knowledge/info?id=2', '9.svg'],
  ['knowledge/info?id=3', '3#锅炉.pdf'],
  ['notice/info?id=4', '满意度96%.pdf'],
])('a browser downloads the attachment of %s from the app’s address instead of showing it', async (at, name) => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  await page.goto(`/#/pages/application/${at}`)
  // The wait starts before the tap, since an event that fires earlier would be missed.
  const saved = page.waitForEvent('download')
  await page.getByRole('button', { name }).tap()
  const { origin, pathname } = new URL((await saved).url())
  expect(origin).toBe(new URL(page.url()).origin)
  expect(decodeURIComponent(pathname)).toMatch(new RegExp(`/${name}$`))
  expect(page.context().pages()).toHaveLength(1)
})

test('a phone opens an attachment with # in its name', async () => {
  const phone = await newPhone()
  await phone.signIn('wang')
  await phone.page.evaluate(() => (location.hash = '#/pages/application/knowledge/info?id=3'))
  await phone.page.getByRole('button', { name: '3#锅炉.pdf' }).tap()
  await expect.poll(() => phone.seen).toContain('opened: 3_锅炉.pdf')
})

test('an uploaded page cannot read data of the app, even after a redirect from another host', async () => {
  const page = await signedIn('wang')
  await page.locator('nav').waitFor()
  // Uploads a page whose script tries to put the user's token into the title, and returns the
  // address that the server gives it.
  const harm = await page.evaluate(async () => {
    const html = `<title>guide</title><script>document.title = localStorage.user_token</${'script'}>`
    const body = new FormData()
    body.append('file', new File([html], 'guide.html', { type: 'text/html' }))
    const headers = { 'XX-Token': JSON.parse(localStorage.user_token!) as string }
    const reply = await fetch('/api/merchant_user/upload/upload_file', { method: 'POST', body, headers })
    return ((await reply.json()) as { data: { href: string } }).data.href
  })
  const context = page.context()
  // The route is set on the context because the link opens a new page, whose requests a route of
  // `page` would not see.
  await context.route(HOST, route => route.fulfill({ status: 302, headers: { Location: harm } }))
  const content = `<a href="${HOST.toUpperCase()}">步骤</a>`
  await page.route(
    '**/knowledge/index/detail*',
    changeData<object>(data => ({ ...data, content })),
  )
  await page.goto('/#/pages/application/knowledge/info?id=2')
  const opened = context.waitForEvent('page')
  await page.getByText('步骤').tap()
  await (await opened).waitForURL(harm)
  // The title remains 'guide' only if the script could not replace it with the token.
  expect(await (await opened).title()).toBe('guide')
})

test('an attachment shows that it loads, and a second tap does not open it twice', async () => {
  const phone = await phoneWith({ fujian: `${HOST}guide.pdf` }, { type: 'application/pdf', body: '%PDF' })
  const { fetch } = phone
  let arrive = () => {}
  phone.fetch = async (url, init) => {
    // Holds the download until the test calls `arrive`, which does nothing before the request has
    // started and is then replaced by the promise's own function.
    if (url.endsWith('guide.pdf')) await new Promise<void>(done => (arrive = done))
    // This `fetch` is the wrapper from `phoneWith`, an arrow function that passes `phone` on
    // itself, so it needs no `call`.
    return fetch(url, init)
  }
  const attachment = phone.page.getByRole('button', { name: 'guide.pdf' })
  await attachment.tap()
  await phone.page.getByText('加载中').waitFor()
  // `force` skips Playwright's checks, which would wait as long as something covers the button.
  await attachment.tap({ force: true })
  arrive()
  await phone.page.getByText('加载中').waitFor({ state: 'hidden' })
  expect(phone.seen.filter(what => what.startsWith('opened'))).toEqual(['opened: guide.pdf'])
})

test('videos with http addresses are loaded over https', async () => {
  const film = (name: string) => `${HOST.replace('https', 'http')}${name}.mp4`
  const phone = await phoneWith({ video: film('head'), content: `<p>看</p><video src="${film('text')}"></video>` })
  await expect.poll(() => phone.requests).toEqual(expect.arrayContaining(['/head.mp4', '/text.mp4']))
})

test('the last opened document is deleted at logout', async () => {
  const phone = await phoneWith({ fujian: `${HOST}guide.pdf` }, { type: 'application/pdf', body: '%PDF' })
  const shared = () => [...phone.files.keys()].filter(path => path.endsWith('guide.pdf'))
  await phone.page.getByRole('button', { name: 'guide.pdf' }).tap()
  await expect.poll(() => phone.seen).toContain('opened: guide.pdf')
  // Shows that there is a file to delete; without this, the empty list at the end would prove
  // nothing.
  expect(shared()).toHaveLength(1)
  await phone.page.evaluate(() => (location.hash = '#/pages/user/set'))
  await phone.page.getByText('退出登录').filter({ visible: true }).tap()
  await phone.page.getByRole('button', { name: '确认' }).tap()
  await expect.poll(shared).toEqual([])
})
