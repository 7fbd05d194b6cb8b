import { is } from '@/api/flags'
import { stored } from '@/api/stored'

/** Whether files, recordings and signatures may be added. Photos and videos always may. */
export function canUploadFile() {
  // Phones may still hold an empty text, which is closed, too.
  return !is(stored.can_upload_file || 0, 0)
}
