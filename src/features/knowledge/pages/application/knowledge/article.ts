/*
 * Translates a knowledge article between the server's shape and the form's. `draftOf` turns the
 * server's lists, paired ids and names, and single video address into references and media items,
 * and `bodyOf` turns them back into id lists, comma-joined names and plain addresses. Whether an
 * article is passed decides in both directions between editing and adding, and so whether empty
 * values are sent.
 */
import type { Article, ArticleBody } from '@/api/endpoints/knowledge'
import type { FileItem, MediaItem } from '@/api/fields'
import { is } from '@/api/flags'
import type { Reference } from '@/api/id'
import { filesOf } from '@/ui/forms/answers'
import { getFileName } from '@/ui/media/files'

/** An article in the form. */
interface Draft {
  title: string
  category?: Reference
  content?: string
  is_push?: 0 | 1
  /** Whether it is open to the customers, machines and order types below; undefined until chosen. */
  is_open?: boolean
  customers: Reference[]
  equips: Reference[]
  /** Order types. */
  types: Reference[]
  video: MediaItem[]
  files: FileItem[]
}

/**
 * Without an article, `is_open` and `category` stay undefined, so the form can tell that nothing
 * is chosen yet. Order types come as two parallel lists matched by index; a type without a name at
 * its index gets ''.
 */
export function draftOf(article?: Article): Draft {
  if (!article) return { title: '', customers: [], equips: [], types: [], video: [], files: [] }
  const { title, cate_id, cate_name, content, video, gdlx_ids, gdlx_names } = article
  return {
    title,
    content,
    category: cate_id ? { id: cate_id, name: cate_name } : undefined,
    is_open: is(article.is_open, 1),
    customers: (article.custome_list ?? []).map(({ custome_id: id, custome_name: name }) => ({ id, name })),
    equips: (article.equip_list ?? []).map(({ equip_id: id, equip_name: name }) => ({ id, name })),
    types: (gdlx_ids ?? []).map((id, index) => ({ id, name: gdlx_names?.[index] ?? '' })),
    video: video ? [{ url: video, uuid: 'video' }] : [],
    files: filesOf(article.fujian).map(({ url }) => ({ url, name: getFileName(url) })),
  }
}

const idsOf = (rows: Reference[]) => rows.map(({ id }) => id)
const namesOf = (rows: Reference[]) => rows.map(({ name }) => name).join(',')

/** Returns the data to send. Articles that aren't open keep the customers, machines and order types. */
export function bodyOf({ title, category, content, ...draft }: Draft, article?: Article): ArticleBody {
  // An existing article sends empty lists too, so that clearing the customers takes effect. For a
  // new one, `customers.length` is 0, and spreading 0 adds no keys. `category` must be set by now,
  // since its id is read without a check.
  const { customers, equips, types } = draft
  return {
    id: article?.id,
    title,
    cate_id: category!.id,
    cate_name: category!.name,
    content,
    is_push: draft.is_push,
    is_open: draft.is_open,
    ...((article || customers.length) && { custome_ids: idsOf(customers), customer_names: namesOf(customers) }),
    ...((article || equips.length) && { equip_ids: idsOf(equips), equip_names: namesOf(equips) }),
    ...((article || types.length) && { gdlx_ids: idsOf(types), gdlx_names: namesOf(types) }),
    video: draft.video[0]?.url ?? '',
    fujian: draft.files.map(({ url }) => url).join() || (article ? '' : undefined),
  }
}
