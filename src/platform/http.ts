/** `fetch` that gives up when its signal says so. A phone's own client does not heed it when it posts. */
export function send(url: string, init: RequestInit & { signal: AbortSignal }): Promise<Response> {
  const { signal } = init
  const given = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  return Promise.race([fetch(url, init), given])
}
