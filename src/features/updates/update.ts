import { computed, ref, shallowRef } from 'vue'
import { BASE_URL } from '@/api/config'
import { is } from '@/api/flags'
import { type Flag, stored } from '@/api/stored'
import { send } from '@/platform/http'
import { openLink } from '@/platform/links'
import { appInfo, canInstall, download, install, type PackageKind, restart } from '@/platform/version'
import { showToast } from '@/ui/toast'
import { isSignatureValid } from './signature'

/** The server's reply about a new version: a full package at `update_url`, or a partial one at `wgt_url`. */
interface Answer {
  update_flag?: Flag
  wgt_flag?: Flag
  version: string
  update_url: string
  wgt_url: string
  forceupdate?: Flag
  update_tips?: string
  size?: number
  /** The publisher's signature of the package. */
  signature?: string
}

export interface Offer extends Pick<Answer, 'version' | 'size' | 'signature'> {
  kind: PackageKind
  url: string
  tips?: string
  forced: boolean
}

function toOffer(answer?: Answer | null): Offer | undefined {
  if (!answer) return undefined
  const { version, size, signature } = answer
  const common = { version, size, signature, forced: is(answer.forceupdate, 1) }
  if (is(answer.update_flag, 1)) return { ...common, kind: 'full', url: answer.update_url, tips: answer.update_tips }
  if (is(answer.wgt_flag, 1)) return { ...common, kind: 'partial', url: answer.wgt_url }
  return undefined
}

/**
 * Asks the server for a new version. The request has no login, so that its reply can't end the login. Undefined if the
 * server can't be reached.
 */
async function requestVersion() {
  // The update service requires this code, but it is no secret.
  const code: string = import.meta.env.VITE_UPDATE_CODE ?? ''
  const query = new URLSearchParams({
    method: 'upgrade',
    version: appInfo.version,
    name: appInfo.name,
    code: String(appInfo.code),
    ts: String(Date.now()),
    transid: code,
    sign: code,
    app_name: 'Vantrelo',
    platform: stored.device_type ?? '',
  })
  const address = `${BASE_URL}api/repair_app/public/check_version?${query}`
  const response = await send(address).catch(() => undefined)
  return response?.json().catch(() => ({})) as Promise<{ code?: Flag; msg?: string; data?: Answer | null }> | undefined
}

const isSafe = (url: string) => url.startsWith('https://')
const UNTRUSTED = '安装包未通过安全校验，未安装'

/** Downloads and installs a package. Returns a message if that failed; then nothing has changed. */
async function downloadAndInstall(
  { kind, url, size, signature }: Offer,
  onProgress: (percent: number) => void,
  signal: AbortSignal,
) {
  const onLoaded = (bytes: number, total = Number(size) || Infinity) =>
    onProgress(Math.min(100, Math.floor((bytes / total) * 100)))
  if (!isSafe(url)) return UNTRUSTED
  let file: Blob | undefined
  try {
    file = await download(url, onLoaded, signal)
  } catch (error) {
    return `下载失败:${(error as Error).message}`
  }
  if (!file) return '下载失败，网络错误'
  if (!(await isSignatureValid(file, signature))) return UNTRUSTED
  if (signal.aborted) return undefined
  try {
    await install(file, kind)
    if (!signal.aborted) await restart()
  } catch (error) {
    console.error('install fail', error)
    return '升级失败'
  }
  return undefined
}

/** Checks for a new version of the app, and installs it if the user agrees. */
export function useUpdate() {
  const offer = shallowRef<Offer>()
  const task = shallowRef<AbortController>()
  const update_process = ref(0)

  /** `notice`: also tells the user if there is no new version. */
  async function check_update(notice: boolean) {
    const reply = await requestVersion()
    if (!reply) return
    if (!is(reply.code, 1)) return showToast(`请求升级出错：${reply.msg ?? ''}`)
    offer.value = toOffer(reply.data)
    if (!offer.value && notice) showToast('已经是最新版本')
  }

  async function upgrade_checked() {
    const { url, kind } = offer.value!
    // Leaves the update to the system's store or browser.
    if (!canInstall(kind) && isSafe(url)) return openLink(url)
    const { signal } = (task.value = new AbortController())
    update_process.value = 0
    const error = await downloadAndInstall(offer.value!, percent => (update_process.value = percent), signal)
    if (signal.aborted) return
    task.value = undefined
    if (error) showToast(error)
    // Closes even a forced update: the user must not be stuck with a package that can't be installed.
    if (error === UNTRUSTED) offer.value = undefined
  }

  function upgrade_break() {
    task.value?.abort()
    task.value = undefined
  }

  const update_flag = computed(() => !!task.value)
  const upgrade_cancel = () => (offer.value = undefined)
  return { offer, update_flag, update_process, check_update, upgrade_checked, upgrade_break, upgrade_cancel }
}
