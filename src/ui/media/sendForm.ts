import { RequestError } from '@/api/request'
import { TIMEOUT, webViewRequest } from '@/platform/http'
import { isNative, platform } from '@/platform/system'

export interface SendOptions {
  /** Reports how much was sent, in percent. */
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

const MEGABYTE = 2 ** 20
/** Phones try to send larger files without loading them into memory, which holds at most `MAX_IN_MEMORY`. */
const LARGE = 10 * MEGABYTE
const MAX_IN_MEMORY = 50 * MEGABYTE

/** Posts a form with a file and returns the raw answer. */
export async function sendForm(
  url: string,
  { file, ...fields }: Record<string, unknown> & { file: File },
  headers: Record<string, string>,
  { onProgress, signal }: SendOptions = {},
) {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value))
  // Android's client garbles other characters, some into line breaks. On iPhones, a quote ends the name.
  form.append('file', file, file.name.replace(platform === 'android' ? /[^\w.-]/g : /"/g, '_'))
  const send = (request: XMLHttpRequest, options: SendOptions) => post(request, url, form, headers, file.size, options)
  if (!isNative || file.size < LARGE) return send(new XMLHttpRequest(), { onProgress, signal })

  let hasStarted = false
  function reportProgress(percent: number) {
    hasStarted = true
    onProgress?.(percent)
  }
  try {
    return await send(webViewRequest(), { onProgress: reportProgress, signal })
  } catch (error) {
    // If nothing was sent, the server may have refused the web view. Then the phone's own client tries.
    if (hasStarted || signal?.aborted || !navigator.onLine) throw error
  }
  if (file.size > MAX_IN_MEMORY) throw new RequestError('文件过大', new URL(url).pathname, 413)
  return send(new XMLHttpRequest(), { signal })
}

/** The speed of a slow network, in bytes per millisecond. */
const SLOW_SPEED = 20

/** Sends a form. An upload may take as long as it needs, but gives up when nothing has moved for a while. */
function post(
  request: XMLHttpRequest,
  url: string,
  form: FormData,
  headers: Record<string, string>,
  size: number,
  { onProgress, signal }: SendOptions,
) {
  let timer: ReturnType<typeof setTimeout>
  return new Promise<{ status: number; text: string }>((resolve, reject) => {
    const fail = (message: string, status?: number) => reject(new RequestError(message, new URL(url).pathname, status))
    if (signal?.aborted) return fail('已取消上传')
    /** Gives up unless this is called again within the time. */
    function limitWait(time: number) {
      clearTimeout(timer)
      timer = setTimeout(() => {
        fail('上传超时，请稍后重试')
        request.abort()
      }, time)
    }
    request.upload.onloadstart = () => limitWait(TIMEOUT)
    request.upload.onprogress = ({ loaded, total }) => {
      limitWait(TIMEOUT)
      onProgress?.(Math.floor((loaded / total) * 100))
    }
    request.onload = () =>
      request.status === 413 ? fail('文件过大', 413) : resolve({ status: request.status, text: request.responseText })
    request.onerror = () => fail('网络连接失败，请检查网络后重试')
    request.onabort = () => fail('已取消上传')
    signal?.addEventListener('abort', () => request.abort())
    request.open('POST', url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    // A phone's own client reports no progress before the end.
    limitWait(TIMEOUT + size / SLOW_SPEED)
    request.send(form)
  }).finally(() => clearTimeout(timer))
}
