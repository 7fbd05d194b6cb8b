/*
 * Keeps the knowledge base: a category tree, sample articles and the handlers around them. The
 * generic table does most of the work, and the options passed to it add visibility, derived texts
 * and the conversion of a sent form. A saved article goes back to pending, and `check_audit` then
 * approves or rejects it. Handlers here wrap the table's detail request to count openings. The
 * article rows are shared with the machine handlers, which list those linked to a machine.
 */
import type { Article, ArticleBody } from '../../src/api/endpoints/knowledge'
import { firstCustomers } from '../company.ts'
import { orderTypes } from '../orders/orderTypes.ts'
import { may } from '../people.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, Refusal, Success } from '../answer.ts'
import { table } from '../tables.ts'
import { perWorld, same, seededRows } from '../tools.ts'
import { branchOf, grow, isWithin, treeHandlers } from '../trees.ts'
import type { Member, World } from '../world.ts'

/**
 * The samples refer to these categories by number. Their `cate_id` values fit a depth-first count
 * from 1: 多联机 is 3, the first 锅炉 is 8 and 接线图 is 16. Adding a name in the middle would shift the
 * later ones, so the samples must be adjusted with it.
 */
const categories = perWorld(() =>
  grow({
    故障排查: { 空调: ['多联机', '冷水机组'], 电梯: ['门机', '制动器'], 锅炉: [] },
    保养规范: ['空调', '电梯', '锅炉'],
    安全须知: [],
    产品资料: ['说明书', '接线图'],
  }),
)

/**
 * `author` is an account's user id. `audit_status` is 0 while pending, 1 when approved and -1 when
 * rejected.
 */
type Sample = [title: string, cate_id: number, author: number, audit_status: -1 | 0 | 1, content: string]

/**
 * The texts go into the HTML as they are, so a step containing a less-than sign would have to be
 * written as an entity.
 */
const step = (title: string, ...steps: string[]) =>
  `<p><b>${title}</b></p><ol>${steps.map(text => `<li>${text}</li>`).join('')}</ol>`

const samples: Sample[] = [
  [
    '变频空调 E4 故障排查',
    3,
    3,
    1,
    '<p><span style="color: rgb(224, 36, 36); font-size: 18px;">先断电，再开盖。</span></p>' +
      step(
        '排查顺序',
        '看压缩机排气温度，高于 115 ℃ 先查制冷剂',
        '量通讯线 S 对 N 电压，应在 0 至 24 V 间跳动',
        '换下主板前先换感温包',
      ) +
      `<p><img src="${FILES}photo/4.svg" alt="接线端子"></p>` +
      '<table border="1"><tbody><tr><td>代码</td><td>部位</td></tr><tr><td>E4</td><td>排气感温包</td></tr><tr><td>E6</td><td>通讯</td></tr></tbody></table>',
  ],
  [
    '门机皮带打滑的三种原因',
    6,
    4,
    1,
    step('按出现的次数', '皮带伸长，中点下压超过 15 mm', '门刀与滚轮间隙小于 5 mm', '电机皮带轮有油'),
  ],
  [
    '燃气锅炉点火失败：从气压查起',
    8,
    7,
    1,
    step('现场步骤', '表前阀后气压应为 2 至 3 kPa', '点火针间隙 3 至 4 mm', '火焰探测器擦净再装回'),
  ],
  ['冷却塔夏季保养清单', 10, 8, 1, step('每月一次', '清理布水盘', '查填料塌陷', '量风机电流并记录')],
  [
    '轿顶作业：进入与离开',
    13,
    1,
    1,
    step('进入', '按下急停', '转检修', '打开照明') + step('离开', '恢复照明', '复位检修', '松开急停'),
  ],
  ['空调主机振动大：垫铁还是轴承', 4, 3, 0, '<p>先听后摸再量。轴承坏时振动随转速升高，垫铁松时不变。</p>'],
  ['限速器张紧轮异响', 7, 4, -1, '<p>加点油就好。</p>'],
  ['温控器接线：四个端子接什么', 16, 7, 1, step('从左到右', '火线', '零线', '风机高速', '电动阀')],
  [
    '锅炉水位计的冲洗',
    8,
    7,
    1,
    // From the company's desktop editor.
    '<h2 class="ql-align-center">水位计每班冲洗一次</h2><p><a href="#danger" target="_blank">先看注意事项</a></p>' +
      '<p class="ql-align-center"><iframe class="ql-video" src="https://player.example.com/embed/2048" frameborder="0" allowfullscreen="true"></iframe></p>' +
      '<ol><li data-list="ordered">开放水旋塞</li><li data-list="ordered">关水旋塞，冲汽路</li><li data-list="ordered">开水旋塞，关汽旋塞，冲水路</li></ol>' +
      '<p><a name="danger"></a>注意：<span class="ql-color-red">脸不要正对玻璃管。</span><span class="ql-color-blue">戴手套。</span></p>',
  ],
]

/** By the article's index. Names aren't URL-encoded. */
const attachments: Record<number, string> = { 1: 'photo/9.svg', 2: 'pdf/3#锅炉.pdf' }

/**
 * The computed key is needed because an object literal can't have -1 as a plain key. Looking up
 * the number -1 finds it, since keys are compared as text.
 */
const statusTexts: Record<string, string> = { 0: '待审核', 1: '已通过', [-1]: '已拒绝' }

type StoredArticle = Article & { is_push?: 0 | 1 }

/**
 * Values are derived from the index: the first sample lies at day -40 with 312 hits, the ninth at
 * day -8 with 16. The list is reversed at the end so that the newest article comes first, while
 * ids still follow the order of the samples.
 */
export const articles = seededRows(world =>
  samples
    .map(([title, cate_id, author_id, audit_status, content], index): StoredArticle => {
      // The sample's author must exist among the accounts; otherwise reading `user` throws while
      // the rows are being built.
      const author = world.accounts.find(({ user }) => user.id === author_id)!.user
      return {
        id: index + 1,
        title,
        cate_id,
        audit_status,
        content,
        author_id,
        author_name: author.name,
        author_avatar: author.avatar,
        create_time: world.at(-40 + index * 4, 10 + index),
        hits: 312 - index * 37,
        cate_name: branchOf(categories(world), cate_id)!.name,
        is_open: index % 3 ? 0 : 1,
        video: '',
        fujian: attachments[index] ? FILES + attachments[index] : '',
        remark: audit_status === -1 ? '没有写明用什么油、加多少' : '',
        is_enable_share: index % 2 ? 0 : 1,
        gdlx_ids: [orderTypes[0].id],
        gdlx_names: [orderTypes[0].name],
        custome_list: index
          ? []
          : firstCustomers.slice(0, 2).map(({ id, name }) => ({ custome_id: id, custome_name: name! })),
        equip_list: [],
      }
    })
    .toReversed(),
)

/**
 * Tags become spaces rather than nothing, so that neighbouring list items don't run together: two
 * items A and B give "A B". The second step then collapses the extra spaces.
 */
const plainText = (html = '') =>
  html
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** Converts a form's ids and joined names into the article's lists. */
function articleFrom(sent: Partial<ArticleBody>): Partial<StoredArticle> {
  // Ids and names are paired by position, so both must come in the same order. Ids [5, 9] with the
  // names "甲,乙" give 5 with 甲 and 9 with 乙. Missing ids lead to empty lists.
  const {
    custome_ids = [],
    customer_names = '',
    equip_ids = [],
    equip_names = '',
    gdlx_names = '',
    is_open,
    ...rest
  } = sent
  const names = (text: string) => text.split(',').filter(Boolean)
  return {
    ...rest,
    is_open: is_open ? 1 : 0,
    gdlx_names: names(gdlx_names),
    custome_list: custome_ids.map((id, at) => ({ custome_id: id, custome_name: names(customer_names)[at] })),
    equip_list: equip_ids.map((id, at) => ({ equip_id: id, equip_name: names(equip_names)[at] })),
  }
}

/** Until an article is approved, only its author and the reviewers see it. */
export function knowledgeHandlers(world: World): Handlers {
  // Both are shared state of this world: the handlers below change `rows` in place.
  const [rows, tree] = [articles(world), categories(world)]
  const path = 'api/knowledge/index'
  const mayAudit = (member: Member) => may(member, 'knowledge', 'edit_audit')
  const family = table<StoredArticle>(world, path, {
    rows,
    module: 'knowledge',
    search: ['title'],
    filters: { cate_id: (id, wanted) => same(wanted, 0) || isWithin(tree, id, wanted) },
    // Three ways to see an article: it is approved, it is one's own, or one may review.
    isVisible: (row, member) => same(row.audit_status, 1) || row.author_id === member.user.id || mayAudit(member),
    more: row => ({
      audit_status_text: statusTexts[row.audit_status],
      des: plainText(row.content).slice(0, 60),
      jumpurl: `https://example.com/knowledge/${row.id}`,
    }),
    // Changes `sent` itself, so the converted values are what the table goes on with. Each save
    // sets the article back to pending and clears the old remark, so edited text needs a new
    // review.
    check(sent, { user }, row) {
      if (!sent.title?.trim()) throw new Refusal('请输入知识库标题')
      Object.assign(sent, articleFrom(sent as Partial<ArticleBody>), { audit_status: 0, remark: '' })
      // `row` is missing for a new article. The author and the hit count are set just then, so an
      // edit by somebody else doesn't take over the article.
      if (!row) Object.assign(sent, { author_id: user.id, author_name: user.name, author_avatar: user.avatar, hits: 0 })
    },
  })
  const find = (id: unknown) => rows.find(row => same(row.id, id))

  // The function given to `treeHandlers` tells whether an article sits directly in a category. The
  // handlers written after the spreads replace the table's own under the same path.
  return {
    ...treeHandlers('api/knowledge/KnowledgeCategory', 'knowledge', tree, id =>
      rows.some(row => same(row.cate_id, id)),
    ),
    ...family,
    [`${path}/detail`](query: never, member) {
      const row = find((query as { id: unknown }).id)
      // Counted before the table's handler runs, so its answer can already include this opening.
      // An unknown id is left to that handler.
      if (row) row.hits++
      // `family` still holds the table's original handler, so this doesn't call itself.
      return family[`${path}/detail`](query, member)
    },
    [`${path}/check_audit`](
      { id, remark, audit_status }: { id: number; remark: string; audit_status: 1 | -1 },
      member,
    ) {
      if (!mayAudit(member)) throw new Refusal('您无审核权限')
      const row = find(id)
      if (!row) throw new Refusal('该文章不存在或已被删除')
      // A decision is final until the article is saved again. The second of two reviewers learns
      // here what the first one decided.
      if (!same(row.audit_status, 0)) throw new Refusal(`该文章已由其他同事审核：${statusTexts[row.audit_status]}`)
      Object.assign(row, { remark, audit_status })
      return new Success(audit_status === 1 ? '审核通过' : '已拒绝')
    },
  }
}
