/** Registers an uploaded file, which also refreshes the upload switch. */
import { post } from '@/common/request'

export const add_accset = post('api/merchant_user/user/add_accset')
