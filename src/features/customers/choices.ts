/*
 * Describes where pickers get their rows: each source has its texts and a function that fetches
 * either everything (`all`) or one page for a keyword (`page`). Sources that depend on a customer
 * are functions of its id, so a new one is made for each customer. `withAddButton` can wrap a
 * source to offer a form for a missing row.
 */
import { contract_client } from '@/api/endpoints/contract'
import type { Contact, Department } from '@/api/endpoints/customer'
import { get_equip_list_nex, type MachineRow } from '@/api/endpoints/equipment'
import { department_index, receipt_customerOrganization } from '@/api/endpoints/order'
import { get_contact_list } from '@/api/endpoints/repair_man'
import type { Id } from '@/api/id'
import { can } from '@/api/rights'
import { open } from '@/navigation/stack'
import type { Named } from '@/ui/lists/tree'
import { readablePhone } from '@/ui/phone'
import type { Source } from '@/ui/pickers/pick'

interface LetteredCustomer {
  id: number
  name: string
  header: string
}

/** All customers, grouped by first letter. */
export const customersByLetter: Source<LetteredCustomer> = {
  title: '选择客户',
  placeholder: '请输入客户名称/手机号/客户地址搜索',
  letter: ({ header }) => header,
  pageSize: Infinity,
  // The whole list comes in one reply, so the page number is ignored and the page size is
  // infinite.
  async page(_, keywords) {
    const { data, ...reply } = await receipt_customerOrganization({ keywords })
    // Flattens the groups and copies each group's header to its rows, where `letter` reads it. A
    // group 'A' with two customers becomes two rows with the header 'A'; missing data becomes an
    // empty list.
    return { ...reply, data: (data ?? []).flatMap(({ header, cur_list }) => cur_list.map(row => ({ ...row, header }))) }
  },
}

/** The address of a customer, to tell apart customers of the same name. */
export const customerAddress = ({ address, detail }: Named & { address?: string; detail?: string }) =>
  [address, detail].join('')

/** Customers found by the server, the newest first. */
export const customersByName: Source = {
  title: '选择客户',
  placeholder: '输入名称搜索',
  note: customerAddress,
  pageSize: 10,
  // The size repeats the source's `pageSize`, so change both together.
  page: (page, name) => contract_client({ data: { page, pageSize: 10, name } }),
}

export const departmentsOf = (customer_id: Id): Source<Department> => ({
  title: '选择部门',
  placeholder: '请输入部门名称',
  all: () => department_index({ customer_id }),
})

/** The contacts of a customer, or of one of its departments. */
export const contactsOf = (custome_id: Id, depart_id?: Id): Source<Contact> => ({
  title: '选择联系人',
  placeholder: '请输入联系人名称搜索',
  note: ({ mobile }) => readablePhone(mobile),
  pageSize: 20,
  page: (page, keyword) => get_contact_list({ custome_id, depart_id, page, pageSize: 20, keyword }),
})

export const machinesOf = (customer_id: Id): Source<MachineRow> => ({
  title: '选择维修项目',
  placeholder: '请输入维修项目名称',
  pageSize: 10,
  note: ({ equipment_code }) => equipment_code,
  page: (page, keyword) => get_equip_list_nex({ data: { customer_id, page, pageSize: 10, keyword } }),
})

/**
 * Each key serves twice: as the module whose right to add is checked, and to find the form to
 * open.
 */
const forms = {
  repair_customer: 'pages/application/customer/customer_form',
  cus_depart: 'pages/application/customer/add_depart',
} as const

/** Lets the user add a missing row to the source, if allowed. */
export const withAddButton = <Row extends Named>(
  source: Source<Row>,
  module: keyof typeof forms,
  customer_id?: Id,
): Source<Row> => (can(module, 'add') ? { ...source, add: () => open(forms[module], { customer_id }) } : source)
