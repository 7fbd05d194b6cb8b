/*
 * Sets up the form for adding or editing a machine on top of `useFieldForm`. Loading fetches the
 * field definitions together with either the saved machine or a new code and the given customer,
 * and turns ids into rows with names that the pickers can show. On the way out, the `encode`
 * functions turn such answers back into the server's keys. An `id` decides throughout whether this
 * is an edit.
 */
import { customer_depart_list, customer_detail } from '@/api/endpoints/customer'
import {
  type Machine,
  equip_detail,
  get_equip_code,
  get_equip_self_fields,
  get_xj_list,
  type LinkedArticle,
  type Pair,
  xj_template_list,
} from '@/api/endpoints/equipment'
import type { Answers, FieldDef, MediaItem } from '@/api/fields'
import type { Id } from '@/api/id'
import { ask, askRequired } from '@/ui/ask'
import { answersOf, filesOf } from '@/ui/forms/answers'
import { isRequired } from '@/ui/forms/definition'
import { missingMessage } from '@/ui/forms/errors'
import { useFieldForm } from '@/ui/forms/form'
import { type Named, nodesOf, rowWith } from '@/ui/lists/tree'

/** The answers that the app reads or draws itself. */
export interface MachineAnswers {
  name: string
  equipment_code: string
  custome_name: Named
  depart_name: Named
  e_cate_id: Named
  fee_standard: Pair[]
  more: Pair[]
  imgs: MediaItem[]
  batch_code: string
  param: string
  buy_time: string
  sanbao_time: string
  tixing_time: string
  lat: string
  lng: string
  product_id: Named
  /** The values that came from the linked product. */
  filled: Answers
  /** Its plan (维修计划), and the template of its inspections (验收计划). */
  xunjian_id: Named
  xunjian_template_id: Named
  /**
   * Holds articles with their titles, to show them; `bodyOf` sends only the ids.
   */
  knowledge_ids: Pick<LinkedArticle, 'id' | 'title'>[]
}

/** Loads the public plans (`jh_type` 1) that are under way. */
export async function loadPlans() {
  const { data, ...reply } = await get_xj_list({ data: { status: 1, jh_type: 1 } })
  return { ...reply, data: (data?.list ?? []) as Named[] }
}
/** Loads the templates of inspections. */
export async function loadTemplates() {
  // Asks for up to 1000 templates as a single page, and renames `template_name` to `name`, so that
  // templates can be listed and looked up like other named rows.
  const { data, ...reply } = await xj_template_list({ page: 1, pageSize: 1000 })
  return { ...reply, data: (data?.list ?? []).map(({ id, template_name }): Named => ({ id, name: template_name })) }
}

/**
 * Turns prices into numbers and keeps those above 0. '12.5' becomes 12.5, while '' becomes 0 and
 * 'abc' becomes NaN, and both rows are dropped.
 */
const priceRows = (prices: Pair[] = []) =>
  prices.map(({ title, content }) => ({ title, content: Number(content) })).filter(({ content }) => content > 0)

interface FormContext {
  /** The machine to edit. */
  id?: string
  /** The customer of a new machine. */
  customer_id?: string
  /**
   * Has an effect only together with `customer_id`, since departments are looked up within a
   * customer.
   */
  depart_id?: string
}

/** The form to add a machine or, with `id`, to edit one. */
export function useMachineForm({ id, customer_id, depart_id }: FormContext) {
  return useFieldForm<MachineAnswers>(['machine', id, customer_id, depart_id], {
    async load() {
      // The requests don't depend on each other and run at once. A new code is asked for only when
      // adding, and the customer only if one was given.
      const [definitions, machine, equipment_code, customer] = await Promise.all([
        askRequired(get_equip_self_fields()),
        id ? askRequired(equip_detail({ id })) : undefined,
        id ? undefined : ask(get_equip_code(), 'silent'),
        customer_id ? askRequired(customer_detail({ id: customer_id })) : undefined,
      ])
      // When editing, the printed code isn't a field of the form. `loadAnswers` still puts it
      // among the answers, from where `bodyOf` sends it back.
      const fields = definitions.list.filter(({ fieldName }) => !id || fieldName !== 'batch_code')
      if (machine) return { fields, saved: await loadAnswers(machine, fields) }
      // Has to wait for the customer, whose id is needed to load the departments.
      const depart_name = await departmentOf(customer?.id, depart_id)
      const custome_name = customer && { id: customer.id, name: customer.name }
      return { fields, saved: { equipment_code, custome_name, depart_name }, isNew: true }
    },
    defaults: 'choice',
    children: id ? 'verb' : 'name',
    joinChoices: true,
    encode: {
      // One answer fills two keys. Without a customer, neither is sent.
      custome_name: customer => (customer ? { custome_name: customer.name, custome_id: customer.id } : {}),
      fee_standard: prices => ({ fee_standard: priceRows(prices) }),
      // An existing machine also sends an empty list, so that removing the last picture takes
      // effect. A new one without pictures leaves the key out.
      imgs: pictures => (id || pictures?.length ? { imgs: filesOf(pictures).map(({ url }) => url) } : {}),
    },
    checks: {
      // Counts only the rows that would be sent, so a required price list with nothing but empty
      // or zero prices is still missing.
      fee_standard: (prices, field) =>
        isRequired(field) && !priceRows(prices).length ? missingMessage(field) : undefined,
    },
  })
}

/** Returns a machine's answers, with the names for its ids. */
async function loadAnswers(machine: Machine, fields: FieldDef[]) {
  const { xunjian_id, xunjian_template_id, custome_id, e_cate_id, knowledge_list } = machine
  // The machine has only ids for these three, so the lists with their names are loaded side by
  // side. An id of 0, '0' or '' means none, and its list isn't requested.
  const [department, plan, template] = await Promise.all([
    departmentOf(custome_id, machine.department_id),
    Number(xunjian_id) ? ask(loadPlans(), 'silent') : undefined,
    Number(xunjian_template_id) ? ask(loadTemplates(), 'silent') : undefined,
  ])
  // These aren't left to the field definitions: they are copied from the machine whether or not a
  // field exists for them, and override what `answersOf` returned under the same names.
  const { lat, lng, tixing_time, batch_code } = machine
  return {
    ...answersOf(fields, machine),
    lat,
    lng,
    tixing_time,
    batch_code,
    knowledge_ids: knowledge_list ?? [],
    custome_name: Number(custome_id)
      ? { id: custome_id, name: machine.custome_name ?? machine.custom_name }
      : undefined,
    depart_name: department,
    e_cate_id: Number(e_cate_id) ? { id: e_cate_id, name: machine.cate_name } : undefined,
    xunjian_id: Number(xunjian_id) ? rowWith(xunjian_id!, plan) : undefined,
    xunjian_template_id: Number(xunjian_template_id) ? rowWith(xunjian_template_id!, template) : undefined,
  }
}

/**
 * Finds a customer's department by its id. Without a customer, or with an id of 0 or '', it
 * returns undefined and requests nothing.
 */
async function departmentOf(customer_id?: Id, id?: Id) {
  if (!customer_id || !Number(id)) return
  // If no tree comes back, the search goes on with an empty one, so a failed request here doesn't
  // keep the form from loading.
  const tree = (await ask(customer_depart_list({ customer_id }), 'silent')) ?? []
  // Departments can be nested, so the tree is flattened first. The id is converted because it may
  // be a text, such as '8' for 8.
  return rowWith(
    Number(id),
    nodesOf(tree as Named[]).map(({ row }) => row),
  )
}
