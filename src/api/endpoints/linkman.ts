/** Editing a contact. */
import { post } from '@/api/request'

export const editLinkman = post('api/repair/repair_customer_contact/edit_post')
