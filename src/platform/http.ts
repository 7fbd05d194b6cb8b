/** The timeout of requests, and of uploads and downloads without progress, in milliseconds. */
export const TIMEOUT = 60_000

const newTimeoutError = () => new DOMException('', 'TimeoutError')

/**
 * `fetch` with a timeout. It doesn't rely on the signal alone, since the phone's native client ignores it in a POST.
 */
export function send(url: string, init: RequestInit = {}, timeout = TIMEOUT): Promise<Response> {
  const { signal, abort } = newAbortController()
  const aborted = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  setTimeout(abort, timeout, newTimeoutError())
  return Promise.race([fetch(url, { ...init, signal }), aborted])
}

function newAbortController() {
  const controller = new AbortController()
  return { signal: controller.signal, abort: (reason: unknown) => controller.abort(reason) }
}

/**
 * Replaces http by https, unless the app itself uses http. Some storages return http addresses, which phones and https
 * pages refuse to load, although https works, too.
 */
export const byHttps = (url: string) => (location.protocol === 'http:' ? url : url.replace(/^http:/, 'https:'))

/** Encodes a # or % that a file name left in an address. */
export const encodeName = (url: string) => url.replace(/#|%(?![\da-f]{2})/gi, encodeURIComponent)

/** Returns the address to load a file from. */
export const safeAddress = (url: string) => byHttps(encodeName(url))

/**
 * Loads a file. `onProgress` gets the bytes so far and, if known, the total. Undefined if the server doesn't send the
 * file.
 */
export async function download(
  url: string,
  onProgress: (loaded: number, total?: number) => void,
  cancelSignal?: AbortSignal,
): Promise<Blob | undefined> {
  const { signal, abort } = newAbortController()
  cancelSignal?.addEventListener('abort', () => abort(cancelSignal.reason))
  // Starts again with each part that arrives.
  let timer = setTimeout(abort, TIMEOUT, newTimeoutError())
  try {
    const response = await fetch(safeAddress(url), { signal })
    if (response.status !== 200 || !response.body) return undefined
    const total = Number(response.headers.get('Content-Length')) || undefined
    let loaded = 0
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform(part, next) {
        clearTimeout(timer)
        timer = setTimeout(abort, TIMEOUT, newTimeoutError())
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

type RequestMethods = Pick<XMLHttpRequest, 'open' | 'send' | 'setRequestHeader' | 'abort'>

/**
 * Creates a request of the phone's web view. It streams files from the disk and reports progress, but works only with
 * servers that allow the app's origin. All other requests use the phone's native client, which reaches every server,
 * but holds the file in memory several times.
 */
export function webViewRequest(): XMLHttpRequest {
  // The native client has replaced these methods, and keeps the original ones under this name.
  const originals = (globalThis as { CapacitorWebXMLHttpRequest?: RequestMethods }).CapacitorWebXMLHttpRequest!
  const { open, send, setRequestHeader, abort } = originals
  return Object.assign(new XMLHttpRequest(), { open, send, setRequestHeader, abort })
}
