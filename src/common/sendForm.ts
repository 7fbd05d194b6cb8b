import { TIMEOUT } from './config'
import { RequestError } from './request'

export interface Track {
  /** Hears how much has left, in percent. */
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

/** What a slow network carries, in bytes a millisecond. */
const SLOW = 20

/**
 * Posts a form with a file and gives the bare answer. It may take as long as it needs, but gives up when nothing has
 * moved for a while.
 */
export function sendForm(
  url: string,
  { file, ...fields }: Record<string, unknown> & { file: File },
  headers: Record<string, string>,
  { onProgress, signal }: Track = {},
): Promise<{ status: number; text: string }> {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value))
  form.append('file', file)

  const request = new XMLHttpRequest()
  let timer: ReturnType<typeof setTimeout>
  return new Promise<{ status: number; text: string }>((resolve, reject) => {
    const fail = (message: string) => reject(new RequestError(message, new URL(url).pathname))
    function wait(time: number) {
      clearTimeout(timer)
      timer = setTimeout(() => {
        fail('上传超时，请稍后重试')
        request.abort()
      }, time)
    }
    request.upload.onloadstart = request.upload.onprogress = ({ loaded, total }) => {
      wait(TIMEOUT)
      onProgress?.(Math.floor((loaded / total) * 100))
    }
    request.onload = () => resolve({ status: request.status, text: request.responseText })
    request.onerror = () => fail('网络连接失败，请检查网络后重试')
    request.onabort = () => fail('已取消上传')
    signal?.addEventListener('abort', () => request.abort())
    request.open('POST', url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    // A phone's own client tells of no progress before the end.
    wait(TIMEOUT + file.size / SLOW)
    request.send(form)
  }).finally(() => clearTimeout(timer))
}
