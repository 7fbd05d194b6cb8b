import type { SpareItem } from '@/api/endpoints/spare'
import { is } from '@/api/flags'
import { can } from '@/api/rights'
import { isFilled, type ValueRow } from '@/ui/forms/rows'
import { yuan } from '@/ui/money'

type Fact = [name: string, value: unknown]

/** Returns the catalogue's data of a spare part as rows. The page adds its own at the top and above the prices. */
export const catalogueRows = (spare: SpareItem, first: Fact[], beforePrices: Fact[] = []): ValueRow[] =>
  [
    ...first,
    ['品牌', spare.brand],
    ['规格', spare.param],
    ['型号', spare.model],
    ['单位', spare.unit],
    ['预警', Number(spare.yujing)],
    ['回收旧件', is(spare.is_recycle, 1) ? '是' : '否'],
    ...beforePrices,
    ['成本价格', can('spare', 'check_cost_price') && Number(spare.money) && yuan(spare.money)],
    ['总造价', Number(spare.sale_price) && yuan(spare.sale_price)],
    ['良品总库存', String(spare.stock ?? 0)],
    ['损耗总库存', String(spare.huaijian_stock ?? 0)],
    ['二维码', spare.qrcode, 'image'],
  ]
    .map(([name, field_value, fieldType]) => ({ name, field_value, fieldType }) as ValueRow)
    .filter(({ field_value }) => field_value && isFilled({ field_value }))
