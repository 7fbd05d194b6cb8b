/** `fetch` that gives up when its signal says so. A phone's own client does not heed it when it posts. */
export function send(url: string, init: RequestInit & { signal: AbortSignal }): Promise<Response> {
  const { signal } = init
  const given = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  return Promise.race([fetch(url, init), given])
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
