import type { Page } from 'playwright'

/** One measured thing: the app beside a page that does the same work by hand. */
export interface Row {
  what: string
  app: number
  bare: number
  unit: string
}

/** A cheap phone's processor. */
export async function slowDown(page: Page, times = 4) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: times })
}

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!
