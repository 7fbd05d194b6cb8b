import { contract_client } from '@/api/endpoints/contract'
import { customerAddress } from '@/features/customers/choices'
import type { Source } from '@/ui/pickers/pick'

/** Customers, to link them to a point or to choose their departments and machines. */
export const customerSource = (title: string, placeholder: string): Source => ({
  title,
  placeholder,
  note: customerAddress,
  pageSize: 20,
  page: (page, keyword) => contract_client({ data: { keyword, page, pageSize: 20 } }),
})
