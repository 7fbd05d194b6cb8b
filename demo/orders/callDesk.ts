import { areaList } from '@vant/area-data'
import type { Banner, ParsedAddress } from '../../src/api/endpoints/order'
import type { Id } from '../../src/api/id'
import { findOrder } from './orderLists.ts'
import { FILES } from '../pictures.ts'
import { products } from '../products/products.ts'
import { type Handlers, type Params, Refusal, Said } from '../answer.ts'
import { keeps, same } from '../tools.ts'
import type { World } from '../world.ts'

const banners: Banner[] = [
  { platform: 2, status: 1, img: `${FILES}banner/0.svg`, link_type: 1, link_url: 'knowledge' },
  { platform: 2, status: 1, img: `${FILES}banner/1.svg`, link_type: 1, link_url: 'mobiles' },
  { platform: 1, status: 1, img: `${FILES}photo/3.svg` },
]

const PHONE = /1[3-9]\d[ -]?\d{4}[ -]?\d{4}/
const LABELS = /(联系人|姓名|收货人|联系电话|电话|手机号?|联系方式|地址|详细地址)\s*[:：]/g

const [provinces, cities, counties] = [areaList.province_list, areaList.city_list, areaList.county_list].map(list =>
  Object.values(list).filter(name => name.length > 1),
)
/** The longest name that stands in a text: others may be a part of it. */
const longest = (names: string[], isThere: (name: string) => boolean) =>
  names.filter(isThere).reduce((best, name) => (name.length > best.length ? name : best), '')

/** Takes the region off an address. */
function regionOf(text: string) {
  const stands = (name: string) => text.includes(name)
  const [province, county] = [longest(provinces, stands), longest(counties, stands)]
  // People leave out 市 before the district.
  const city = longest(cities, name => stands(name) || (!!county && stands(name.replace(/市$/, county))))
  const last = county || city || province
  const rest = text.slice(last ? text.indexOf(last) + last.length : 0)
  const [town = ''] = /^\p{L}{1,6}?(?:街道|镇)/u.exec(rest) ?? []
  return { province, city, county, town, detail: rest.slice(town.length) }
}

/** What they say before the place, and after it. */
const TALK =
  /^(?:我们?|这边|这里|住|位于|在|是)+|[的里]?(?:中央)?(?:空调|电梯|客梯|货梯|扶梯|锅炉|冷却塔).*$|(?:请|麻烦)?(?:找|联系).*$|的\p{L}{1,3}(?:先生|女士|小姐)$/gu
const SURNAMES =
  '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛叶阎余潘杜戴夏钟汪田任姜范方石姚谭廖邹熊金陆郝孔白崔康毛邱秦江史顾侯邵孟龙万段雷钱汤尹黎易常武乔贺赖龚文欧区关麦冼'
const PERSON = new RegExp(
  `[${SURNAMES}]\\p{L}{0,2}?(?:先生|女士|小姐|太太|阿姨|经理|主任|主管|店长|园长|老师|师傅|医生|工$)|^[${SURNAMES}]\\p{L}{1,3}$`,
  'u',
)

/** Many write figures with a space on both sides. */
const AROUND_FIGURES = /(?<=\p{Script=Han}) (?=\d)|(?<=\d) (?=\p{Script=Han})/gu

/** Takes a copied message apart, as customers write them. */
export function parseAddress(text: string): ParsedAddress {
  const phonenum = PHONE.exec(text)?.[0].replace(/[ -]/g, '') ?? ''
  const parts = text
    .replace(PHONE, ' ')
    .replace(LABELS, ' ')
    .replace(AROUND_FIGURES, '')
    .split(/[\s,，;；。、！!]+/)
    .filter(Boolean)
  const address = parts.find(part => part.length > 4 && /[省市区县镇路街道巷号]/.test(part)) ?? ''
  const people = parts.map(part => PERSON.exec(part)?.[0])
  const { detail, ...region } = regionOf(address)
  return { text, person: people.find(Boolean) ?? '', phonenum, ...region, detail: detail.replace(TALK, '') }
}

const askedToSign = keeps(() => new Map<string, number>())

/** What the forms of an order look up while a customer is on the phone, or stands beside. */
export function callDeskHandlers(world: World): Handlers {
  /** The link and the signature are asked for in slightly different words. */
  const nameOf = ({ order_id, fieldName }: Params) => `${order_id}/${fieldName}`
  const path = 'api/repair/repair_order'
  return {
    'api/repair_app/index/mer_adv': () => banners,
    'api/backend/baidu_config/get_address'({ address }: { address: string }) {
      const parsed = parseAddress(address)
      if (!parsed.phonenum && !parsed.detail && !parsed.city) throw new Refusal('未识别到联系方式或地址')
      return parsed
    },
    'api/repair/product/get_product_by_code'({ code }: { code: string }) {
      const found = products(world).find(product => [product.code, product.sn].some(own => own && same(own, code)))
      if (!found) throw new Refusal('未找到该编号的产品')
      return found
    },
    [`${path}/push_order_sign`](asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      askedToSign(world).set(nameOf(asked), Date.now())
      return new Said('请客户扫码签名', { is_push: 0, url: `${FILES}sign/${asked.order_id}.svg` })
    },
    [`${path}/get_repair_order_sign_img`](asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      const since = askedToSign(world).get(nameOf(asked))
      if (!since || Date.now() - since < 3000) throw new Refusal('客户尚未签名，请稍后刷新')
      return { sign_img_data: `${FILES}sign/${asked.order_id}.svg` }
    },
  }
}
