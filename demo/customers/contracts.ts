import type { Contract } from '../../src/api/endpoints/contract'
import { clients } from './clients.ts'
import { contractFields } from './customerFields.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { onDay, table } from '../tables.ts'
import { keeps, same } from '../tools.ts'
import type { World } from '../world.ts'

type KeptContract = Omit<Contract, 'cus_name'>

const kinds = ['年度维保合同', '电梯保养协议', '锅炉检修合同', '冷却塔清洗服务合同']

/** Every fourth customer has one, and some of them end soon. */
const contracts = keeps((world): KeptContract[] =>
  clients(world)
    .filter(({ id }) => id % 4 === 3)
    .toReversed()
    .map(({ id: customer_id }, index, { length }): KeptContract => {
      const ends = Math.round((index * 370) / length) - 12
      const fieldType = 'radio'
      return {
        id: index + 1,
        customer_id,
        contract_name: kinds[index % 4]!,
        contract_no: `HT2026${1001 + index}`,
        contract_money: String(6800 + ((index * 4700) % 96_000)),
        create_time: world.at(ends - 365, 14),
        expire_time: world.at(ends).slice(0, 10),
        tixing_time: world.at(ends - 30).slice(0, 10),
        remark: '',
        fujian_link: index % 3 ? '' : `${FILES}pdf/HT2026${1001 + index}.pdf`,
        self_field_list: [
          { fieldName: 'leixing', name: '合同类型', fieldType, field_value: '年度维保', is_array: false },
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
    filters: {
      customer_id: same,
      create_time: onDay,
      expire_time: onDay,
      contract_no: (value: string, wanted: string) => value.includes(wanted),
    },
    more: ({ customer_id }) => ({ cus_name: clients(world).find(({ id }) => id === customer_id)?.name ?? '' }),
    fresh: { fujian_link: '', expire_time: '0000-00-00', tixing_time: '0000-00-00' },
    check(sent, _, row) {
      const customer_id = Number(sent.customer_id ?? row?.customer_id)
      if (!clients(world).some(({ id }) => id === customer_id)) throw new Refusal('客户不存在')
      sent.customer_id = customer_id
      if (sent.expire_time && sent.tixing_time && sent.tixing_time > sent.expire_time)
        throw new Refusal('提醒时间不能晚于到期时间')
    },
  })
}
