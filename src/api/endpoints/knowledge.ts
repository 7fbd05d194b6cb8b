/** Knowledge articles and their categories. */
import type { Id } from '@/api/id'
import { get, post } from '@/api/request'
import type { Flag } from '@/api/stored'

export interface KnowledgeCategory {
  id: number
  name: string
  children?: KnowledgeCategory[]
}

interface ArticleHead {
  id: number
  title: string
  author_name: string
  create_time: string
  /** The number of views. */
  hits: number
  /** 1 approved, 0 pending, -1 refused. */
  audit_status: number
}

export interface ArticleRow extends ArticleHead {
  audit_status_text: string
}

export interface Article extends ArticleHead {
  author_id: number
  author_avatar?: string
  cate_id: number
  cate_name: string
  /** HTML. */
  content?: string
  /** 1: open, for the customers, machines and order types below. */
  is_open: Flag
  custome_list?: { custome_id: number; custome_name: string }[]
  equip_list?: { equip_id: number; equip_name: string }[]
  gdlx_ids?: number[]
  gdlx_names?: string[]
  video?: string
  fujian?: string | string[]
  /** The reason for a refusal. */
  remark?: string
  is_enable_share?: Flag
  jumpurl?: string
  des?: string
}

/** An article to save; lists of names are one text. */
export interface ArticleBody {
  id?: number
  title: string
  cate_id: number
  cate_name: string
  content?: string
  is_push?: 0 | 1
  is_open?: boolean
  custome_ids?: number[]
  customer_names?: string
  equip_ids?: number[]
  equip_names?: string
  gdlx_ids?: number[]
  gdlx_names?: string
  video: string
  fujian?: string
}

interface ArticleQuery {
  page: number
  pageSize: number
  /** 0: all categories. */
  cate_id?: number
  keyword?: string
}

export const knowledge_list = post<{ list: ArticleRow[] }, ArticleQuery>('api/knowledge/index/index', { wrap: true })
export const knowledge_detail = get<Article, { id: Id }>('api/knowledge/index/detail')
export const knowledge_add = post<unknown, ArticleBody>('api/knowledge/index/add_post', { wrap: true })
export const knowledge_edit = post<unknown, { id: Id; data: ArticleBody }>('api/knowledge/index/edit_post')
export const knowledge_del = post<unknown, { id: Id }>('api/knowledge/index/delete')
export const knowledge_cate_list = get('api/repair_app/know_ledge/cate_list')
export const get_cate_list = get('api/repair_app/know_ledge/get_cate_list')
export const check_audit = post<unknown, { id: number; data: { remark: string; audit_status: 1 | -1 } }>(
  'api/knowledge/index/check_audit',
)
export const cate_list_all = post<{ list: KnowledgeCategory[] }, { page?: number; pageSize?: number }>(
  'api/knowledge/KnowledgeCategory/index',
  { wrap: true },
)
// Categories of knowledge. Costs and machines have functions with the same names.
export const add_cate = post<unknown, { name: string; parent_id?: Id }>('api/knowledge/KnowledgeCategory/add_post')
export const edit_cate = post<unknown, { id: Id; name: string }>('api/knowledge/KnowledgeCategory/edit_post')
export const del_cate = post<unknown, { ids: Id[] }>('api/knowledge/KnowledgeCategory/delete')
