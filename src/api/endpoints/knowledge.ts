/** Knowledge articles and their categories. */
import { get, post } from '@/api/request'

export const knowledge_list = post('api/knowledge/index/index')
export const knowledge_detail = get('api/knowledge/index/detail')
export const knowledge_add = post('api/knowledge/index/add_post')
export const knowledge_edit = post('api/knowledge/index/edit_post')
export const knowledge_del = post('api/knowledge/index/delete')
export const knowledge_cate_list = get('api/repair_app/know_ledge/cate_list')
export const get_cate_list = get('api/repair_app/know_ledge/get_cate_list')
export const add_cate = post('api/knowledge/KnowledgeCategory/add_post')
export const edit_cate = post('api/knowledge/KnowledgeCategory/edit_post')
export const del_cate = post('api/knowledge/KnowledgeCategory/delete')
export const check_audit = post('api/knowledge/index/check_audit')
export const cate_list_all = post('api/knowledge/KnowledgeCategory/index')
