import { shallowRef, watch } from 'vue'
import { documentTypes } from '@/api/endpoints/documentTypes'
import { back, open, usePage } from '@/navigation/stack'
import { formNumbers, type StockFormName, stockForms } from './forms'
import { type Holder, isWanted, type StockLine } from './lines'

/** The values that a picker of spare parts gets. */
export interface PickerGiven {
  /** The holder of the offered pieces. */
  holder: Holder
  /** The lines of the document. */
  stock_lines: StockLine[]
  /** Called on each change, to save the lines in the document's draft: the app may end meanwhile. */
  onChange: (lines: StockLine[]) => void
}
/** The changed lines. */
export type PickerResult = Pick<PickerGiven, 'stock_lines'>

/** Lets the user choose a document's spare parts; undefined if he just goes back. */
export async function pickSpares(
  name: StockFormName,
  holder: Holder,
  lines: StockLine[],
  onChange: PickerGiven['onChange'],
) {
  const given = { holder, stock_lines: lines, onChange }
  const { store_id, user_id } = holder
  function openPicker() {
    if (name === 'transfer')
      return open('pages/application/spare/staff_transfer_cart/staff_transfer_cart', { repair_man_id: user_id }, given)
    if (stockForms[name].fieldsOfType === documentTypes.giveBack)
      return open('pages/application/spare/my/service', { type: documentTypes.giveBack, store_id, user_id }, given)
    const type = name in formNumbers ? formNumbers[name as keyof typeof formNumbers] : undefined
    const query = type ? { type, store_id: store_id ?? 0 } : { inout: 1 }
    return open('pages/application/spare/stock/service', query, given)
  }
  return (await openPicker()).stock_lines
}

/** For the pages that `pickSpares` opens: the holder, the user's lines, and a function that returns them. */
export function useSparePick() {
  const page = usePage<PickerGiven, PickerResult>()
  const { holder, stock_lines = [], onChange } = page.given
  const lines = shallowRef(stock_lines)
  watch(lines, now => onChange?.(now.filter(isWanted)))
  function answer(chosen: StockLine[]) {
    page.result.stock_lines = chosen
    void back()
  }
  return { holder, lines, answer }
}
