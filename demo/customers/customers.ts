/*
 * Generates the customers and tags of a world and holds the rules on who may see them.
 * `makeCustomers` joins the fixed customers with as many chain branches as the settings ask for,
 * deriving the varying values from the id or position, so the same settings and dates give the
 * same list. Customers store the ids of tags, users and dealers, which the lookups here and the
 * handlers resolve. A user with a `network_id` belongs to a dealer and is restricted; a user
 * without one sees everything. `letterOf` sorts names into letter groups.
 */
import type { AssignedTag, Customer } from '../../src/api/endpoints/customer'
import type { CustomerTag } from '../../src/api/endpoints/customer_tags'
import { firstCustomers, dealerIn } from '../company.ts'
import { FILES } from '../pictures.ts'
import { perWorld, seededRows } from '../tools.ts'
import type { Member, World } from '../world.ts'

/** A customer as stored. Replies add values from other lists. */
export type StoredCustomer = Omit<Customer, 'tags_list' | 'user_list' | 'repair_num' | 'default_contact' | 'more'> & {
  /**
   * The dealer in charge of the customer, or 0 for none.
   */
  network_id: number
  /** Other dealers that got an order of this customer. */
  sharedWith?: number[]
  /**
   * Ids from `customerTags`; replies carry names and colours instead.
   */
  tags_list: number[]
  /**
   * Ids of users; `more` in the customer handlers replaces them with names.
   */
  user_list: number[]
  more: { title: string; content: string }[]
  /** The last login to the customers' own app. */
  login_time: string
}

/** Chains, each with a branch in every street. */
const chains = [
  '百味坊餐厅',
  '晨光幼儿园',
  '达安诊所',
  '枫林酒店',
  '好又邻超市',
  '汇智写字楼',
  '嘉禾健身',
  '康桥养老院',
  '蓝湾公寓',
  '美好家园物业',
  '南粤仓储',
  '启航培训中心',
  '盛世影城',
  '通达物流',
  '新悦茶楼',
  '悦读书城',
]

/** Street, district, position. */
const streets = `
体育西 | 天河区 | 23.1318 | 113.3206
棠下 | 天河区 | 23.1325 | 113.3821
五山 | 天河区 | 23.1540 | 113.3432
北京路 | 越秀区 | 23.1235 | 113.2690
东山口 | 越秀区 | 23.1240 | 113.2945
江南西 | 海珠区 | 23.0960 | 113.2720
客村 | 海珠区 | 23.0957 | 113.3200
赤岗 | 海珠区 | 23.0952 | 113.3322
西村 | 荔湾区 | 23.1405 | 113.2330
芳村 | 荔湾区 | 23.0965 | 113.2340
三元里 | 白云区 | 23.1590 | 113.2560
嘉禾望岗 | 白云区 | 23.2390 | 113.2760
同和 | 白云区 | 23.1990 | 113.3270
大沙地 | 黄埔区 | 23.1060 | 113.4480
萝岗 | 黄埔区 | 23.1860 | 113.4890
市桥 | 番禺区 | 22.9380 | 113.3570
大石 | 番禺区 | 23.0150 | 113.3140
进港 | 南沙区 | 22.8010 | 113.5480
荔城 | 增城区 | 23.2900 | 113.8290
`
  .trim()
  .split('\n')
  .map(line => line.split('|').map(cell => cell.trim()))

const people = ['陈经理', '黄店长', '林主管', '吴女士', '郑师傅', '周先生', '蔡主任', '叶园长', '许院长', '曾小姐']

/**
 * Builds a customer in the shape that `makeCustomers` merges with the others.
 */
const customerIn = (area: string, detail: string, name: string, contact: string, mobile: string) => {
  // Uses the first street listed for the district as the position: 天河区 gives that of 体育西, 23.1318
  // and 113.3206. The district must occur in `streets`, or the destructuring throws.
  const [, , lat = '', lng = ''] = streets.find(street => street[1] === area)!
  const address = `广东省广州市${area}`
  return { name, contact, mobile, address, detail, lat, lng, network_id: dealerIn(area), tags: [] }
}
/** A chain that is one customer, and two customers of the same name. */
const latestCustomers = [
  customerIn('天河区', '天河北路233号', '老广味餐饮公司', '霍经理', '13560018822'),
  customerIn('海珠区', '昌岗中路238号1106房', '张先生', '张先生', '13725016634'),
  customerIn('越秀区', '东华西路62号501房', '张先生', '张先生', '18688420917'),
]

/**
 * `makeCustomers` picks tags by these exact names, so renaming one here without changing it there
 * leaves customers without the tag.
 */
const firstTags = [
  { id: 1, name: 'VIP', color: '#fa5151' },
  { id: 2, name: '年保客户', color: '#4571ff' },
  { id: 3, name: '待续约', color: '#faad14' },
  { id: 4, name: '欠款', color: '#e8692c' },
  { id: 5, name: '夜间施工', color: '' },
  { id: 6, name: '连锁门店', color: '#07c160' },
]

/**
 * Each world gets a deep copy, so editing a tag in one changes neither the starting list nor
 * another world.
 */
export const customerTags = perWorld((): CustomerTag[] => structuredClone(firstTags))

/**
 * Goes through the tags rather than the ids: the result follows the order of the tag list, and ids
 * without a tag drop out.
 */
export const tagsOf = (world: World, ids: number[]): AssignedTag[] =>
  customerTags(world)
    .filter(({ id }) => ids.includes(id))
    .map(({ id, name, color }) => ({ tags_id: id, tags_name: name, tags_color: color }))

/** The company's position, for distances. */
export const companyPosition = { lat: '23.1291', lng: '113.3273' }

function makeCustomers({ at, past, settings }: World): StoredCustomer[] {
  // The number of chain branches needed to reach the total in the settings.
  const count = settings.customers - firstCustomers.length - latestCustomers.length
  // One round covers 19 streets with 16 chains, which is 304 branches. A count of 500 takes two
  // rounds, and the second adds a number to the street, as in 体育西2, to keep names distinct.
  const rounds = Math.ceil(count / streets.length / chains.length)
  const everywhere = Array.from({ length: rounds }, (_, round) =>
    streets.map(([street, ...where]) => [street! + (round ? `${round + 1}` : ''), ...where]),
  ).flat()
  // Spreads the 16 branches of a street around its position. 5 and 16 share no factor, so `(index
  // * 5) % 16` gives every branch a different longitude. Phone numbers have 11 digits: street
  // index 1 and chain index 2 give 620987653 after the 13, thus 13620987653.
  const branches = everywhere.flatMap(([street, area, lat, lng], streetIndex) =>
    chains.map((chain, index) => ({
      name: `${chain}（${street}店）`,
      address: `广东省广州市${area}`,
      detail: `${street}路${index * 12 + 8}号`,
      lat: (Number(lat) + (index - 8) * 0.0007).toFixed(4),
      lng: (Number(lng) + ((index * 5) % 16) * 0.0006).toFixed(4),
      network_id: dealerIn(area!),
      contact: people[(streetIndex + index) % people.length]!,
      mobile: `13${(600000000 + streetIndex * 1_234_567 + index * 98_765_43).toString().slice(0, 9)}`,
      tags: ['连锁门店'],
    })),
  )
  const old = firstCustomers.map(customer => {
    const { name, address, detail, lat, lng, contact, mobile, network_id } = customer
    const tags = customer.isVip ? ['VIP'] : []
    return { name, address, detail, lat, lng, contact, mobile, network_id, tags }
  })
  // Ids come from the position in this list, while departments are linked by the ids given in
  // `firstCustomers`. Anything put before `old` would shift those customers to other ids.
  return [...old, ...branches.slice(0, count), ...latestCustomers]
    .map(({ tags, ...customer }, index, { length }): StoredCustomer => {
      const id = index + 1
      // Created one after another, before the first order and the oldest contract.
      const since = -1500 + Math.min(2 * index, 1000)
      // Every fourth customer, with ids 3, 7, 11 and so on, has a yearly contract.
      const yearly = id % 4 === 3
      // Days from today to the end of the contract, spread from about -12 to 358 over the list.
      // Among 500 customers, id 3 gets round(2.22) - 12 = -10, so its contract has ended and it is
      // tagged 待续约; id 499 gets 357.
      const ends = Math.round((370 * id) / length) - 12
      // May contain false, which is harmless because the list is only searched for tag names.
      const all = [...tags, yearly && '年保客户', yearly && ends < 30 && '待续约']
      return {
        ...customer,
        id,
        sn: `KH${10000 + id}`,
        is_stop: id % 41 === 40 ? 1 : 0,
        create_time: at(since, 10),
        login_time: past(-((id * 7) % 90), 9),
        guimo: String(8 + ((id * 37) % 460)),
        des: '',
        hours: '',
        expire_time: yearly ? at(ends).slice(0, 10) : '0000-00-00',
        tixing_time: yearly ? at(ends - 30).slice(0, 10) : '0000-00-00',
        tags_list: firstTags.filter(({ name }) => all.includes(name)).map(({ id }) => id),
        repair_gdlx_id: yearly ? '1,2' : '',
        user_list: id % 4 ? [] : [11],
        ...(id % 5 === 0 ? { type: 2, day: '25' } : { type: 0 }),
        follow_cycle_num: 30 * (1 + (id % 3)),
        follow_cycle_unit: 3,
        qrcode: `${FILES}customer/${id}.svg`,
        more: yearly ? [{ title: '建筑面积', content: `${(id * 130) % 9000} 平方米` }] : [],
        self_field_list: [
          { fieldName: 'menjin', name: '进场要求', fieldType: 'checkbox', field_value: '需预约', is_array: false },
        ],
      }
    })
    .toReversed()
}

/** The company's customers, newest first. */
export const customers = seededRows(makeCustomers)

/**
 * Accepts the id as text or number. A missing id becomes NaN, which equals nothing, so the result
 * is undefined.
 */
export const customerOf = (world: World, id: unknown) => customers(world).find(one => one.id === Number(id))

/**
 * A missing customer has no tags, so callers need not test for it first.
 */
export const tagNames = (world: World, customer?: StoredCustomer) =>
  tagsOf(world, customer?.tags_list ?? []).map(({ tags_name }) => tags_name)

/** Dealers see only their own customers, and those of orders assigned to them. */
export const isVisibleTo = (
  { user }: Member,
  { network_id, sharedWith }: Pick<Partial<StoredCustomer>, 'network_id' | 'sharedWith'>,
) => !user.network_id || user.network_id === network_id || !!sharedWith?.includes(user.network_id)

/** Lets a dealer see the customer of an order. */
export function shareWithDealer(world: World, { custome_id, network_id }: { custome_id: number; network_id: number }) {
  // The set keeps a dealer from being listed twice when it gets several orders of one customer,
  // and it also copes with a list that does not exist yet. An unknown customer is ignored.
  const customer = customerOf(world, custome_id)
  if (customer) customer.sharedWith = [...new Set(customer.sharedWith).add(network_id)]
}

/**
 * The dealer that a saved row belongs to. Dealers' staff can neither add rows for other dealers nor take over theirs.
 */
export const dealerFor = ({ user }: Member, sent: { network_id?: number }, row?: { network_id?: number }) =>
  Number((user.network_id ? undefined : sent.network_id) ?? row?.network_id ?? user.network_id)

/** Whether a member may see a customer and all that belongs to it. */
export const maySeeCustomer = (world: World, member: Member, customer: unknown) =>
  !member.user.network_id || isVisibleTo(member, customerOf(world, customer) ?? {})

/**
 * Compares Chinese characters by pinyin, which `letterOf` depends on; comparing by character code
 * would give wrong letters.
 */
const collator = new Intl.Collator('zh-CN')
/** The first character of each letter, in pinyin order. */
const firsts = '阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥扨它穵夕丫帀'
/**
 * Pairs by position with the 23 characters of `firsts`. I, U and V are absent because no pinyin
 * syllable starts with them; both strings must keep the same length.
 */
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'

/**
 * Latin letters stand for themselves in upper case. Digits, signs and an empty name go to '#'.
 */
export function letterOf(name: string) {
  const first = name[0]?.toUpperCase() ?? ''
  if (/[A-Z]/.test(first)) return first
  if (!/\p{Script=Han}/u.test(first)) return '#'
  // Finds the last mark that does not sort after the character: 老 lies between 垃 and 痳, so the
  // index is 10 and the letter L. A character sorting before 阿 gives -1, which the next line
  // raises to 0, the letter A.
  const index = [...firsts].findLastIndex(mark => collator.compare(mark, first) <= 0)
  return letters[Math.max(index, 0)]!
}
