/** Company settings with the service phones. */
import { get } from '@/common/request'

export const get_optionIndex = get('api/set/merchant_set/index')
