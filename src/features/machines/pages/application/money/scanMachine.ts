import { codeOnLabel } from '@/api/label'
import { findTarget } from '@/features/home/scan'
import { open } from '@/navigation/stack'
import { scan } from '@/platform/scanner'

/** Opens the machine whose code the user scans. Codes of other records do nothing. */
export async function scanMachine() {
  const text = await scan()
  if (!text) return
  const scan_type = text.includes('/') ? 'qrcode' : 'barcode'
  const target = await findTarget({ type: 'scan', qrcode_param: codeOnLabel(text), scan_type })
  if (target?.type === 'equipment') void open('pages/application/money/info', { id: target.id })
}
