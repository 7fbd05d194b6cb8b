import { contract_client } from '@/api/endpoints/contract'
import type { Source } from '@/ui/pickers/pick'

/** Customers, to be linked to a point or to find there what belongs to them. */
export const customersTo = (title: string, placeholder: string): Source => ({
  title,
  placeholder,
  pageSize: 20,
  page: (page, keyword) => contract_client({ data: { keyword, page, pageSize: 20 } }),
})
