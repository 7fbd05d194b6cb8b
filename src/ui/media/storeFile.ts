import { BASE_URL, UPLOADFILES, UPLOADIMG, uploadQiniuUrl } from '@/api/config'
import { get_token, type UploadToken } from '@/api/endpoints/setting'
import { loginHeaders, readReply, type Reply, RequestError, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import { sendForm, type Track } from './sendForm'

/** What the server is told a file is. An `audio` is a recording; a chosen sound file is a `file`. */
export type FileKind = 'image' | 'video' | 'file' | 'audio'

/** Kinds of files that lie in the cloud storage, where the company has one. */
const inCloud: FileKind[] = ['video', 'audio']

interface Way extends Track {
  /** By this a file is known that may come twice, since nobody heard whether it arrived. */
  key?: string
  /** Into the cloud storage, or not; unless said otherwise, as usual for its kind. */
  cloud?: boolean
  /** The endpoint that takes it, where it is not the usual one. */
  path?: string
}

/** Stores a file and gives its address. Throws an error that says why it is not stored. */
export async function storeFile(
  kind: FileKind,
  file: File,
  { key, cloud = inCloud.includes(kind), path = UPLOADFILES, ...track }: Way = {},
): Promise<string> {
  const token = cloud ? await get_token() : undefined
  if (token && succeeded(token) && token.data?.upload_token) return toCloud(kind, file, token.data, track, key)
  const reply = await sendFile(path, { file, filetype: kind, ...(key && { key }) }, track)
  if (!succeeded(reply)) throw new Error(reply.msg || '请稍后重试')
  return reply.data!
}

type FileForm = Record<string, unknown> & { file: File }

/** Posts a form with a file to one of the server's upload endpoints. */
export async function postFile<Data>(path: string, form: FileForm, track?: Track): Promise<Reply<Data>> {
  const headers = loginHeaders()
  const { status, text } = await sendForm(BASE_URL + path, form, headers, track)
  if (status !== 200) throw new RequestError(`服务器异常，请稍后重试（${status}）`, path, status)
  return readReply<Data>(text, headers['XX-Token'])
}

/** Stores the user's file by one of the upload endpoints. A good reply holds its address. */
export async function sendFile(path: string, form: FileForm, track?: Track): Promise<Reply<string | undefined>> {
  const { id: user_id, merchant_id: mer_id } = stored.user ?? {}
  // That endpoint also has another name for the user's id.
  const user = path === UPLOADIMG ? { user_id, merchant_user_id: user_id } : { user_id }
  const reply = await postFile<{ href?: string; url?: string } | null>(path, { ...user, mer_id, ...form }, track)
  const address = reply.data?.href || reply.data?.url
  return succeeded(reply) && !address ? { code: 0, msg: '上传失败', data: address } : { ...reply, data: address }
}

/** The cloud storage must not see the login: the token says all that it needs to know. */
async function toCloud(
  kind: FileKind,
  file: File,
  { upload_token: token, config }: UploadToken,
  track?: Track,
  known?: string,
) {
  const ending = /\.\w+$/.exec(file.name)?.[0] ?? ''
  const key = known ?? (kind === 'audio' ? file.name : `${Date.now()}${crypto.randomUUID()}${ending}`)
  const { status, text } = await sendForm(uploadQiniuUrl, { filetype: kind, key, token, file }, {}, track)
  const answer = parse(text)
  if (status !== 200 || !answer?.key) throw new Error(answer?.error || '请稍后重试')
  // A recording goes by the name that somebody gave it.
  return `${config.protocol}://${config.domain}/${answer.key.replace(/[%#?]/g, encodeURIComponent)}`
}

function parse(text: string) {
  try {
    return JSON.parse(text) as { key?: string; error?: string } | null
  } catch {
    return null
  }
}
