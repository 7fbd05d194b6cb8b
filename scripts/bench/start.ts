import type { BrowserContext } from 'playwright'
import { buildForPhones } from '../../tests/build.ts'
import { switchOn } from '../../tests/phone.ts'
import { compare } from './bench.ts'

/** What an engineer has written without a network, in the phone's small store. */
const DRAFTS = 300
const LENGTH = 5000

/** The start of the app on a phone after a day's work, beside its start on the first morning. */
export async function benchStart(context: BrowserContext, base: string) {
  await buildForPhones()
  const phone = await switchOn(context, base)
  await phone.signIn('wang')

  return compare(7, { app: DRAFTS, bare: 0 }, async drafts => {
    await phone.page.evaluate(
      ([most = 0, drafts = 0, length = 0]) => {
        for (let draft = 0; draft < most; draft++)
          if (draft < drafts) localStorage.setItem(`draft:1:3:${draft}`, JSON.stringify('维'.repeat(length)))
          else localStorage.removeItem(`draft:1:3:${draft}`)
      },
      [DRAFTS, drafts, LENGTH],
    )
    const page = await phone.start()
    await page.getByText('王海波').waitFor()
    return {
      "start on a phone: ms with a day's work in its store (bare: without)": await page.evaluate(() =>
        performance.now(),
      ),
    }
  })
}
