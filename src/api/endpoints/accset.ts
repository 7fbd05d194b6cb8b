/** Registers uploaded files. */
import { post, settle, succeeded } from '@/api/request'
import { type Flag, stored } from '@/api/stored'

interface UploadedFile {
  file_path: string
  file_name: string
  file_size: number
  file_ext: string
}

const register = post<{ can_upload_file: Flag }, UploadedFile>('api/merchant_user/user/add_accset')

/** Registers an uploaded file. The reply only says whether more uploads are allowed, so callers don't wait for it. */
export async function add_accset(file: UploadedFile) {
  const reply = await settle(register(file))
  if (succeeded(reply)) stored.can_upload_file = reply.data.can_upload_file
}
