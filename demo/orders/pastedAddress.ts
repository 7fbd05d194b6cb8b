import type { ParsedAddress } from '../../src/api/endpoints/order'
import { type Handlers, Refusal } from '../answer.ts'

const PHONE = /1[3-9]\d[ -]?\d{4}[ -]?\d{4}/
/** Labels in messages from web shops and forms. */
const LABEL = /\p{Script=Han}{0,3}(?:人|姓名|电话|手机|号码?|地区|地址)\s*[:：]/gu
const REGION = /^(\p{Script=Han}{2,}?(?:省|自治区))?\s*(\p{Script=Han}{2,}?市)?\s*(\p{Script=Han}{1,}?[区县])?\s*/u
/** These cities are also provinces, and fill both fields. */
const MUNICIPALITY = /^(北京|天津|上海|重庆)市$/
/** A short word without digits that doesn't end like a place name. */
const PERSON = /^(?!.*[省市区县镇村路街巷号座栋楼层塔室]$)\p{Letter}{2,4}$/u

/** Splits a copied message into a phone number, a name, and an address: the first part that is long enough for one. */
export function parseAddress(text: string): ParsedAddress {
  const phonenum = PHONE.exec(text)?.[0] ?? ''
  const parts = text
    .replace(LABEL, ' ')
    .replace(phonenum, ' ')
    .split(/[,，;；。]+/)
  const person = parts.flatMap(part => part.split(/\s+/)).find(word => PERSON.test(word)) ?? ''
  const address = parts.map(part => part.replace(person, '').trim()).find(part => part.length > 4) ?? ''
  const [region, province = '', city = '', county = ''] = REGION.exec(address)!
  return {
    text,
    person,
    phonenum: phonenum.replace(/[ -]/g, ''),
    province: MUNICIPALITY.test(city) ? city : province,
    city,
    county,
    town: '',
    detail: address.slice(region.length),
  }
}

export const pastedAddressHandlers = (): Handlers => ({
  'api/backend/baidu_config/get_address'({ address }: { address: string }) {
    const parsed = parseAddress(address)
    if (!parsed.phonenum && !parsed.detail && !parsed.city) throw new Refusal('未识别到联系方式或地址')
    return parsed
  },
})
