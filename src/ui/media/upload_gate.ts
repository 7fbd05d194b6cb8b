import { is } from '@/api/flags'
import { stored } from '@/api/stored'

/** Whether files, recordings and signatures may be added. Photos and videos always may. */
export function canUploadFile() {
  const { can_upload_file = '' } = stored
  return can_upload_file !== '' && !is(can_upload_file, 0)
}
