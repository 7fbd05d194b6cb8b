/*
 * Builds the request handlers for one world's customers and their tags, as an object from request
 * path to function. A shared `table` supplies the standard handlers from the rules in
 * `customerTable`; entries written after the spread replace some of them and call the standard
 * ones through `family`. Each save passes through `check`, which normalises the sent values in
 * place and carries changed names and phone numbers on to machines, orders and the default
 * contact. Stored rows keep ids, and `more` turns these into names and counts for replies.
 */
import type { CustomersOfLetter } from '../../src/api/endpoints/order'
import {
  companyPosition,
  customers,
  customerTags,
  dealerFor,
  isVisibleTo,
  letterOf,
  type StoredCustomer,
  tagNames,
  tagsOf,
} from './customers.ts'
import { bindTag } from '../codes.ts'
import { dealers } from '../company.ts'
import { contacts, contactsOf, setDefault } from './contacts.ts'
import { contactFields, contractFields, customerFields, followFields } from './customerFields.ts'
import { machines } from '../machines/machines.ts'
import { daysLeft } from './followUps.ts'
import { rowOf } from '../orders/orderLists.ts'
import { ordersOf } from '../orders/orders.ts'
import { orderTypes } from '../orders/orderTypes.ts'
import { may } from '../people.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { includesText, table, type Table } from '../tables.ts'
import { groupBy, kilometres, listOf, nextId, pageOf, same } from '../tools.ts'
import type { World } from '../world.ts'

const templates = [
  { name: '商场', more: ['建筑面积', '营业时间', '货梯数量'] },
  { name: '住宅', more: ['楼栋数', '总户数'] },
  { name: '酒店', more: ['客房数', '星级'] },
]

/** Users who see all customers and need no permission for each. */
const seesAll = [1, 2]

/** Customers with their tags. */
export function customerHandlers(world: World): Handlers {
  // The newest customer comes first. `add_post` depends on this order to find the row it has just
  // added.
  const rows = customers(world)
  const tags = customerTags(world)
  const path = 'api/repair/repair_customer'

  /** 1 due soon, 2 overdue, 3 not due yet. */
  function followStatus(customer: StoredCustomer) {
    // 15 days is the limit for "soon": -1 gives 2, 0 and 14 give 1, and 15 gives 3. The overdue
    // test must come first, since negative values are below 15 too.
    const left = daysLeft(world, customer)
    return left < 0 ? 2 : left < 15 ? 1 : 3
  }

  const customerTable: Table<StoredCustomer> = {
    rows,
    module: 'repair_customer',
    fields: customerFields,
    isVisible: (row, member) => isVisibleTo(member, row),
    filters: {
      // A customer is found by its own fields or by a tag name, so searching for VIP also lists
      // customers that merely carry that tag.
      text: (_, text: string, row) => matches(row, text) || tagNames(world, row).some(name => includesText(name, text)),
      // 0 stands for no choice and lets every row through.
      follow_status: (_, wanted, row) => same(wanted, 0) || same(followStatus(row), wanted),
      // Strictly fewer days, and overdue customers count as well: 7 keeps rows with 6, 0 or -3
      // days left. Here too 0 switches the filter off.
      reminder_days: (_, days, row) => same(days, 0) || daysLeft(world, row) < Number(days),
      province: inAddress,
      city: inAddress,
      district: inAddress,
    },
    sortBy: {
      // Groups the orders once and returns a function that only looks up the count, so that
      // sorting does not scan all orders again for each customer. Keys are text on both sides, as
      // a Map would treat 5 and '5' as different.
      repair_num() {
        const at = groupBy(world.orders, ({ custome_id }) => String(custome_id))
        return ({ id }) => at.get(String(id))?.length ?? 0
      },
      // The size is stored as text. Sorting needs the number, or '100' would come before '20'.
      guimo: () => sizeOf,
      // Customers without a computable distance count as infinitely far, so they never mix with
      // the near ones.
      distance: () => row => kilometres(companyPosition, row) ?? Infinity,
    },
    // Values for replies that are not stored on the row. `tags_list` and `user_list` arrive here
    // as ids and leave as objects, so the result must not be written back to the stored customer.
    // Orders are counted from what this member may see. `repair_gdlx_id` is a comma-separated
    // list: '1,2' yields the order types with ids 1 and 2.
    more({ id, tags_list, user_list, network_id, repair_gdlx_id = '', lat, lng }, member) {
      const orders = ordersOf(world, member).filter(({ custome_id }) => custome_id === id)
      // Undefined for a customer without orders, which leaves `new_order_detail` undefined as
      // well.
      const [latest] = orders
      const colleagues = world.accounts.filter(({ user }) => user_list.includes(user.id))
      return {
        tags_list: tagsOf(world, tags_list),
        distance: kilometres(companyPosition, { lat, lng }),
        repair_num: orders.length,
        equipment_num: machines(world).filter(({ custome_id }) => custome_id === id).length,
        default_contact: contacts(world).find(one => one.custome_id === id && one.is_cus_def) ?? '',
        network_name: dealers.find(dealer => dealer.id === network_id)?.name ?? '',
        repair_gdlx_list: orderTypes
          .filter(type => listOf(repair_gdlx_id).includes(String(type.id)))
          .map(({ id, name }) => ({ id, name })),
        user_list: colleagues.map(({ user }) => ({
          user_id: user.id,
          user_name: user.name,
          is_all_data: seesAll.includes(user.id) ? 1 : 0,
        })),
        new_order_detail: latest && {
          create_time: latest.create_time,
          author: latest.author,
          order_sn: latest.order_sn,
          order_type: 1,
        },
      }
    },
    defaults: {
      is_stop: 0,
      tags_list: [],
      user_list: [],
      more: [],
      self_field_list: [],
      login_time: '',
      hours: '',
      network_id: 0,
      follow_cycle_num: 30,
      follow_cycle_unit: 3,
    },
    // `row` is the stored customer on an edit and missing on an add. For an edit that sends only
    // some fields, name and phone fall back to the stored ones, so the duplicate test still
    // compares complete pairs. Both must be equal to refuse: two customers called 张先生 with
    // different numbers are fine. `one !== row` lets a customer be saved again unchanged.
    check(sent, member, row) {
      const { name = row?.name, mobile = row?.mobile } = sent
      if (rows.some(one => one !== row && one.name === name && one.mobile === mobile))
        throw new Refusal(`已有名为“${name}”、电话相同的客户`)
      // Overwrites whatever was sent. If a member of dealer 3 edits a customer of dealer 5, it
      // stays with 5; if that member adds one, it goes to 3. Company staff may send another
      // dealer's id.
      sent.network_id = dealerFor(member, sent, row)
      // Tag ids are compared with `includes`, which would not find 3 in a list holding '3'.
      if (sent.tags_list) sent.tags_list = sent.tags_list.map(Number)
      // Without the permission the key is taken out rather than the whole save refused, so the
      // other changes still go through.
      if ('user_list' in sent && may(member, 'user', 'bind_access')) sent.user_list = sent.user_list!.map(Number)
      else delete sent.user_list
      // A form without `type` turns the reminder off.
      if ('name' in sent) Object.assign(sent, { type: sent.type ?? 0 })
      // Machines and orders hold their own copy of the customer's name, so a rename has to reach
      // them too. They are matched by id, because names may repeat.
      if (row && sent.name)
        for (const one of [...machines(world), ...world.orders])
          if (one.custome_id === row.id) one.custome_name = sent.name
      // The customer's `contact` and `mobile` mirror its default contact, so an edit updates both
      // places; values not sent keep what the person has. On an add there is no `row` yet, and
      // `add_post` creates the person instead.
      const person = row && contactsOf(world, row.id).find(one => one.is_cus_def)
      if (person) Object.assign(person, { name: sent.contact ?? person.name, mobile: sent.mobile ?? person.mobile })
    },
  }
  // Kept under a name because the handlers below replace `index` and `add_post` but still need the
  // standard versions.
  const family = table(world, path, customerTable)

  return {
    ...family,
    // Takes the search text under three names: `name` wins over `keyword`, which wins over
    // `keywords`. They are removed from the query and passed on as `text`, the filter that also
    // looks at tags.
    [`${path}/index`]: ({ keywords, keyword = keywords, name = keyword, ...query }: Params, member) =>
      family[`${path}/index`]!({ ...query, text: name } as never, member),
    // The standard handler runs first, so a refusal in `check` stops everything before a contact
    // is created. Afterwards the new customer must be `rows[0]`. With id 501 it gets the number
    // KH10501, and its code picture is the address of the next row with `500.svg` replaced by
    // `501.svg`. The person created last is marked `is_cus_def`, which is how later edits find it.
    [`${path}/add_post`](sent: Params, member) {
      const answer = family[`${path}/add_post`]!(sent as never, member)
      const [{ id, contact: name = '', mobile = '' }] = rows as [StoredCustomer]
      Object.assign(rows[0]!, { sn: `KH${10_000 + id}`, qrcode: rows[1]?.qrcode?.replace(/\d+\.svg/, `${id}.svg`) })
      const people = contacts(world)
      const personId = nextId(people)
      const person = { id: personId, name, mobile, custome_id: id, is_cus_def: 1, depart_ids: [], avatar: '' }
      people.unshift(person)
      setDefault(world, person)
      return answer
    },
    // A customer the member may not see gives the same refusal as one that does not exist.
    [`${path}/update_stop`]({ id, is_stop }: { id: number; is_stop: 0 | 1 }, member) {
      if (!may(member, 'repair_customer', 'stop')) throw new Refusal('您没有停用客户的权限')
      const row = rows.find(one => same(one.id, id) && isVisibleTo(member, one))
      if (!row) throw new Refusal('客户不存在')
      // The value may arrive as text, and '0' is truthy: without the conversion, enabling a
      // customer would leave it stopped in the tests here and in the letter list.
      row.is_stop = Number(is_stop)
      return new Success(row.is_stop ? '已停用' : '已启用')
    },
    // Leaves out stopped customers as well as those the member may not see.
    [`${path}/get_cus_list_as_letter`]({ keywords = '' }: { keywords?: string }, member): CustomersOfLetter[] {
      const found = rows.filter(row => isVisibleTo(member, row) && !row.is_stop && matches(row, keywords))
      return [...groupBy(found, ({ name }) => letterOf(name))]
        .sort(([one], [other]) => Number(one === '#') - Number(other === '#') || one.localeCompare(other))
        .map(([letter, list]) => ({
          letter: letter === '#' ? 'A1' : letter,
          header: letter,
          cur_list: list.map(({ id, name }) => ({ id, name })),
        }))
    },
    'api/repair_app/repair_customer/get_custome_list': ({ keywords, ...query }: Params, member) =>
      family[`${path}/index`]!({ ...query, text: keywords } as never, member),
    'api/repair_app/repair_customer/customer_order_list'(query: { id: number; page: number }, member) {
      // Ids are compared with `same` because the query may hold text. The page is cut before
      // `rowOf` runs, so only the orders on that page are converted.
      const found = ordersOf(world, member).filter(({ custome_id }) => same(custome_id, query.id))
      return pageOf(found, { page: query.page }).map(order => rowOf(order, member))
    },
    // An unknown or absent classification falls back to the customer fields.
    [`${path}_field/index`]: ({ field_classify = '' }: { field_classify?: string }) => ({
      list:
        { contact: contactFields, contract: contractFields, follow: followFields }[field_classify] ?? customerFields,
    }),
    // Turns each title into the same title and content pair that a customer's `more` holds, with
    // the content left blank for the user.
    [`${path}_more_tpl/get_more_tpl_list`]: () => ({
      list: templates.map(({ name, more }) => ({ name, more: more.map(title => ({ title, content: '' })) })),
    }),
    'api/merchant_user/user/customer_user': () =>
      world.accounts
        .filter(({ user }) => seesAll.includes(user.id))
        .map(({ user }) => ({ user_id: user.id, user_name: user.name })),
    'api/repair/index/check_nfc'({ id, type, nfc_id }: { id: number; type: number; nfc_id: string }) {
      bindTag(world, nfc_id, type, id)
      return new Success('录入成功')
    },

    ...table(world, `${path}_tags`, {
      rows: tags,
      search: ['name'],
      // A missing name counts as blank, so edits must send the name too. `tag !== row` lets a tag
      // keep its own name.
      check: ({ name = '' }, _, row) => {
        if (!name.trim()) throw new Refusal('请输入标签名称')
        if (tags.some(tag => tag !== row && tag.name === name)) throw new Refusal(`标签“${name}”已存在`)
      },
      // Gives the reason for refusing a deletion, or false when no customer carries the tag.
      inUse: ({ id }) => rows.some(({ tags_list }) => tags_list.includes(id)) && '该标签正在使用，不能删除',
    }),
  }
}

/**
 * Address and detail are joined before the search, so a text that spans both is found: 天河区天河北路
 * matches a customer whose address ends in 天河区 and whose detail starts with 天河北路.
 */
const matches = ({ name, contact, mobile, address = '', detail = '' }: StoredCustomer, text: string) =>
  [name, contact, mobile, address + detail].some(value => includesText(value, text))
const sizeOf = ({ guimo }: StoredCustomer) => Number(guimo)
/**
 * Province, city and district have no columns of their own on a customer. All three filters look
 * for the name inside the one address text.
 */
const inAddress = (_: never, name: string, { address = '' }: StoredCustomer) => address.includes(name)
