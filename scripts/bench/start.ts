import type { BrowserContext } from 'playwright'
import { buildForPhones } from '../../tests/build.ts'
import { switchOn } from '../../tests/phone.ts'
import { median, type Row } from './bench.ts'

const RUNS = 7
/** What an engineer has written without a network, in the phone's small store. */
const DRAFTS = 300
const LENGTH = 5000

/** The start of the app on a phone: after a day's work, and on the first morning. */
export async function benchStart(context: BrowserContext, base: string): Promise<Row[]> {
  await buildForPhones()
  const phone = await switchOn(context, base)
  await phone.signIn('wang')

  async function start() {
    const times: number[] = []
    for (let run = 0; run < RUNS; run++) {
      const page = await phone.start()
      await page.getByText('王海波').waitFor()
      times.push(await page.evaluate(() => performance.now()))
    }
    return median(times)
  }

  const bare = await start()
  await phone.page.evaluate(
    ([drafts = 0, length = 0]) => {
      for (let draft = 0; draft < drafts; draft++)
        localStorage.setItem(`draft:1:3:${draft}`, JSON.stringify('维'.repeat(length)))
    },
    [DRAFTS, LENGTH],
  )
  return [{ what: "start on a phone, with a day's work in its store", app: await start(), bare, unit: 'ms' }]
}
