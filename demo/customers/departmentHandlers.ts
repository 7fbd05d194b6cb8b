/*
 * Builds the request handlers for the departments of customers, which are stored as a flat list
 * linked by `parent_id` and sent as a tree. Requests for the tree first filter by customer and
 * permission, then nest the rows, then search them. Saves go through `check`, which keeps each
 * parent within the same customer and free of loops; the recursive functions here would not end
 * otherwise. It also updates the contacts, machines and orders that refer to the department.
 */
import type { Department } from '../../src/api/endpoints/customer'
import { customerOf, maySeeCustomer } from './customers.ts'
import { contacts } from './contacts.ts'
import { departmentFields } from './customerFields.ts'
import { departments, emptyDepartment, type StoredDepartment } from './departments.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { table } from '../tables.ts'
import { machines } from '../machines/machines.ts'
import { listOf, same } from '../tools.ts'
import type { Member, World } from '../world.ts'

/**
 * Without a customer, the departments of all customers are returned, so callers must still check
 * permissions.
 */
const ofCustomer = (world: World, customer: unknown) =>
  departments(world).filter(({ customer_id }) => !customer || same(customer_id, customer))

/** The ids of a department's parents, from the top. */
function pathOf(all: StoredDepartment[], { parent_id }: StoredDepartment): number[] {
  // Top departments have the parent 0, which no department has as its id, and this ends the
  // recursion. With 3 under 2 under 1, department 3 gives [1, 2]; its own id is not included.
  const above = all.find(({ id }) => id === parent_id)
  return above ? [...pathOf(all, above), above.id] : []
}

/**
 * Starts from the rows with parent 0 and works down. A department whose parent is not in `all` is
 * never reached, so the list must hold complete branches.
 */
function treeOf(all: StoredDepartment[], above?: StoredDepartment): Department[] {
  return all
    .filter(({ parent_id }) => parent_id === (above?.id ?? 0))
    .map(one => {
      // Leaves receive no `children` key at all: spreading the 0 of an empty list adds nothing.
      const children = treeOf(all, one)
      return {
        id: one.id,
        name: one.name,
        parent_name: above?.name ?? '',
        floor: pathOf(all, one).join('-'),
        ...(children.length && { children }),
      }
    })
}

/** Departments whose names contain a text, with their parents. */
const matching = (tree: Department[], text: string): Department[] =>
  tree.flatMap(one => {
    // A department stays if it or anything below it matches. Searching for 设备 keeps 后勤保障部 as the
    // way to 设备科 and drops 保洁班. 设备科 matches itself but has no matching children, so its original
    // children 锅炉班 and 空调班 remain.
    const children = matching(one.children ?? [], text)
    if (!one.name.includes(text) && !children.length) return []
    return { ...one, ...(children.length && { children }) }
  })

export function departmentHandlers(world: World): Handlers {
  const rows = departments(world)
  const path = 'api/government/department'
  const tree = ({ customer_id, keyword = '' }: { customer_id?: number; keyword?: string }, member: Member) =>
    matching(
      treeOf(ofCustomer(world, customer_id).filter(one => maySeeCustomer(world, member, one.customer_id))),
      keyword,
    )
  // The link can be stored on either side, in the department's `contact_ids` or in the contact's
  // `depart_ids`, and one of them is enough.
  const peopleOf = ({ id, contact_ids }: StoredDepartment) =>
    contacts(world).filter(one => contact_ids.includes(one.id) || one.depart_ids.some(depart => same(depart, id)))

  return {
    ...table(world, path, {
      rows,
      module: 'cus_depart',
      // For a dealer, a department whose customer no longer exists is hidden.
      isVisible: ({ customer_id }, member) => maySeeCustomer(world, member, customer_id),
      fields: departmentFields,
      defaults: { ...emptyDepartment, parent_id: 0, contact_ids: [] },
      more(row) {
        const people = peopleOf(row).map(({ id, name, mobile }) => ({ id, name, mobile }))
        // The latest come first, the department's main contact last.
        const { name: contact = '', mobile = '' } = people.at(-1) ?? {}
        return {
          floor: pathOf(rows, row),
          parent_depart_name: rows.find(({ id }) => id === row.parent_id)?.name ?? '',
          customer_name: customerOf(world, row.customer_id)?.name ?? '',
          contact,
          mobile,
          contact_list: people,
          qrcode: `${FILES}department/${row.id}.svg`,
        }
      },
      check(sent, _, row) {
        // An edit may leave out the customer, which then comes from the stored row. On an add
        // without one, the number is NaN and the next line refuses it.
        const customer_id = Number(sent.customer_id ?? row?.customer_id)
        if (!customerOf(world, customer_id)) throw new Refusal('客户不存在')
        sent.customer_id = customer_id
        if (sent.parent_id) {
          // Searches only the same customer's departments, so a parent from another customer
          // counts as missing.
          const parent = ofCustomer(world, customer_id).find(({ id }) => same(id, sent.parent_id))
          if (!parent) throw new Refusal('上级部门不存在')
          // Prevents loops. If 3 lies under 2 under 1, moving 1 below 3 compares it with [3, 1, 2]
          // and is refused, as is choosing the department itself.
          if (row && [parent.id, ...pathOf(rows, parent)].includes(row.id))
            throw new Refusal('上级部门不能是本部门或其下级部门')
          sent.parent_id = parent.id
        } else if ('parent_id' in sent) sent.parent_id = 0
        // If no contact is left, the app sends an empty `contact_id` instead of `contact_ids`.
        if ('contact_ids' in sent || 'contact_id' in sent) {
          // Numbers are needed because `peopleOf` looks the ids up with `includes`.
          sent.contact_ids = listOf(sent.contact_ids).map(Number)
          // Also clears the link on the contacts' side, or `peopleOf` would still list a person
          // taken off the form. A new department has no such links yet.
          if (row) removeContacts(row.id, sent.contact_ids)
        }
        // Machines and orders hold a copy of the department's name.
        if (row && sent.name) rename(row.id, sent.name)
        // Neither is stored: `floor` is worked out from the parents, and `contact_id` has served
        // its purpose in the test above, so this must come after it.
        for (const name of ['contact_id', 'floor']) Reflect.deleteProperty(sent, name)
      },
      // Looking at direct children is enough, since anything deeper hangs on one of them.
      inUse: ({ id }) => rows.some(({ parent_id }) => parent_id === id) && '请先删除下级部门',
    }),
    [`${path}/index`]: tree,
    [`${path}/get_depart_cate`]: tree,
    [`${path}_field/index`]: () => ({ list: departmentFields }),
  }

  function rename(id: number, depart_name: string) {
    for (const machine of machines(world)) if (machine.department_id === id) machine.depart_name = depart_name
    for (const order of world.orders) if (order.depart_id === id) order.depart_name = depart_name
  }

  /** Removes all contacts but `staying` from a department. */
  function removeContacts(department: number, staying: number[]) {
    for (const one of contacts(world))
      if (!staying.includes(one.id)) one.depart_ids = one.depart_ids.filter(id => !same(id, department))
  }
}
