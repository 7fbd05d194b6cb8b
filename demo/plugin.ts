import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Connect, Plugin } from 'vite'
import { createDemo, type Params } from './server.ts'

/** Answers the app's calls at its own origin, in the dev server and in the preview of the built app. */
export function demoServer(): Plugin {
  const mount = ({ middlewares }: { middlewares: Connect.Server }) => {
    middlewares.use(serve())
  }
  return { name: 'demo-server', configureServer: mount, configurePreviewServer: mount }
}

function serve(): Connect.NextHandleFunction {
  const { DEMO_ORDERS, DEMO_TODAY, DEMO_DELAY } = process.env
  const demo = createDemo({
    ...(DEMO_ORDERS && { orders: Number(DEMO_ORDERS) }),
    ...(DEMO_TODAY && { today: DEMO_TODAY }),
  })
  /** Uploaded files by address, with their type. */
  const files = new Map<string, { type: string; bytes: Buffer }>()

  return async (request, response, next) => {
    const url = new URL(request.url ?? '/', 'http://demo')
    const path = url.pathname.slice(1)
    const file = files.get(url.pathname)
    if (file) return void response.setHeader('Content-Type', file.type).end(file.bytes)
    if (!path.startsWith('api/')) return next()

    const token = String(request.headers['xx-token'] ?? '')
    const body = await read(request)
    if (DEMO_DELAY) await new Promise(done => setTimeout(done, Number(DEMO_DELAY)))
    const type = request.headers['content-type'] ?? ''
    if (type.startsWith('multipart/')) {
      const upload = await new Response(new Uint8Array(body), { headers: { 'Content-Type': type } }).formData()
      const sent = upload.get('file') as File
      const stored = `/files/${files.size + 1}/${encodeURIComponent(sent.name)}`
      files.set(stored, { type: sent.type, bytes: Buffer.from(await sent.arrayBuffer()) })
      const address = `http://${request.headers.host}${stored}`
      return send(response, { code: 1, msg: '上传成功', data: { href: address, url: address } })
    }
    const params =
      request.method === 'GET' ? fromQuery(url.searchParams) : (JSON.parse(body.toString() || '{}') as Params)
    send(response, demo.answer({ path, params, token }))
  }
}

async function read(request: IncomingMessage) {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk as Buffer)
  return Buffer.concat(chunks)
}

function send(response: ServerResponse, reply: unknown) {
  response.setHeader('Content-Type', 'application/json; charset=utf-8').end(JSON.stringify(reply))
}

/** The reverse of what the app does to a query: `key[]` is a list. */
export function fromQuery(query: URLSearchParams): Params {
  const params: Params = {}
  for (const key of new Set(query.keys()))
    params[key.replace(/\[\]$/, '')] = key.endsWith('[]') ? query.getAll(key) : query.get(key)
  return params
}
