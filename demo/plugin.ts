import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Connect, Plugin } from 'vite'
import { accounts } from './people.ts'
import { FILES, pdf, picture } from './pictures.ts'
import type { Params } from './answer.ts'
import { createDemo, type DemoReply, type DemoRequest } from './server.ts'
import type { World } from './world.ts'

/** Serves the app's API at the app's own origin, in the dev server and in the preview of the built app. */
export function demoServer(): Plugin {
  const mount = (server: { middlewares: Connect.Server; printUrls: () => void }) => {
    server.middlewares.use(serve())
    const { printUrls } = server
    server.printUrls = () => {
      printUrls()
      console.log('\n  Demo accounts:')
      for (const { username, password, role, user } of accounts.slice(0, 6))
        console.log(`    ${username.padEnd(10)} ${password}   ${role} ${user.name}`)
    }
  }
  return {
    name: 'demo-server',
    configureServer: mount,
    configurePreviewServer: mount,
    // Vite's client uses a blob worker to reload the page after an edit here has restarted the server.
    transformIndexHtml: (html, { server }) => (server ? html.replace("worker-src 'self'", '$& blob:') : html),
  }
}

/** Survives restarts of the dev server, which run this file again in the same process. */
const processState = globalThis as { demoLogins?: World['logins'] }

/** Keeps users signed in after a restart. */
function keepLogins({ accounts, logins }: World) {
  for (const [token, { username }] of processState.demoLogins ?? []) {
    const account = accounts.find(one => one.username === username)
    if (account) logins.set(token, account)
  }
  processState.demoLogins = logins
}

/** A request's content. It holds passwords, so never log it. */
interface Sent {
  params: Params
  file?: File
  /** Identifies a file that may arrive twice. */
  key?: string
}

function serve(): Connect.NextHandleFunction {
  const { DEMO_ORDERS, DEMO_CUSTOMERS, DEMO_TODAY, DEMO_DELAY, DEMO_DEALERS, DEMO_TEXTS } = process.env
  const demo = createDemo({
    ...(DEMO_ORDERS && { orders: Number(DEMO_ORDERS) }),
    ...(DEMO_CUSTOMERS && { customers: Number(DEMO_CUSTOMERS) }),
    ...(DEMO_TODAY && { today: DEMO_TODAY }),
    dealers: DEMO_DEALERS !== '0',
  })
  keepLogins(demo.world)
  /** An error in the demo must not crash the dev server. */
  function answer(asked: DemoRequest): DemoReply {
    try {
      return demo.answer(asked)
    } catch (error) {
      console.error(asked.path, (error as Error).stack)
      return { code: 0, msg: '演示服务器出错了', data: null }
    }
  }
  /** Uploaded files by address, with their type. */
  const files = new Map<string, { type: string; bytes: Buffer }>()
  /** The addresses of files by their `key`, so that a second upload gets the same one. */
  const paths = new Map<string, string>()

  async function respond(request: IncomingMessage, response: ServerResponse, next: () => void) {
    const url = new URL(request.url ?? '/', 'http://demo')
    const file = files.get(url.pathname)
    if (file) {
      // Sandboxed, since an uploaded page could otherwise act as the app at this origin.
      response.setHeader('Content-Security-Policy', 'sandbox')
      return void response.setHeader('Content-Type', file.type).end(file.bytes)
    }
    const drawn = url.pathname.startsWith('/files/') && picture(url.pathname.slice(7))
    if (drawn) return void response.setHeader('Content-Type', 'image/svg+xml').end(drawn)
    const [, name] = /^\/files\/pdf\/(.+)\.pdf$/.exec(decodeURIComponent(url.pathname)) ?? []
    if (name) return void response.setHeader('Content-Type', 'application/pdf').end(pdf(name))
    if (!url.pathname.startsWith('/api/')) return next()

    const sent = await read(request, url)
    if (DEMO_DELAY) await new Promise(done => setTimeout(done, Number(DEMO_DELAY)))
    const path = paths.get(sent.key!) ?? `${files.size + 1}/${encodeURIComponent(sent.file?.name ?? '')}`
    const params = sent.file ? { ...sent.params, href: FILES + path } : sent.params
    const token = String(request.headers['xx-token'] ?? '')
    const reply = answer({ path: url.pathname.slice(1), params, token })
    if (sent.file && reply.code === 1) {
      if (sent.key) paths.set(sent.key, path)
      files.set(`/files/${path}`, { type: sent.file.type, bytes: Buffer.from(await sent.file.arrayBuffer()) })
    }
    response.setHeader('Answered-By', demo.familyOf(url.pathname.slice(1)))
    const text = JSON.stringify(reply, DEMO_TEXTS ? asTexts : undefined)
    send(response, text.replaceAll(FILES, `http://${request.headers.host}/files/`))
  }

  // An unreadable request from any web page must not crash the server.
  return (request, response, next) => {
    respond(request, response, next).catch(() => response.headersSent || response.writeHead(400).end())
  }
}

/**
 * Imitates servers that write numbers as text, amounts with commas, empty values and lists as empty text, and the
 * `rules` of a field as an object with indexes.
 */
function asTexts(name: string, value: unknown) {
  if (typeof value === 'number')
    return /(price|money|amount)$/.test(name) && value >= 1000
      ? value.toLocaleString('en', { minimumFractionDigits: 2 })
      : String(value)
  if (name === 'rules' && Array.isArray(value)) return { ...value }
  return value === null || (Array.isArray(value) && !value.length) ? '' : value
}

async function read(request: IncomingMessage, url: URL): Promise<Sent> {
  if (request.method === 'GET') return { params: fromQuery(url.searchParams) }
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk as Buffer)
  const body = Buffer.concat(chunks)
  const type = request.headers['content-type'] ?? ''
  if (!type.startsWith('multipart/')) return { params: JSON.parse(body.toString() || '{}') as Params }
  const form = await new Response(new Uint8Array(body), { headers: { 'Content-Type': type } }).formData()
  return { params: {}, file: form.get('file') as File, key: (form.get('key') as string | null) ?? undefined }
}

function send(response: ServerResponse, reply: string) {
  response.setHeader('Content-Type', 'application/json; charset=utf-8').end(reply)
}

/** Reads a query as the app writes it: `key[]` is a list. */
export function fromQuery(query: URLSearchParams): Params {
  const params: Params = {}
  for (const key of new Set(query.keys()))
    params[key.replace(/\[\]$/, '')] = key.endsWith('[]') ? query.getAll(key) : query.get(key)
  return params
}
