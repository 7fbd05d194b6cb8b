/** Company settings with the service phones. */
import { get } from '@/api/request'

interface CompanyOptions {
  fuwu_mobiles?: { title: string; mobile: string }[]
  mobile?: string
}

export const get_optionIndex = get<CompanyOptions, { merchant_id?: number }>('api/set/merchant_set/index')
