/*
 * Serves the company's notices and remembers who has read them. Sample rows feed a generic table,
 * whose options add a short text and the readers' names and pictures. The list and detail requests
 * are replaced: the list separates read from unread notices through `readers`, and the detail adds
 * the member to it, so an opened notice changes lists on the next request.
 */
import type { Notice } from '../../src/api/endpoints/notice'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal } from '../answer.ts'
import { table } from '../tables.ts'
import { pageOf, same, seededRows } from '../tools.ts'
import type { World } from '../world.ts'

/** Title, text, readers. Messages announce the first two. */
const samples: [title: string, content: string, readers: number[]][] = [
  [
    '冬季锅炉安全检查安排',
    '<p>请各班组在 <b>12 月 31 日前</b>完成辖区内全部锅炉的安全附件检查，并上传照片。</p><ul><li>安全阀</li><li>压力表</li><li>水位计</li></ul>',
    [1, 3, 4, 7, 8, 9, 10],
  ],
  ['元旦值班表已发布', '<p>1 月 1 日至 3 日值班表见附件，换班请提前一天告知调度。</p>', [1]],
  ['新到一批数字压力表', '<p>每人一只，到总库领取，旧表交回。</p>', []],
  ['客户满意度 11 月结果', '<p>平均 4.8 星，感谢大家。</p>', [1, 2, 3]],
  ['高温补贴发放说明', '<p>补贴随本月工资发放。</p>', [1, 2, 3, 4]],
]

/** By the notice's index. Names aren't URL-encoded. */
const attachments: Record<number, string> = { 1: 'photo/2.svg', 3: 'pdf/满意度96%.pdf' }

/**
 * The first sample is the newest: index 0 lies at day -1, index 4 at day -13. After the reversal
 * the rows run from oldest to newest, which is why the list request sorts by time itself.
 */
const notices = seededRows(world =>
  samples
    .map(([title, content, readers], index) => ({
      id: index + 1,
      title,
      content,
      readers,
      cate_id: 1,
      create_time: world.at(-index * 3 - 1, 9),
      imgs: index ? [] : [`${FILES}photo/7.svg`],
      video: [],
      fujian: attachments[index] ? [FILES + attachments[index]] : [],
    }))
    .toReversed(),
)

/** Opening a notice marks it as read. */
export function noticeHandlers(world: World): Handlers {
  const rows = notices(world)
  const path = 'api/repair_app/notice'
  const family = table<(typeof rows)[0]>(world, path, {
    rows,
    module: 'notice',
    defaults: { readers: [], video: [], fujian: [], cate_id: 1 },
    more: ({ content, readers }) => ({
      des: content.replace(/<[^>]*>/g, '').slice(0, 40),
      watch_log: readers.map(id => {
        // Every reader id needs an account; a reader without one would make this throw.
        const { name, avatar } = world.accounts.find(({ user }) => user.id === id)!.user
        return { user_name: name, user_avatar: avatar }
      }),
    }),
    check(sent: Partial<Notice>) {
      if (!sent.title?.trim()) throw new Refusal('请输入标题')
      if (!sent.content?.trim()) throw new Refusal('请输入公告内容')
    },
  })

  return {
    ...family,
    [`${path}/index`](query: { type: number; page?: number; pageSize?: number }, member) {
      // `toSorted` returns a copy, so the shared rows keep their order.
      const newest = rows.toSorted((one, other) => other.create_time.localeCompare(one.create_time))
      // Compares two booleans: type 1 asks for notices the member has read, and any other type for
      // those not yet read.
      const found = newest.filter(({ readers }) => readers.includes(member.user.id) === same(query.type, 1))
      return pageOf(found, query).map(({ id, title, content, create_time }) => ({
        id,
        title,
        create_time,
        des: content.replace(/<[^>]*>/g, '').slice(0, 40),
      }))
    },
    [`${path}/detail`](query: never, member) {
      const row = rows.find(({ id }) => same(id, (query as { id: unknown }).id))
      // A new array is assigned instead of pushing, because the seeded rows share their `readers`
      // arrays with `samples`. Pushing would change the samples themselves. Opening a notice twice
      // adds the member once.
      if (row && !row.readers.includes(member.user.id)) row.readers = [...row.readers, member.user.id]
      return family[`${path}/detail`](query, member)
    },
  }
}
