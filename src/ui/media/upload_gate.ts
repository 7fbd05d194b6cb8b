import { is } from '@/api/flags'
import { stored } from '@/api/stored'

/**
 * Whether files, recordings, signatures, pictures in texts and photos of serial numbers may be added. Other photos and
 * videos always may.
 */
export function canUploadFile() {
  // An empty text, which phones may still have stored, means no, too.
  return !is(stored.can_upload_file || 0, 0)
}
