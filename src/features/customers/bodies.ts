/** Builds the requests of the forms for customers and their records. */
import type { Contact, Department } from '@/api/endpoints/customer'
import type { Answers, FieldDef, FileItem, MediaItem, StoredFile } from '@/api/fields'
import type { Id } from '@/api/id'
import type { Flag } from '@/api/stored'
import { filesOf } from '@/ui/forms/answers'
import type { Shape } from '@/ui/forms/build'
import type { Named } from '@/ui/lists/tree'
import { encodePeriod, type Period } from './period'

type Body = Record<string, unknown>

const idsOf = (rows: Named[] = []) => rows.map(({ id }) => id)
/** Joins file addresses, which the server keeps as one text. */
const joinUrls = (files?: StoredFile[]) =>
  filesOf(files)
    .map(({ url }) => url)
    .join(',')
const subsetOf = (answers: Answers, ...names: string[]) =>
  Object.fromEntries(names.filter(name => answers[name] !== undefined).map(name => [name, answers[name]]))

export interface ContactAnswers {
  depart_ids: Department[]
  avatar: MediaItem[]
}

export const contactShape: Shape<ContactAnswers> = {
  always: ['depart_ids', 'avatar'],
  encode: {
    depart_ids: departments => ({ depart_ids: idsOf(departments) }),
    avatar: pictures => ({ avatar: joinUrls(pictures) }),
  },
}
export const contactBody = (built: Body, custome_id: Id) => ({ ...built, custome_id })

export interface DepartmentAnswers {
  address: string
  parent_id: Department
  contact_id: Pick<Contact, 'id' | 'name'>[]
  expire_time: string
}

/** Returns the ids from the top level down to the parent department. */
const pathTo = ({ floor = '', id }: Department): Id[] => [...floor.split('-').filter(Boolean), id]

export const departmentShape: Shape<DepartmentAnswers> = {
  sendCleared: true,
  encode: {
    parent_id: parent => (parent ? { parent_id: parent.id } : {}),
    // An emptied list is sent under the field's own key.
    contact_id: (contacts = []) => (contacts.length ? { contact_ids: idsOf(contacts) } : { contact_id: [] }),
  },
}
export const departmentBody = (built: Body, answers: Answers & Partial<DepartmentAnswers>, customer_id: Id) => ({
  ...built,
  customer_id,
  floor: answers.parent_id ? pathTo(answers.parent_id) : [],
  ...subsetOf(answers, 'lat', 'lng', 'bind_contact_id'),
  expire_time: answers.expire_time ?? '',
})

/** The data of a customer besides the company's fields. */
export interface CustomerExtras {
  dealer?: Named
  tags: Named[]
  types: Named[]
  /** With `is_all_data`, the user can see all customers. */
  users: (Named & { is_all_data?: Flag })[]
  period: Period
}

export function customerBody(built: Body, answers: Answers, extras: CustomerExtras) {
  const { dealer, tags, types, users, period } = extras
  return {
    ...built,
    ...('address' in built && subsetOf(answers, 'detail', 'lat', 'lng')),
    network_id: dealer?.id ?? '',
    more: answers.more ?? [],
    tags_list: idsOf(tags),
    user_list: idsOf(users),
    repair_gdlx_id: idsOf(types).join(),
    ...subsetOf(answers, 'tixing_time'),
    ...encodePeriod(period),
  }
}

/**
 * Checks that the reminder comes before the day of expiry, or on it with `allowsLastDay`. Without that day nothing is
 * checked: the company may have removed its field from the form.
 */
export function reminderError({ expire_time }: Body, { tixing_time }: { tixing_time?: string }, allowsLastDay = false) {
  if (!expire_time || !tixing_time) return
  const end = String(expire_time)
  const isLate = allowsLastDay ? tixing_time > end : tixing_time >= end
  return isLate ? '到期前提醒时间不能大于到期时间' : undefined
}

/** Fields that the company's lists may contain, but for which the forms of contracts and follow-ups have no control. */
const withoutControl = ['custome_id', 'select_goods_list', 'depart_id', 'equipment_id']
export const hasControl = ({ fieldName, fieldType }: FieldDef) =>
  fieldType !== 'select' || !withoutControl.includes(fieldName)

export interface ContractAnswers {
  customer_id: Named
  fujian_link: FileItem[]
  expire_time: string
  tixing_time: string
}

export const contractShape: Shape<ContractAnswers> = {
  joinChoices: true,
  always: ['fujian_link'],
  encode: {
    fujian_link: files => ({ fujian_link: joinUrls(files) }),
  },
}
export const contractBody = (built: Body, { expire_time, tixing_time }: Answers & Partial<ContractAnswers>) => ({
  ...built,
  tixing_time: (expire_time && tixing_time) || '',
})

export interface FollowUpAnswers {
  customer_id: Named
  equip_id: Named
}

export const followUpShape: Shape<FollowUpAnswers> = {
  joinChoices: true,
}
