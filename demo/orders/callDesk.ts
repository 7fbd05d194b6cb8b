/*
 * Answers what an order form asks for beside the order itself: banners, a pasted address, a
 * product by its code and a customer's signature. The signature takes two calls in order: the
 * first stores the time of asking in `askedToSign`, and the second finds it under the same key and
 * hands out the picture once three seconds have passed.
 */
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

/**
 * Eleven digits, with one blank or dash allowed after the third and the seventh.
 */
const PHONE = /1[3-9]\d[ -]?\d{4}[ -]?\d{4}/
/**
 * Each part is optional, so this matches even an empty text, which the `!` in `parseAddress`
 * relies on. 广东省深圳市南山区科技路1号 gives 广东省, 深圳市 and 南山区, leaving 科技路1号 as the detail.
 */
const REGION = /^(\p{Script=Han}{2,}?(?:省|自治区))?(\p{Script=Han}{2,}?市)?(\p{Script=Han}{1,}?[区县])?/u

/** Takes a copied message apart: a number, a name, a region and the rest, parted by blanks or commas. */
export function parseAddress(text: string): ParsedAddress {
  // Kept as written, with its blanks or dashes, so that `replace` finds it in the text; they are
  // removed only in the result.
  const phonenum = PHONE.exec(text)?.[0] ?? ''
  const parts = text.replace(phonenum, ' ').split(/[\s,，;；。]+/)
  // The first part of more than four characters counts as the address, and the first other part
  // that is not empty as the person.
  const address = parts.find(part => part.length > 4) ?? ''
  const [region, province = '', city = '', county = ''] = REGION.exec(address)!
  return {
    text,
    person: parts.find(part => part && part !== address) ?? '',
    phonenum: phonenum.replace(/[ -]/g, ''),
    province,
    city,
    county,
    town: '',
    detail: address.slice(region.length),
  }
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
      // A name or a province alone is not enough to fill in a form.
      if (!parsed.phonenum && !parsed.detail && !parsed.city) throw new Refusal('未识别到联系方式或地址')
      return parsed
    },
    'api/repair/product/get_product_by_code'({ code }: { code: string }) {
      // Products without a code or serial number are skipped there, so an empty value never
      // matches.
      const found = products(world).find(product => [product.code, product.sn].some(own => own && same(own, code)))
      if (!found) throw new Refusal('未找到该编号的产品')
      return found
    },
    [`${path}/push_order_sign`](asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      // Asking again replaces the time, so the wait starts over.
      askedToSign(world).set(nameOf(asked), Date.now())
      return new Said('请客户扫码签名', { is_push: 0, url: `${FILES}sign/${asked.order_id}.svg` })
    },
    [`${path}/get_repair_order_sign_img`](asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      const since = askedToSign(world).get(nameOf(asked))
      // Asked at 10000 ms, the signature is refused until 12999 and given from 13000 on.
      if (!since || Date.now() - since < 3000) throw new Refusal('客户尚未签名，请稍后刷新')
      return { sign_img_data: `${FILES}sign/${asked.order_id}.svg` }
    },
  }
}
