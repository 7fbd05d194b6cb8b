import { nfc_bind } from '@/api/endpoints/repair_man'
import { readTag } from '@/platform/nfc'
import { perform } from '@/ui/ask'

/** Links an NFC tag held to the phone with a customer (1), a department (2), a machine (3) or a point (4). */
export const bindsTag =
  (type: 1 | 2 | 3 | 4) =>
  ({ id }: { id: number }) =>
    readTag(nfc_id => perform(nfc_bind({ id, type, nfc_id })))
