import { BASE_URL, UPLOADAVATAR } from '@/common/config'
import { loginHeaders, readReply } from '@/common/request'
import { sendForm } from '@/common/sendForm'
import { stored } from '@/common/stored'

/** Sends the signed-in user's new picture; the server knows by the login whose it is. */
export async function sendAvatar(file: File) {
  const headers = loginHeaders()
  const { id: merchant_user_id, merchant_id: mer_id } = stored.user ?? {}
  const { text } = await sendForm(
    BASE_URL + UPLOADAVATAR,
    { merchant_user_id, mer_id, filetype: 'image', file },
    headers,
  )
  return readReply(text, headers['XX-Token']!)
}
