/*
 * Holds the product library with its parts and answers requests about it. Lines of text become
 * products that refer by id to a product category, a machine category and spare parts. The parts
 * are then derived from each product's machine category, so products have to be built first. Names
 * of categories and products are looked up when answering, and the list for orders goes through
 * the same handler as the library.
 */
import type { Pair } from '../../src/api/endpoints/equipment'
import type { Product, ProductPart } from '../../src/api/endpoints/product'
import type { SavedValue } from '../../src/api/fields'
import { type Trade, trades } from '../company.ts'
import { partFields, productFields } from '../machines/machineFields.ts'
import { machineCategories, partsOf } from '../machines/machineCategories.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { catalogue } from '../stock/spares.ts'
import { includesText, is, table } from '../tables.ts'
import { perWorld, same, seededRows } from '../tools.ts'
import { branchOf, grow, idOf, isWithin } from '../trees.ts'
import type { World } from '../world.ts'

/** A product in the library, with the initial values of its machines. */
export type StoredProduct = Product & {
  more: Pair[]
  /**
   * Ids of spare parts in the stock catalogue, where the filter by spare name looks them up.
   */
  spare_ids: number[]
  create_time: string
  self_field_list: SavedValue[]
}
type StoredPart = ProductPart & { create_time: string; self_field_list: SavedValue[] }

/**
 * One tree shared by all worlds, unlike the machine categories, which are fetched for a world.
 * `productTable` refers to its branches by name, so renaming one means changing the table as well.
 */
const categoryTree = grow({
  暖通空调: { 主机: ['冷水机组', '多联机'], 末端: [], 冷却塔: [] },
  电梯: ['客梯', '货梯', '扶梯'],
  锅炉: ['热水锅炉', '蒸汽锅炉'],
  楼宇控制: [],
})

/** Name, model, brand, category, machine category, years of warranty, specifications, spare parts. */
const productTable = `
螺杆式冷水机组 | LSB-1200 | 岭风 | 冷水机组 | 螺杆式 | 2 | 制冷量 1200 kW,功率 228 kW,制冷剂 R134a | 1,14
离心式冷水机组 | LXB-2800 | 岭风 | 冷水机组 | 离心式 | 2 | 制冷量 2800 kW,功率 486 kW,制冷剂 R134a | 1,14
逆流式冷却塔 | NT-300 | 穗冷 | 冷却塔 | 冷却塔 | 1 | 循环水量 300 m³/h,风机功率 11 kW | 8,13
多联机室外机 | DL-28 | 岭风 | 多联机 | 多联机 | 3 | 制冷量 28 kW,功率 7.6 kW,制冷剂 R410A | 4,5,6,7,12
卧式暗装风机盘管 | FP-85 | 穗冷 | 末端 | 风机盘管 | 1 | 风量 850 m³/h,功率 89 W | 9,10,11
吊顶式新风机 | XF-2000 | 穗冷 | 末端 | 新风机 | 1 | 风量 2000 m³/h,功率 0.75 kW | 10
乘客电梯 | SK-1000 | 升达 | 客梯 | 客梯 | 1 | 载重 1000 kg,速度 1.75 m/s,层站 18/18 | 2,15,16,17,18,23,24,25
医用电梯 | SY-1600 | 升达 | 客梯 | 客梯 | 1 | 载重 1600 kg,速度 1.0 m/s,层站 9/9 | 2,15,18,25
载货电梯 | SH-2000 | 升达 | 货梯 | 货梯 | 1 | 载重 2000 kg,速度 0.5 m/s,层站 6/6 | 16,17,22
自动扶梯 | FT-30 | 升达 | 扶梯 | 扶梯 | 1 | 倾角 30°,梯级宽 1000 mm,提升高度 4.8 m | 38
燃气热水锅炉 | CWNS-1.4 | 越暖 | 热水锅炉 | 常压 | 2 | 额定热功率 1.4 MW,出水温度 85 ℃,热效率 94% | 3,27,28,29,30,36
冷凝式热水锅炉 | LNS-0.7 | 越暖 | 热水锅炉 | 承压 | 2 | 额定热功率 0.7 MW,出水温度 80 ℃,热效率 104% | 3,27,31,33
蒸汽发生器 | LSS-0.5 | 越暖 | 蒸汽锅炉 | 蒸汽锅炉 | 1 | 额定蒸发量 0.5 t/h,额定压力 0.7 MPa | 3,32,34,35
楼宇温控面板 | WK-7 | 穗冷 | 楼宇控制 | 末端设备 | 1 | 供电 24 V,通讯 RS-485 |
室内温控器 | T6 | 穗冷 | 末端 | 风机盘管 | 1 | 供电 220 V,控温 5–35 ℃ |
轿厢五方对讲机 | WD-5 | 升达 | 电梯 | 电梯 | 1 | 供电 12 V,应急通话 1 h |
燃气泄漏报警器 | QB-2 | 越暖 | 锅炉 | 锅炉 | 1 | 报警浓度 5 %LEL,联动切断阀 |
`

/**
 * Dropping empty pieces matters for lines without spare parts: an empty cell would otherwise give
 * one empty text, which `Number` turns into the id 0.
 */
const listed = (text: string) => text.split(',').filter(Boolean)

function makeProducts(world: World): StoredProduct[] {
  const categories = machineCategories(world)
  return productTable
    .trim()
    .split('\n')
    .map((line, index) => {
      const [name, model, brand, category, kind, years, abilities, spares] = line.split('|').map(cell => cell.trim())
      // Belongs to the machine categories, so it can't be compared with `cate_id`, which numbers
      // the product categories.
      const e_cate_id = idOf(categories, kind)
      // Finds the top-level branch that contains the machine category. Its name must be a key of
      // `trades`, or the next line fails.
      const [top] = categories.filter(({ id }) => isWithin(categories, e_cate_id, id))
      const { requirement, picture } = trades[top.name as Trade]
      // The first line becomes id 1 with code CP2001, but its picture number is 0. The fourteenth
      // line gets status 0. The set in `e_cate_ids` avoids a repeated id when the machine category
      // is itself at the top level.
      return {
        id: index + 1,
        name,
        model,
        brand,
        code: `CP${2001 + index}`,
        sn: '',
        remark: '',
        file: [],
        fujian: [],
        cate_id: idOf(categoryTree, category),
        e_cate_id,
        e_cate_ids: [...new Set([top.id, e_cate_id])],
        sanbao_time: Number(years),
        sanbao_time_type: 1,
        status: index === 13 ? 0 : 1,
        self_field_list: [],
        param: requirement,
        img: [`${FILES}${picture}/${index}.svg`],
        more: listed(abilities).map(ability => {
          // Only the first space separates title and content: "制冷量 1200 kW" gives "制冷量" and "1200
          // kW". The rest is joined again to keep the unit.
          const [title, ...content] = ability.split(' ')
          return { title, content: content.join(' ') }
        }),
        spare_ids: listed(spares).map(Number),
        create_time: world.at(-300 + index * 8, 10),
      }
    })
    .toReversed()
}

export const products = seededRows(makeProducts)

export const categoryOf = ({ cate_id }: Product) => branchOf(categoryTree, cate_id)?.name ?? ''

const productParts = perWorld(world => {
  const categories = machineCategories(world)
  // Counts on across products, so that a part's id is unique in the whole list and not just within
  // its product.
  let id = 0
  return products(world).flatMap((product): StoredPart[] => {
    // Must be read before the parts below raise `id`. `above` is a position in the product's own
    // list, so if ten ids are taken, `first` is 11 and a part with `above` 2 gets parent 13.
    const first = id + 1
    // The parent is compared with undefined because position 0 is a valid parent.
    return partsOf(branchOf(categories, product.e_cate_id)?.name).map(({ name, above }) => ({
      id: ++id,
      name,
      product_id: product.id,
      parent_id: above === undefined ? undefined : first + above,
      param: '',
      sanbao_time: 1,
      sanbao_time_type: 1,
      imgs: [],
      more: [],
      self_field_list: [],
      create_time: world.at(-200),
    }))
  })
})

/** The product library, from which orders and machines choose. */
export function productHandlers(world: World): Handlers {
  const rows = products(world)
  const parts = productParts(world)
  const categories = machineCategories(world)
  const { spares } = catalogue(world)

  /** Adds answers to the company's own fields, without replacing other values. */
  const withAnswers = (product: StoredProduct) => ({
    ...Object.fromEntries(product.self_field_list.map(({ fieldName, field_value }) => [fieldName, field_value])),
    ...product,
    cate_name: categoryOf(product),
    e_cate_name: branchOf(categories, product.e_cate_id)?.name ?? '',
  })
  // The wanted category 0 stands for all categories; another one also matches products in its
  // subcategories.
  const inCategory = (id: never, wanted: unknown) => same(wanted, 0) || isWithin(categoryTree, id, wanted)

  // Kept in a constant because the product list for orders calls its index handler.
  const library = table<StoredProduct>(world, 'api/repair/product', {
    rows,
    search: ['name', 'code', 'model'],
    idAs: 'product_id',
    more: withAnswers,
    fields: productFields.filter(({ fieldName }) => fieldName !== 'sn'),
    defaults: { status: 1, spare_ids: [], more: [], self_field_list: [] },
    filters: {
      cate_id: inCategory,
      status: is,
      remark: includesText,
      model: includesText,
      brand: includesText,
      sanbao_time: is,
      // No column has this name, so the filter ignores its first argument and compares the row's
      // `sanbao_time_type`.
      sanbao_time_unit: (_, wanted, { sanbao_time_type }) => is(sanbao_time_type, wanted),
      spare_id: (_, wanted, { spare_ids }) => spare_ids.some(id => same(id, wanted)),
      // Both conditions are tested on the same spare part: its name must contain the text and the
      // product must use it.
      spare_name: (_, wanted, { spare_ids }) =>
        spares.some(({ id, spare_name }) => includesText(spare_name, wanted) && spare_ids.some(one => same(one, id))),
    },
  })

  return {
    ...library,
    ...table<StoredPart>(world, 'api/repair/product_part', {
      rows: parts,
      fields: partFields.filter(({ fieldName }) => fieldName === 'name'),
      filters: { product_id: is },
      // Undefined if the product is no longer in the library.
      more: ({ product_id }) => ({ product_name: rows.find(({ id }) => same(id, product_id))?.name }),
    }),
    'api/repair/product/get_product_by_code'({ code }: { code: string }) {
      // Either the code or the serial number may match. Empty ones are skipped, since the initial
      // products have no serial number and an empty search could otherwise find them.
      const found = rows.find(product => [product.code, product.sn].some(own => own && same(own, code)))
      if (!found) throw new Refusal('未找到该编号的产品')
      return found
    },
    'api/repair/product_category/index': () => ({ list: categoryTree }),
    'api/repair/product_field/index': () => ({ list: productFields }),
    'api/repair/install_order/product_list': (query: object, member) =>
      (
        library['api/repair/product/index']({ ...query, page: 1, pageSize: 500 } as never, member) as {
          /**
           * The page settings follow `...query` and so override the caller's: the answer holds up
           * to 500 products as a plain list, while the caller's filters still apply.
           */
          list: StoredProduct[]
        }
      ).list,
  }
}
