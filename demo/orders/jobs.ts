/*
 * Lists one possible job for each fault of each machine of the first customers, filled in like the
 * fields of a new order. The list is built once on loading, and `jobsAt` narrows it by step and
 * type.
 */
import { firstCustomers, faultTypes, trades } from '../company.ts'
import { repairOf, type StepId, stepsOf } from './orderTypes.ts'

/** All faults of the customers' machines, as values for new orders. */
export const jobs = firstCustomers.flatMap(customer =>
  customer.machines.flatMap(machine => {
    const { id: type, name: gdlx_name } = repairOf(machine.trade)
    const { department } = machine
    // Each trade, and each fault type used in `trades`, has to appear in `faultTypes`, or loading
    // fails.
    const types = faultTypes.find(({ trade }) => trade === machine.trade)!.children
    return trades[machine.trade].faults.map(([trouble_des, gzlx_name]) => ({
      type,
      gdlx_name,
      trouble_des,
      gzlx_name,
      network_id: customer.network_id,
      gzlx_id: [types.find(({ name }) => name === gzlx_name)!.id],
      equip_id: machine.id,
      equip_name: machine.name,
      equip_code: machine.code,
      custome_id: customer.id,
      custome_name: customer.name,
      contact: customer.contact,
      mobile: customer.mobile,
      address: customer.region,
      detail: customer.detail,
      lat: customer.lat,
      lng: customer.lng,
      depart_id: department?.id ?? 0,
      depart_name: department?.name ?? '',
    }))
  }),
)

/**
 * Results can be kept for good because `jobs` is not changed after loading.
 */
const cache = new Map<string, typeof jobs>()

/** The jobs whose order types have this step. */
export function jobsAt(step: StepId | '', type?: number) {
  // An empty step or a missing type sets no limit; step `ljjd` with type 2 gives the key `ljjd 2`.
  const key = `${step} ${type}`
  if (!cache.has(key))
    cache.set(
      key,
      jobs.filter(job => (!step || stepsOf(job).includes(step)) && (!type || job.type === type)),
    )
  // Callers share this array, so they must not change it.
  return cache.get(key)!
}
