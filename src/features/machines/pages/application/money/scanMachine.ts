import { get_qr_data } from '@/api/endpoints/home'
import { codeOnLabel } from '@/api/label'
import { open } from '@/navigation/stack'
import { scan } from '@/platform/scanner'
import { ask } from '@/ui/ask'
import { showToast } from '@/ui/toast'

/** Opens the machine whose code the user scans; other things stand on pages of their own. */
export async function scanMachine() {
  const text = await scan()
  if (!text) return
  const found = await ask(
    get_qr_data({
      type: 'scan',
      qrcode_param: codeOnLabel(text),
      scan_type: text.includes('/') ? 'qrcode' : 'barcode',
    }),
    'silent',
  )
  if (!found) showToast('未查到相关信息')
  else if (found.type === 'equipment') void open('pages/application/money/info', { id: found.id })
}
