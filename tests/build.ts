import { build } from 'vite'

/** The server's address in the build for phones. */
export const SERVER = 'https://api.example.com/'
export const phoneBuild = 'node_modules/.cache/phone'

function buildForPhones() {
  const settings = { VITE_BASE_URL: SERVER, VITE_PUSH: 'yes' }
  const define = Object.entries(settings).map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)])
  const outDir = { outDir: phoneBuild, emptyOutDir: true }
  return build({ logLevel: 'warn', build: outDir, define: Object.fromEntries(define) })
}

/** Builds the app for browsers and for phones before the journeys start. */
export default async function () {
  const { NODE_ENV } = process.env
  // With Vitest's own value, Vite would build for development.
  process.env.NODE_ENV = 'production'
  await Promise.all([build({ logLevel: 'warn' }), buildForPhones()])
  process.env.NODE_ENV = NODE_ENV
}
