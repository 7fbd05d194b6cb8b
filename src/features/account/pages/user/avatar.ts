import { UPLOADAVATAR } from '@/api/config'
import { stored } from '@/api/stored'
import { postFile } from '@/ui/media/uploadFile'

/** Uploads a new picture of the signed-in user. */
export function sendAvatar(file: File) {
  const { id: merchant_user_id, merchant_id: mer_id } = stored.user ?? {}
  return postFile(UPLOADAVATAR, { merchant_user_id, mer_id, filetype: 'image', file })
}
