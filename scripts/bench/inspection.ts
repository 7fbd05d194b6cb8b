import type { BrowserContext, Page } from 'playwright'
import { compare, openPage, slowDown, timeUntil } from './bench.ts'
import { signIn } from './orders.ts'

const subjects = {
  app: {
    start: '#/pages/index/index',
    opener: '#/pages/xunjian/xunjian_detail?task_id=1',
    shown: '.action-bar',
    send: sendTask,
  },
  bare: { start: 'bare/inspection', opener: '#show', shown: '.row', send: sendBare },
}

/** What an engineer brings out of a basement: a task of 300 objects, each with a record that waits for the network. */
export async function benchInspection(context: BrowserContext, base: string) {
  await signIn(context, base, 'wang')
  const keeper = await context.newPage()
  await keeper.goto(`${base}bare/inspection`)

  return compare(5, subjects, async ({ start, opener, shown, send }) => {
    await until(keeper, '#seed', () => document.title === 'seeded')
    // The task is opened from elsewhere, so that nothing of it is in memory yet.
    const page = await openPage(context, base + start)
    await slowDown(page)
    const opening = await timeUntil(page, opener, shown)
    await slowDown(page, 1)
    const sending = await send(page)
    await page.close()
    return {
      'inspection: ms for opening a task with 300 records': opening,
      'inspection: ms for sending 300 records': sending,
    }
  })
}

function sendTask(page: Page) {
  const isDone = () => document.querySelector('.van-popup .head')?.textContent === '全部上传成功'
  return until(page, '.action-bar .van-button:last-child', isDone)
}

function sendBare(page: Page) {
  return until(page, '#send', () => document.title === 'sent')
}

/** The time from a tap until something is so. Nothing makes the browser measure the page at every frame. */
async function until(page: Page, button: string, isDone: () => boolean) {
  const start = await page.evaluate(button => {
    document.title = ''
    document.querySelector<HTMLElement>(button)!.click()
    return performance.now()
  }, button)
  await page.waitForFunction(isDone, undefined, { polling: 'raf', timeout: 60_000 })
  return (await page.evaluate(() => performance.now())) - start
}
