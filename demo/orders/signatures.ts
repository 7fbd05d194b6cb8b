import type { Id } from '../../src/api/id'
import { findOrder } from './orderLists.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { perWorld } from '../tools.ts'
import type { World } from '../world.ts'

const requestTimes = perWorld(() => new Map<string, number>())

/** Customers sign on their own phones, a moment after they were asked to. */
export function signatureHandlers(world: World): Handlers {
  /** Identifies a signature, as the two requests have slightly different parameters. */
  const keyOf = ({ order_id, fieldName }: Params) => `${order_id}/${fieldName}`
  return {
    'api/repair/repair_order/push_order_sign'(asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      requestTimes(world).set(keyOf(asked), Date.now())
      return new Success('请客户扫码签名', { is_push: 0, url: `${FILES}sign/${asked.order_id}.svg` })
    },
    'api/repair/repair_order/get_repair_order_sign_img'(asked: Params & { order_id: Id }, member) {
      findOrder(world, member, asked.order_id)
      const since = requestTimes(world).get(keyOf(asked))
      if (!since || Date.now() - since < 3000) throw new Refusal('客户尚未签名，请稍后刷新')
      return { sign_img_data: `${FILES}sign/${asked.order_id}.svg` }
    },
  }
}
