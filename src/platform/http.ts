/** Every request, upload and download gives up when nothing came for this many milliseconds. */
export const TIMEOUT = 60_000

const newTimeout = () => new DOMException('', 'TimeoutError')

/** `fetch` that gives up after a while. A phone's own client heeds no signal when it posts. */
export function send(url: string, init: RequestInit = {}, wait = TIMEOUT): Promise<Response> {
  const { signal, abort } = makeStopper()
  const given = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  setTimeout(abort, wait, newTimeout())
  return Promise.race([fetch(url, { ...init, signal }), given])
}

function makeStopper() {
  const controller = new AbortController()
  return { signal: controller.signal, abort: (reason: unknown) => controller.abort(reason) }
}

/**
 * Some storages name their files by http, which no phone loads, nor a page that came by https itself; they answer by
 * https as well.
 */
export const byHttps = (url: string) => (location.protocol === 'http:' ? url : url.replace(/^http:/, 'https:'))

/** An address may hold a file's name as somebody typed it: a # would end it there, and a % begins no code. */
export const encodeName = (url: string) => url.replace(/#|%(?![\da-f]{2})/gi, encodeURIComponent)

/** The address at which a file can be had. */
export const safeAddress = (url: string) => byHttps(encodeName(url))

/**
 * Loads a file. `onProgress` hears the bytes so far and, if the server tells, how many there will be. Undefined when
 * the server answers with anything but the file.
 */
export async function download(
  url: string,
  onProgress: (loaded: number, total?: number) => void,
  stop?: AbortSignal,
): Promise<Blob | undefined> {
  const { signal, abort } = makeStopper()
  stop?.addEventListener('abort', () => abort(stop.reason))
  let timer = setTimeout(abort, TIMEOUT, newTimeout())
  try {
    const response = await fetch(safeAddress(url), { signal })
    if (response.status !== 200 || !response.body) return undefined
    const total = Number(response.headers.get('Content-Length')) || undefined
    let loaded = 0
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform(part, next) {
        clearTimeout(timer)
        timer = setTimeout(abort, TIMEOUT, newTimeout())
        onProgress((loaded += part.length), total)
        next.enqueue(part)
      },
    })
    const type = response.headers.get('Content-Type') ?? ''
    return await new Response(response.body.pipeThrough(counter), { headers: { 'Content-Type': type } }).blob()
  } finally {
    clearTimeout(timer)
  }
}

type OwnRequest = Pick<XMLHttpRequest, 'open' | 'send' | 'setRequestHeader' | 'abort'>

/**
 * A request of the phone's web view. It reads a file from the disk as it goes and tells how far it is, but reaches only
 * servers that answer the app's origin. Every other one is made by the phone's own client, which reaches all of them and
 * holds the file in memory, several times over.
 */
export function webViewRequest(): XMLHttpRequest {
  const own = (globalThis as { CapacitorWebXMLHttpRequest?: OwnRequest }).CapacitorWebXMLHttpRequest!
  const { open, send, setRequestHeader, abort } = own
  return Object.assign(new XMLHttpRequest(), { open, send, setRequestHeader, abort })
}
