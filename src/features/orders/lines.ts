import type { CostLine, OrderMachine, ProductLine, SavedSpareLine } from '@/api/endpoints/order_detail'
import { hasDuplicates } from '@/features/stock/spareLines'
import type { ValueRow } from '@/ui/forms/rows'
import { amountRow, row } from './detail/info'
import { sumOf } from './form/money'

/** A spare part as the order's page shows it. */
interface ShownSpare extends SavedSpareLine {
  /** Combines single pieces of one spare part, each used on its own machine. */
  merged: boolean
}

/**
 * If spare parts are linked to machines, each piece is saved as a line: merges these into one per spare part. A line
 * with several pieces shows that this order's pieces aren't linked.
 */
export function shownSpares(saved: SavedSpareLine[] | undefined, linked: boolean): ShownSpare[] {
  const lines = saved ?? []
  if (!linked || lines.some(({ num }) => Number(num) > 1)) return lines.map(line => ({ ...line, merged: false }))
  return hasDuplicates(lines).map(line => {
    const pieces = lines.filter(({ spare_id }) => String(spare_id) === String(line.spare_id))
    // Each piece has the serial numbers of all damaged parts, so those of the first are enough.
    return {
      ...line,
      merged: true,
      total_price: sumOf(pieces),
      serial_nums: pieces.flatMap(({ serial_nums }) => serial_nums ?? []),
    }
  })
}

export interface ShownLine {
  title: string
  rows: ValueRow[]
}

const numbersRow = (name: string, list?: string[]) => row(name, list?.join('\n'))

/** Converts each kind of line to a title and rows. Rows without a value are hidden. */
export const lineKinds = {
  product: ({
    name,
    product_name,
    cate_name,
    code,
    sn,
    model,
    brand,
    product_code,
    num,
    img,
  }: ProductLine): ShownLine => ({
    title: product_name || name || '',
    rows: [
      row('产品分类', cate_name),
      row('产品编号', code),
      row('产品编号', sn),
      row('产品规格', model),
      row('产品品牌', brand),
      row('SN码', product_code),
      row('数量', num),
      row('图片', img, { fieldType: 'image' }),
    ],
  }),
  machine: ({ equip_name, cate_name, equip }: OrderMachine, states?: boolean): ShownLine => ({
    title: equip_name,
    rows: [
      row('维修项目编号', equip?.equipment_code),
      row('维修项目分类', cate_name),
      row('维修要求', equip?.param),
      row('备注', equip?.remark),
      row('状态', states && (equip?.status === 1 ? '上架' : '下架')),
    ],
  }),
  part: ({ equip_name, equip_part_name, part }: OrderMachine, states?: boolean): ShownLine => ({
    title: equip_part_name || equip_name,
    rows: [
      row('部件编号', part?.equip_part_code),
      row('所属维修项目', equip_part_name && equip_name),
      row('维修要求', part?.param),
      row('备注', part?.remark),
      row('状态', states && (part?.status === 1 ? '正常' : '维修问题')),
    ],
  }),
  /** Without `all`, leaves out the serial numbers of returned damaged parts. Receipts list these separately. */
  spare: (line: SavedSpareLine, all?: 'all'): ShownLine => ({
    title: line.spare?.spare_name ?? '',
    rows: [
      row('物料仓库', line.store_name),
      row('物料规格', line.spare?.param),
      row('数量', line.num),
      row('单位', line.spare?.unit),
      amountRow('成本价格', line.cost_price),
      amountRow('物料价格', line.price),
      amountRow('物料总价', line.total_price),
      numbersRow('良品序列号', line.serial_nums),
      numbersRow('旧件序列号', all || !Number(line.recycle_num) ? line.huaijian_serial_nums : []),
    ],
  }),
  recycled: ({ spare, recycle_num, huaijian_serial_nums }: SavedSpareLine): ShownLine => ({
    title: spare?.spare_name ?? '',
    rows: [row('损耗回收数量', recycle_num), numbersRow('损耗回收序列号', huaijian_serial_nums)],
  }),
  cost: ({ goods_name, goods, cate_name, num, cost_price, price }: CostLine): ShownLine => ({
    title: goods_name || goods?.name || '',
    rows: [
      row('分类', cate_name),
      row('数量', num),
      row('单位', goods?.unit),
      amountRow('成本价格', cost_price),
      amountRow('价格', price),
      amountRow('金额', price && Number(price) * Number(num)),
    ],
  }),
}

export const isPart = ({ equip_part_id, part }: OrderMachine) => Number(equip_part_id) > 0 || !!part

export const isRecycled = ({ recycle_num }: SavedSpareLine) => Number(recycle_num) > 0
