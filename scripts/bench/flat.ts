import type { BrowserContext } from 'playwright'
import { preview } from 'vite'
import { compare, openPage, screen, slowDown, timeUntil, watchFrames } from './bench.ts'
import { signIn } from './orders.ts'

const FEW = 200

/** Compares the order lists of a large and a small company: the number of orders should make no difference. */
export async function benchFlat(context: BrowserContext, base: string) {
  const many = process.env.DEMO_ORDERS
  process.env.DEMO_ORDERS = String(FEW)
  const server = await preview({ logLevel: 'error', preview: { port: 4291 } })
  process.env.DEMO_ORDERS = many

  // Each company has its own logins, so each needs a browser window of its own.
  const smallCompany = await context.browser()!.newContext(screen)
  await smallCompany.addInitScript(watchFrames)
  // `compare` names its sides after the app and the bare pages.
  const companies = {
    app: { context, base },
    bare: { context: smallCompany, base: server.resolvedUrls!.local[0]! },
  }
  await Promise.all(Object.values(companies).map(company => signIn(company.context, company.base)))

  const rows = await compare(7, companies, async company => {
    const page = await openPage(company.context, `${company.base}#/pages/index/index`)
    await slowDown(page)
    const time = await timeUntil(page, '.tabs button:nth-child(2)', '.order')
    await page.close()
    return { [`orders: ms to the first cards, with ${many} orders (app) and ${FEW} (bare)`]: time }
  })
  await smallCompany.close()
  await server.close()
  return rows
}
