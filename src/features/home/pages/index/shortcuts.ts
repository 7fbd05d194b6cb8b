/*
 * Builds the spare-part tiles with entry, from a label, an icon, two paths and, for some, an
 * object of parameters. The tiles that are exported by themselves are the same objects as in
 * spareShortcuts, so a change to one shows in both places.
 */
import IconBackpack from '~icons/tabler/backpack'
import IconClipboardCheck from '~icons/tabler/clipboard-check'
import IconExchange from '~icons/tabler/arrows-exchange'
import IconFileText from '~icons/tabler/file-text'
import IconPackageExport from '~icons/tabler/package-export'
import IconPackageImport from '~icons/tabler/package-import'
import IconPackageOff from '~icons/tabler/package-off'
import { documentTypes } from '@/api/endpoints/documentTypes'
import { entry } from '@/features/home/menu'

export const review = entry(
  '物料审核',
  IconClipboardCheck,
  'spare/SpareDefault/SpareApplyList',
  'pages/application/spare/apply/apply',
  { status: 0 },
)
export const applications = entry('我的申请', IconFileText, 'spare/MyStockPutIn', 'pages/application/spare/my/myapply')
/** Reports of missing spare parts: only shown beside other tiles. */
export const shortage = entry('缺货上报', IconPackageOff, 'spare/inventoryStock', 'pages/application/spare/inout/index')
/**
 * Stock in and stock out share this page; only the type passed along tells them apart.
 */
const putin = 'pages/application/spare/stock/putin'

/**
 * The array keeps the order written here, with shortage last.
 */
export const spareShortcuts = [
  review,
  entry('我的物料', IconBackpack, 'spare/MyStockList', 'pages/application/spare/my/mystock'),
  applications,
  entry('物料入库', IconPackageImport, 'spare/SpareDefault/SpareStockPutIn', putin, { type: documentTypes.stockIn }),
  entry('物料出库', IconPackageExport, 'spare/SpareDefault/SpareStockPutOut', putin, { type: documentTypes.stockOut }),
  entry('物料调拨', IconExchange, 'spare/SpareDefault/FenpeiList', 'pages/application/spare/stock/user_allot'),
  shortage,
]
