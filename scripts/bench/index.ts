/*
 * Builds the app, serves it together with its hand-written counterparts from one preview server,
 * and runs the chosen benchmarks one after another in a shared browser. Each benchmark gets a
 * context of its own and returns rows, which are printed as one table at the end. One that throws
 * adds no rows, but the others still run.
 */
import { createReadStream } from 'node:fs'
import { chromium } from 'playwright'
import { build, preview } from 'vite'
import { findChromium } from '../chromium.ts'
import { type Row, screen, watchFrames } from './bench.ts'
import { benchCustomers } from './customers.ts'
import { benchDetail } from './detail.ts'
import { benchFlat } from './flat.ts'
import { benchForm } from './form.ts'
import { benchLogin } from './login.ts'
import { benchMachines } from './machines.ts'
import { benchOrders } from './orders.ts'
import { benchStock } from './stock.ts'

/** `npm run bench` runs all of them, `npm run bench login` only one. */
const benches = {
  login: benchLogin,
  orders: benchOrders,
  flat: benchFlat,
  customers: benchCustomers,
  machines: benchMachines,
  detail: benchDetail,
  form: benchForm,
  stock: benchStock,
}

// Values already set in the shell win; the defaults must stand before the build and the server
// start in this process.
process.env.DEMO_ORDERS ??= '20000'
process.env.DEMO_CUSTOMERS ??= '2100'
process.env.DEMO_TODAY ??= '2026-12-22'
await build({ logLevel: 'warn' })
const server = await preview({
  logLevel: 'error',
  preview: { port: 4290 },
  plugins: [
    {
      name: 'bare-pages',
      configurePreviewServer: ({ middlewares }) => {
        middlewares.use('/bare/', (request, response) => {
          // The mount path is already cut off here: `/login` gives `login.html`, and `/login.js`
          // is sent as `text/javascript`.
          const [, name, ending = 'html'] = /^\/(\w+)(?:\.(\w+))?/.exec(request.url!)!
          response.setHeader('Content-Type', `text/${ending === 'js' ? 'javascript' : ending}; charset=utf-8`)
          createReadStream(new URL(`bare/${name}.${ending}`, import.meta.url)).pipe(response)
        })
      },
    },
  ],
})
const browser = await chromium.launch({ executablePath: findChromium() })
const chosen = process.argv.slice(2)

const rows: Row[] = []
for (const [name, bench] of Object.entries(benches)) {
  if (chosen.length && !chosen.includes(name)) continue
  console.log(`measuring ${name} ...`)
  const context = await browser.newContext(screen)
  // Init scripts reach only pages loaded afterwards, so this comes before the benchmark opens any.
  await context.addInitScript(watchFrames)
  // Ends a benchmark that hangs, by closing its browser window.
  const limit = setTimeout(() => context.close(), 10 * 60_000)
  try {
    rows.push(...(await bench(context, server.resolvedUrls!.local[0]!)))
  } catch (error) {
    console.error(`${name} stopped:`, error)
    // Setting the code instead of exiting lets the remaining benchmarks run; the bare
    // `process.exit()` at the end keeps it.
    process.exitCode = 1
  }
  clearTimeout(limit)
  await context.close()
}
// A ratio above 1 means that the app needs more: 12 against 8 gives 1.50. With 0 on the bare side
// it stays empty, as nothing can be divided by it.
console.table(
  rows.map(({ what, app, bare }) => ({
    what,
    app: app.toFixed(1),
    bare: bare.toFixed(1),
    ratio: bare ? (app / bare).toFixed(2) : '',
  })),
)
await browser.close()
await server.close()
// A failed benchmark may have left its own server running.
process.exit()
