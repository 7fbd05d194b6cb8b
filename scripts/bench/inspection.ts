import type { BrowserContext, Page } from 'playwright'
import { median, type Row, slowDown } from './bench.ts'
import { signIn } from './orders.ts'

const RUNS = 5

/** What an engineer brings out of a basement: a task of 300 objects, each with a record that waits for the network. */
export async function benchInspection(context: BrowserContext, base: string): Promise<Row[]> {
  await signIn(context, base, 'wang')
  const bare = await context.newPage()
  await bare.goto(`${base}bare/inspection`)
  await tap(bare, '#seed', () => document.title === 'seeded')

  const opened = { app: [] as number[], bare: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    opened.app.push(await openTask(context, base))
    const page = await context.newPage()
    await page.goto(`${base}bare/inspection`)
    await slowDown(page)
    opened.bare.push(await tap(page, '#show', () => !!document.querySelector('.row')))
    await page.close()
  }

  const sent = { bare: await tap(bare, '#send', () => document.title === 'sent'), app: 0 }
  const page = await context.newPage()
  await page.goto(`${base}#/pages/xunjian/xunjian_detail?task_id=1`)
  await page.locator('.action-bar .van-button', { hasText: '上传' }).waitFor()
  // Nothing that makes the browser measure the page, at every frame.
  sent.app = await tap(
    page,
    '.action-bar .van-button:last-child',
    () => document.querySelector('.van-popup .head')?.textContent === '全部上传成功',
  )
  await page.close()
  return [
    {
      what: 'inspection: opening a task with 300 records',
      app: median(opened.app),
      bare: median(opened.bare),
      unit: 'ms',
    },
    { what: 'inspection: sending 300 records', app: sent.app, bare: sent.bare, unit: 'ms' },
  ]
}

/** Straight from the home page, once that stands, so that nothing is in memory yet. */
async function openTask(context: BrowserContext, base: string) {
  const page = await context.newPage()
  await page.goto(`${base}#/pages/index/index`)
  await page.getByText('条验收记录未上传').waitFor()
  await page.waitForLoadState('networkidle')
  await slowDown(page)
  const began = await page.evaluate(() => {
    location.hash = '#/pages/xunjian/xunjian_detail?task_id=1'
    return performance.now()
  })
  const time = await since(page, began, () => !!document.querySelector('.action-bar'))
  await page.close()
  return time
}

/** The time from a tap until something is so. */
async function tap(page: Page, button: string, isDone: () => boolean) {
  const began = await page.evaluate(button => {
    document.querySelector<HTMLElement>(button)!.click()
    return performance.now()
  }, button)
  return since(page, began, isDone)
}

async function since(page: Page, began: number, isDone: () => boolean) {
  await page.waitForFunction(isDone, undefined, { polling: 'raf', timeout: 60_000 })
  return (await page.evaluate(() => performance.now())) - began
}
