/*
 * Creates maintenance contracts for the customers tagged 年保客户 and serves them through `table`.
 * Dates come from the customer, and names from the trades of its machines. The handlers show a
 * contract only to members who may see its customer, and refuse unknown customers and reminders
 * later than the expiry.
 */
import type { Contract } from '../../src/api/endpoints/contract'
import { firstCustomers, type Trade } from '../company.ts'
import { customerOf, customers, maySeeCustomer, tagNames } from './customers.ts'
import { contractFields } from './customerFields.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { includesText, onDay, table } from '../tables.ts'
import { addMinutes, perWorld, same } from '../tools.ts'
import type { World } from '../world.ts'

/**
 * The customer's name is not stored but looked up for each answer, so contracts show a new name
 * after a customer is renamed.
 */
type StoredContract = Omit<Contract, 'cus_name'>

/** In minutes. */
const YEAR = 365 * 1440

const ofTrade: Record<Trade, string> = { 空调: '中央空调维保合同', 电梯: '电梯保养协议', 锅炉: '锅炉检修合同' }
/** For customers without a trade. */
const general = ['年度维保合同', '设备巡检服务合同', '应急维修服务协议']

/** The endings of a contract's file names: one file, two, or (every third contract) none. */
const attached = [[''], ['', '_2']]

/**
 * `index` is the contract's position, not the customer's. Customer 1 has two machines each for 空调
 * and 电梯, so four names to choose from: index 2 gives 电梯保养协议, and so does index 6, as 6 % 4 is 2.
 */
function nameOf(customer_id: number, index: number) {
  const machines = firstCustomers.find(({ id }) => id === customer_id)?.machines ?? []
  // A trade appears once per machine, which does not matter for the choice. The fallback keeps the
  // list from being empty, so the remainder below is always a valid position.
  const names = machines.length ? machines.map(({ trade }) => ofTrade[trade]) : general
  return names[index % names.length]
}

/** Contracts of customers with yearly maintenance. Some expire soon. */
export const contracts = perWorld((world): StoredContract[] =>
  customers(world)
    .filter(customer => tagNames(world, customer).includes('年保客户'))
    .toReversed()
    .map(({ id: customer_id, expire_time, tixing_time }, index): StoredContract => {
      // Ids count up from the last tagged customer, and the final reversal puts the highest id
      // first. The amount wraps at 96,000: index 1 gives 11,500, but index 21 gives 6,800 + 2,700
      // = 9,500. A contract starts 365 days before it expires, at 14:00.
      return {
        id: index + 1,
        customer_id,
        contract_name: nameOf(customer_id, index),
        contract_no: `HT2026${1001 + index}`,
        contract_money: String(6800 + ((index * 4700) % 96_000)),
        create_time: addMinutes(`${expire_time} 14:00:00`, -YEAR),
        expire_time,
        tixing_time,
        remark: '',
        fujian_link: (attached[index % 3] ?? []).map(name => `${FILES}pdf/HT2026${1001 + index}${name}.pdf`).join(),
        self_field_list: [
          { fieldName: 'leixing', name: '合同类型', fieldType: 'radio', field_value: '年度维保', is_array: false },
          { fieldName: 'cishu', name: '每年保养次数', fieldType: 'number', field_value: '4', is_array: false },
        ],
      }
    })
    .toReversed(),
)

export function contractHandlers(world: World): Handlers {
  const rows = contracts(world)
  return table(world, 'api/repair/repair_customer_contract', {
    rows,
    fields: contractFields,
    search: ['contract_name', 'contract_no'],
    isVisible: ({ customer_id }, member) => maySeeCustomer(world, member, customer_id),
    filters: {
      customer_id: same,
      create_time: onDay,
      expire_time: onDay,
      contract_no: includesText,
    },
    more: ({ customer_id }) => ({ cus_name: customerOf(world, customer_id)?.name ?? '' }),
    defaults: { fujian_link: '', expire_time: '0000-00-00', tixing_time: '0000-00-00' },
    // An edit may leave out the customer, so the row's own is used, and the id is stored as a
    // number.
    check(sent, _, row) {
      const customer_id = Number(sent.customer_id ?? row?.customer_id)
      if (!customerOf(world, customer_id)) throw new Refusal('客户不存在')
      sent.customer_id = customer_id
      // Dates written year first compare correctly as text. A reminder on the day of expiry is
      // allowed.
      if (sent.expire_time && sent.tixing_time && sent.tixing_time > sent.expire_time)
        throw new Refusal('提醒时间不能晚于到期时间')
    },
  })
}
