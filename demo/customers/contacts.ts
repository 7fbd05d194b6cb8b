/*
 * Creates the contact people of a world's customers and answers requests about them. The general
 * handlers come from `table`, and this code adds the rules for the default contact, whose name and
 * number are also kept on the customer. Editing a default contact, choosing another or deleting it
 * therefore goes through `setDefault`, which changes both places.
 */
import type { Contact } from '../../src/api/endpoints/customer'
import { customerOf, customers, maySeeCustomer } from './customers.ts'
import { contactFields } from './customerFields.ts'
import { departments } from './departments.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { table } from '../tables.ts'
import { perWorld, same } from '../tools.ts'
import type { World } from '../world.ts'

/**
 * Only department ids are stored. Their names are looked up for each answer, so they follow the
 * departments.
 */
type StoredContact = Omit<Contact, 'depart_list' | 'depart_name'> & { custome_id: number; depart_ids: number[] }

const colleagues = ['何会计', '冯采购', '邓值班长', '区主任', '梁助理', '宋工']

/** Contacts of the customers, newest first. At first, each customer's oldest one is the default. */
export const contacts = perWorld((world): StoredContact[] =>
  customers(world)
    .toReversed()
    .flatMap(({ id: custome_id, contact = '', mobile = '' }) => {
      const ofCustomer = departments(world).filter(one => one.customer_id === custome_id)
      // Gives customers 0 to 6 colleagues: customer 1 gets 3, customer 2 gets 6 and customer 7
      // none.
      const others = colleagues.slice(0, (custome_id * 3) % 7)
      // The customer's own contact has index 0 and is the default. At most seven people share the
      // ids from `custome_id * 10`, so the ids of two customers never meet. A missing number is
      // made up: index 1 of customer 1 gives 10138990, so 13710138990.
      return [{ name: contact, mobile }, ...others.map(name => ({ name, mobile: '' }))].map((person, index) => ({
        ...person,
        id: custome_id * 10 + index,
        custome_id,
        is_cus_def: index ? 0 : 1,
        self_field_list: [],
        mobile: person.mobile || `137${String(10_000_000 + custome_id * 7919 + index * 131_071).slice(0, 8)}`,
        avatar: index % 3 === 1 ? `${FILES}avatar/${custome_id + index}.svg` : '',
        depart_ids: ofCustomer.length ? [ofCustomer[index % ofCustomer.length]!.id] : [],
      }))
    })
    .toReversed(),
)

/**
 * `Number` lets ids arrive as text. The order stays newest first.
 */
export const contactsOf = (world: World, customer: unknown) =>
  contacts(world).filter(({ custome_id }) => custome_id === Number(customer))

/** Makes a contact its customer's only default, and copies its name and number to the customer. */
export function setDefault(world: World, chosen: StoredContact) {
  // Compares ids, not objects, so `chosen` may be a merged copy of the stored contact.
  for (const one of contactsOf(world, chosen.custome_id)) one.is_cus_def = one.id === chosen.id ? 1 : 0
  const customer = customerOf(world, chosen.custome_id)
  if (customer) Object.assign(customer, { contact: chosen.name, mobile: chosen.mobile })
}

export function contactHandlers(world: World): Handlers {
  const rows = contacts(world)
  const path = 'api/repair/repair_customer_contact'
  // The result follows the order of the departments, not of `ids`, and leaves out ids without a
  // department.
  const named = (ids: number[]) => departments(world).filter(({ id }) => ids.some(one => same(one, id)))
  const family = table(world, path, {
    rows,
    module: 'cus_contact',
    fields: contactFields,
    search: ['name', 'mobile'],
    isVisible: ({ custome_id }, member) => maySeeCustomer(world, member, custome_id),
    filters: {
      custome_id: same,
      // 0 asks for all departments.
      depart_id: (_, wanted, { depart_ids }) => same(wanted, 0) || depart_ids.some(id => same(id, wanted)),
    },
    more: ({ depart_ids }) => {
      const depart_list = named(depart_ids).map(({ id, name }) => ({ id, name }))
      return { depart_list, depart_name: depart_list.map(({ name }) => name).join('、') }
    },
    defaults: { is_cus_def: 0, avatar: '', depart_ids: [] },
    // An edit may omit the customer, so the row's own is used. It is stored as a number because
    // `contactsOf` compares strictly.
    check(sent, _, row) {
      const customer = Number(sent.custome_id ?? row?.custome_id)
      if (!customerOf(world, customer)) throw new Refusal('客户不存在')
      sent.custome_id = customer
      // The sent values override the row's, so the customer gets the new name and number.
      if (row?.is_cus_def) setDefault(world, { ...row, ...sent })
      if (!contactsOf(world, customer).length) sent.is_cus_def = 1
    },
    paths: { delete: 'api/repair_app/repair_customer/del_customer_contact' },
  })
  // Kept because the handler below takes the same path and still needs the general deletion.
  const remove = family['api/repair_app/repair_customer/del_customer_contact']!
  return {
    ...family,
    [`${path}/set_default`]({ id, customer_id }: { id: number; customer_id: number }) {
      const chosen = contactsOf(world, customer_id).find(one => same(one.id, id))
      if (!chosen) throw new Refusal('联系人不存在或已被删除')
      setDefault(world, chosen)
      return new Success('设置成功')
    },
    'api/repair_app/repair_customer/del_customer_contact'({ contact_id }: { contact_id: number }, member) {
      // Looked up before the deletion, while the row can still be found.
      const gone = rows.find(({ id }) => same(id, contact_id))
      const answer = remove({ id: contact_id } as never, member)
      // The oldest remaining contact takes over: if customer 1 has 13, 12, 11 and 10, deleting
      // default 10 promotes 11. If none remains, the customer keeps the old name and number.
      const [next] = gone?.is_cus_def ? contactsOf(world, gone.custome_id).toReversed() : []
      if (next) setDefault(world, next)
      return answer
    },
  }
}
