import { is } from '@/api/flags'
import { stored } from '@/api/stored'

/** Whether files, recordings and signatures may be added. Photos and videos always may. */
export function canUploadFile() {
  const { can_upload_file = 0 } = stored
  return !is(can_upload_file, 0)
}
