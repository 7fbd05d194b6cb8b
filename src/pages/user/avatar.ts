import { UPLOADAVATAR } from '@/common/config'
import { postFile } from '@/common/media/storeFile'
import { stored } from '@/common/stored'

/** Sends the signed-in user's new picture; the server knows by the login whose it is. */
export function sendAvatar(file: File) {
  const { id: merchant_user_id, merchant_id: mer_id } = stored.user ?? {}
  return postFile(UPLOADAVATAR, { merchant_user_id, mer_id, filetype: 'image', file })
}
