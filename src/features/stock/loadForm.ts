import { documentTypes } from '@/api/endpoints/documentTypes'
import { spare_inout_field, spare_shenhe_detail, store_list } from '@/api/endpoints/spare'
import type { Answers, FieldDef } from '@/api/fields'
import { stored } from '@/api/stored'
import { askOptional, askRequired } from '@/ui/ask'
import { savedAnswers } from '@/ui/forms/answers'
import type { StockAnswers, StockForm } from './forms'
import type { StockLine } from './lines'
import { lineOf } from './saved'
import { loadStockRules } from './stockRules'

export const allStores = () => store_list({ name: '', page: 1, pageSize: 1000 })

/** The fields that a shortage report always shows, even if the company has hidden them. */
const shortageFields = ['spare_ids', 'remark']

async function loadFields({ fixed, fieldsOfType, added = [], dropped }: StockForm): Promise<FieldDef[]> {
  if (fixed) return fixed
  const { list } = await askRequired(spare_inout_field({ type: fieldsOfType! }))
  const alwaysShown = fieldsOfType === documentTypes.shortage ? shortageFields : []
  const shown = list
    .filter(({ fieldName }) => !dropped.includes(fieldName))
    .map(field => (alwaysShown.includes(field.fieldName) ? { ...field, display: 1 } : field))
  return [...added, ...shown]
}

/** Loads a pending document as the answers of its form. */
async function loadSaved(id: string, { heldBy }: StockForm): Promise<Answers & Partial<StockAnswers>> {
  const [document, rules] = await Promise.all([askRequired(spare_shenhe_detail({ id })), askRequired(loadStockRules())])
  const { remark, self_field_list, detail_data = [] } = document
  // If each line has its own store, the first one counts.
  const { store_id, store_name: name } = heldBy === 'lines' ? (detail_data[0] ?? document) : document
  // Pieces to return are still with the user, whatever store they go to.
  const ownHolder = heldBy === 'user' ? { holder: { user_id: stored.user!.id, name: '' } } : {}
  const spare_ids = detail_data.map(line => ({ ...lineOf(line, document, rules.serialized), ...ownHolder }))
  return {
    ...savedAnswers(self_field_list),
    remark,
    spare_ids,
    store_id: Number(store_id) > 0 ? { id: Number(store_id), name } : undefined,
  }
}

/** Loads what a stock form needs; undefined if the stores failed to load. `lines`: those that a new form starts with. */
export async function loadStockForm(form: StockForm, id?: string, lines: StockLine[] = []) {
  const [fields, stores, saved] = await Promise.all([
    loadFields(form),
    askOptional(allStores(), { list: [] }),
    id ? loadSaved(id, form) : { spare_ids: lines },
    askRequired(loadStockRules()),
  ])
  if (!stores) return undefined
  // A single store is chosen automatically.
  const store_id = stores.list.length === 1 ? stores.list[0] : (saved as Partial<StockAnswers>).store_id
  return { fields, saved: { ...saved, store_id }, isNew: !id }
}
