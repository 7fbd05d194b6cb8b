/*
 * Answers the machine list's requests from an array in memory, so that the app and the bare page
 * show the same data, and leaves the measuring to `benchList`. Signing in and the route come
 * first, as both must be in place before a page opens.
 */
import type { BrowserContext } from 'playwright'
import type { Sides } from './bench.ts'
import { benchList, type List } from './lists.ts'
import { signIn } from './orders.ts'

const MACHINES = 10_000

const endpoint = 'government/equipment/index'
const pages: Sides<List> = {
  app: {
    endpoint,
    path: '#/pages/application/index',
    opener: '#/pages/application/money/companyList',
    card: 'article',
    scroller: '.pane',
  },
  bare: { endpoint, path: 'bare/machines', opener: '#open', card: 'article', scroller: '#list' },
}

const machines = Array.from({ length: MACHINES }, (_, index) => ({
  id: index + 1,
  name: `中央空调 ${index + 1} 号机组`,
  equipment_code: `SB${index}`,
  custom_name: '南方商业广场',
  create_time: '2023-10-20 10:00:00',
  imgs: ['data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>'],
  is_daoqi: index % 2,
  state: 0,
}))

export async function benchMachines(context: BrowserContext, base: string) {
  await signIn(context, base)
  await context.route(`**/${endpoint}`, route => {
    // Pages count from 1: page 3 gets `slice(20, 30)`, the ids 21 to 30. The ten per reply must
    // match `loadCards`, which adds ten for each response from this endpoint.
    const { page } = (route.request().postDataJSON() as { data: { page: number } }).data
    return route.fulfill({ json: { code: 1, msg: '', data: { list: machines.slice((page - 1) * 10, page * 10) } } })
  })
  return benchList('machines', pages, context, base)
}
