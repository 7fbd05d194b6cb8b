/*
 * Uploads a picture as a multipart form and reads the answer as other requests do, with the token
 * this upload was sent with.
 */
import { send } from '@/platform/http'
import { BASE_URL, TIMEOUT, UPLOADAVATAR } from './config'
import { loginHeaders, readReply, RequestError } from './request'
import { stored } from './stored'

/** Sends the signed-in user's new picture; the server knows by the login whose it is. */
export async function sendAvatar(file: File) {
  const headers = loginHeaders()
  const body = new FormData()
  body.append('file', file)
  body.append('merchant_user_id', String(stored.user?.id))
  body.append('mer_id', String(stored.user?.merchant_id))
  body.append('filetype', 'image')
  const signal = AbortSignal.timeout(TIMEOUT)
  // A broken connection or a timeout gives undefined, so it ends in the same error as a bad
  // status, only without a number.
  const response = await send(BASE_URL + UPLOADAVATAR, { method: 'POST', headers, body, signal }).catch(() => undefined)
  if (response?.status !== 200) throw new RequestError('上传失败，请稍后重试', UPLOADAVATAR, response?.status)
  return readReply(await response.text(), headers['XX-Token']!)
}
