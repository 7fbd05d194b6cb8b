/** Customer tags; those of orders are in `order.ts`, their list in `order_detail.ts`. */
import { get, post } from '@/api/request'

/**
 * A customer's assigned tag holds these values under other keys, `tags_id`, `tags_name` and
 * `tags_color`, so copying between the two needs a mapping.
 */
export interface CustomerTag {
  id: number
  name: string
  color: string
}

export const tags_list = post<
  { list: CustomerTag[] },
  { data: { page: number; pageSize: number; keyword?: string; name?: string } }
>('api/repair/repair_customer_tags/index')
export const add_tags = post<unknown, Omit<CustomerTag, 'id'>>('api/repair/repair_customer_tags/add_post')
export const edit_tags = post<unknown, CustomerTag>('api/repair/repair_customer_tags/edit_post')
/**
 * A GET request that changes data, hence `writes`.
 */
export const del_tags = get<unknown, { id: number }>('api/repair/repair_customer_tags/delete', { writes: true })
