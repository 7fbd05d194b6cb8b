import { get_token, type UploadToken } from '@/api/setting'
import { BASE_URL, UPLOADFILES, uploadQiniuUrl } from './config'
import { loginHeaders, readReply, type Reply, RequestError, succeeded } from './request'
import { sendForm, type Track } from './sendForm'
import { stored } from './stored'

/** What the server is told a file is. An `audio` is a recording; a chosen sound file is a `file`. */
export type FileKind = 'image' | 'video' | 'file' | 'audio'

/** These lie in the cloud storage, where the company has one. */
const inCloud: FileKind[] = ['video', 'audio']

/** Stores a file and gives its address. Throws an error that says why it is not stored. */
export async function storeFile(kind: FileKind, file: File, track?: Track): Promise<string> {
  const token = inCloud.includes(kind) ? await get_token() : undefined
  if (token && succeeded(token) && token.data?.upload_token) return toCloud(kind, file, token.data, track)
  const reply = await sendFile(UPLOADFILES, { file, filetype: kind }, track)
  if (!succeeded(reply)) throw new Error(reply.msg || '请稍后重试')
  return reply.data!
}

/** Sends a form with a file to one of the server's upload endpoints. A good reply holds the file's address. */
export async function sendFile(
  path: string,
  form: Record<string, unknown> & { file: File },
  track?: Track,
): Promise<Reply<string | null>> {
  const headers = loginHeaders()
  const { id: user_id, merchant_id: mer_id } = stored.user ?? {}
  const { status, text } = await sendForm(BASE_URL + path, { user_id, mer_id, ...form }, headers, track)
  if (status === 413) throw new RequestError('文件过大', path, status)
  if (status !== 200) throw new RequestError(`服务器繁忙，请稍后重试（${status}）`, path, status)
  const reply = readReply<{ href?: string; url?: string } | null>(text, headers['XX-Token']!)
  const address = reply.data?.href || reply.data?.url || null
  if (succeeded(reply) && !address) return { code: 0, msg: '上传失败', data: null }
  return { ...reply, data: reply.data && address }
}

/** The cloud storage must not see the login: the token says all that it needs to know. */
async function toCloud(kind: FileKind, file: File, { upload_token: token, config }: UploadToken, track?: Track) {
  const key = kind === 'audio' ? file.name : `${Date.now()}${crypto.randomUUID()}.${file.name.split('.').at(-1)}`
  const { status, text } = await sendForm(uploadQiniuUrl, { filetype: kind, key, token, file }, {}, track)
  const answer = parse(text)
  if (status !== 200 || !answer?.key) throw new Error(answer?.error || '请稍后重试')
  return `${config.protocol}://${config.domain}/${answer.key}`
}

function parse(text: string) {
  try {
    return JSON.parse(text) as { key?: string; error?: string } | null
  } catch {
    return null
  }
}
