import { BASE_URL, UPLOADFILES, UPLOADIMG, uploadQiniuUrl } from '@/api/config'
import { get_token, type UploadToken } from '@/api/endpoints/setting'
import { loginHeaders, readReply, type Reply, RequestError, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import { sendForm, type SendOptions } from './sendForm'

/** The server's file types. An `audio` is a recording; a chosen sound file is a `file`. */
export type FileKind = 'image' | 'video' | 'file' | 'audio'

/** Files that go to the cloud storage, if the company has one. */
const cloudKinds: FileKind[] = ['video', 'audio']

interface UploadOptions extends SendOptions {
  /** Identifies a file that may arrive twice, as its first upload got no answer. */
  key?: string
  /** Whether to use the cloud storage; by default it depends on the kind. */
  cloud?: boolean
  /** The upload endpoint, if it is not the usual one. */
  path?: string
}

/** Uploads a file and returns its address. Throws an error with the reason if that fails. */
export async function uploadFile(
  kind: FileKind,
  file: File,
  { key, cloud = cloudKinds.includes(kind), path = UPLOADFILES, ...options }: UploadOptions = {},
): Promise<string> {
  const token = cloud ? await get_token() : undefined
  if (token && succeeded(token) && token.data?.upload_token) return sendToCloud(kind, file, token.data, options, key)
  const reply = await sendFile(path, { file, filetype: kind, ...(key && { key }) }, options)
  if (!succeeded(reply)) throw new Error(reply.msg || '请稍后重试')
  return reply.data!
}

type FileForm = Record<string, unknown> & { file: File }

/** Posts a form with a file to one of the server's upload endpoints. */
export async function postFile<Data>(path: string, form: FileForm, options?: SendOptions): Promise<Reply<Data>> {
  const headers = loginHeaders()
  const { status, text } = await sendForm(BASE_URL + path, form, headers, options)
  if (status !== 200) throw new RequestError(`服务器异常，请稍后重试（${status}）`, path, status)
  return readReply<Data>(text, headers['XX-Token'])
}

/** Uploads a user's file to one of the endpoints. A successful reply has its address. */
export async function sendFile(
  path: string,
  form: FileForm,
  options?: SendOptions,
): Promise<Reply<string | undefined>> {
  const { id: user_id, merchant_id: mer_id } = stored.user ?? {}
  // This endpoint also wants the user's id under another key.
  const user = path === UPLOADIMG ? { user_id, merchant_user_id: user_id } : { user_id }
  const reply = await postFile<{ href?: string; url?: string } | null>(path, { ...user, mer_id, ...form }, options)
  const address = reply.data?.href || reply.data?.url
  return succeeded(reply) && !address ? { code: 0, msg: '上传失败', data: address } : { ...reply, data: address }
}

/** The cloud storage must not see the login: its own token is enough. */
async function sendToCloud(
  kind: FileKind,
  file: File,
  { upload_token: token, config }: UploadToken,
  options?: SendOptions,
  givenKey?: string,
) {
  const ending = /\.\w+$/.exec(file.name)?.[0] ?? ''
  const key = givenKey ?? (kind === 'audio' ? file.name : `${Date.now()}${crypto.randomUUID()}${ending}`)
  const { status, text } = await sendForm(uploadQiniuUrl, { filetype: kind, key, token, file }, {}, options)
  const answer = parse(text)
  if (status !== 200 || !answer?.key) throw new Error(answer?.error || '请稍后重试')
  // Recordings keep their own names, which may need escaping.
  return `${config.protocol}://${config.domain}/${answer.key.replace(/[%#?]/g, encodeURIComponent)}`
}

function parse(text: string) {
  try {
    return JSON.parse(text) as { key?: string; error?: string } | null
  } catch {
    return null
  }
}
