import { objectTypes } from '@/api/endpoints/objectTypes'
import { nfc_bind } from '@/api/endpoints/repair_man'
import { readTag } from '@/platform/nfc'
import { perform } from '@/ui/ask'

/** Links an NFC tag held to the phone with a record. */
export const bindsTag =
  (type: 'customer' | 'department' | 'machine' | 'point') =>
  ({ id }: { id: number }) =>
    readTag(nfc_id => perform(nfc_bind({ id, type: objectTypes[type], nfc_id })))
