/*
 * Holds the app's features, grouped into titled sections, and reduces them to what the user may
 * open. The table is built once, when the module loads; `grantedSections` filters it anew on each
 * call, so changed rights take effect with the next call. Entries are filtered first by their menu
 * paths, and only then is each section judged by what is left. A section with no entries, or with
 * nothing but companions, is dropped, except for the last one.
 */
import IconAddressBook from '~icons/tabler/address-book'
import IconArchive from '~icons/tabler/archive'
import IconBackpack from '~icons/tabler/backpack'
import IconBook from '~icons/tabler/book'
import IconBookmarks from '~icons/tabler/bookmarks'
import IconCategory from '~icons/tabler/category-2'
import IconChartBar from '~icons/tabler/chart-bar'
import IconClipboardCheck from '~icons/tabler/clipboard-check'
import IconClipboardList from '~icons/tabler/clipboard-list'
import IconCoin from '~icons/tabler/coin-yuan'
import IconContract from '~icons/tabler/contract'
import IconEngine from '~icons/tabler/engine'
import IconFileText from '~icons/tabler/file-text'
import IconGauge from '~icons/tabler/gauge'
import IconMapPin from '~icons/tabler/map-pin-check'
import IconMapPins from '~icons/tabler/map-pins'
import IconNotes from '~icons/tabler/notes'
import IconPackageOff from '~icons/tabler/package-off'
import IconPackages from '~icons/tabler/packages'
import IconPhoneCalling from '~icons/tabler/phone-calling'
import IconPhoneCheck from '~icons/tabler/phone-check'
import IconReceipt from '~icons/tabler/receipt-yuan'
import IconRoute from '~icons/tabler/route'
import IconStamp from '~icons/tabler/rubber-stamp'
import IconSpeakerphone from '~icons/tabler/speakerphone'
import IconStar from '~icons/tabler/star'
import IconStethoscope from '~icons/tabler/stethoscope'
import IconSeal from '~icons/tabler/certificate'
import IconTag from '~icons/tabler/tag'
import IconTrophy from '~icons/tabler/trophy'
import IconUserCheck from '~icons/tabler/user-check'
import IconUsersGroup from '~icons/tabler/users-group'
import IconWallet from '~icons/tabler/wallet'
import { type Entry, entry, filterGranted } from '@/features/home/menu'

/**
 * All rankings share one menu path, so a single right shows or hides them together. They also
 * share one page, which is told the ranking by `type`. That number must match the position in
 * `rankings` of rank/rankings.ts, not the position in the menu below: there, the ranking with type
 * 5 stands before the one with type 4.
 */
const ranking = (title: string, icon: Entry['icon'], type: number) =>
  entry(title, icon, 'analy/ranking', 'pages/application/rank/rank', { type })

/**
 * The keys are the titles, and their order here is the order of the result. Titles are also used
 * for lookup: renaming '订单归档', '缺货上报' or '其他相关' means changing `companions` or the filter in
 * `grantedSections`, too. Entries may share a path, as the two with 'repair_order/userMap' do, and
 * then appear together. If 'repair_order/GDOrderList' is the only right for orders, just the
 * companion '订单归档' is left and the whole section disappears; with 'repair_order/userMap' as well,
 * the section shows three entries.
 */
const sections: Record<string, Entry[]> = {
  订单管理: [
    entry('订单管理', IconClipboardList, 'repair_order/RepOrderList', 'pages/order/index'),
    entry('待回访订单', IconPhoneCalling, 'repair_order/visit/wait', 'pages/order/visit', { is_return_visit: 2 }),
    entry('已回访订单', IconPhoneCheck, 'repair_order/visit/visited', 'pages/order/visit', { is_return_visit: 1 }),
    entry('人员状态', IconUserCheck, 'repair_order/userMap', 'pages/application/repair_man_list'),
    entry('师傅轨迹', IconRoute, 'repair_order/userMap', 'pages/application/repair_man_guiji_list'),
    entry('订单标签', IconTag, 'repair_order/gzlxtagList', 'pages/application/tags/biaoqian'),
    entry('订单审核', IconStamp, 'repair_order/ApprovalOrderList', 'pages/application/examine/list'),
    entry('订单归档', IconArchive, 'repair_order/GDOrderList', 'pages/application/archive/list'),
  ],
  费用管理: [entry('我的结算', IconWallet, 'danalysis/DanalysisMySettleList', 'pages/application/settle/list')],
  客户管理: [
    entry('客户管理', IconAddressBook, 'repair_customer/RepairCustomerList', 'pages/application/customer/list'),
    entry('客户维修项目', IconEngine, 'repair_customer/equipment/equipList', 'pages/application/money/companyList'),
    entry('维修项目分类', IconCategory, 'repair_customer/equipment/EquipCateList', 'pages/application/money/category'),
    entry('客户标签', IconBookmarks, 'repair_customer/TagList', 'pages/application/money/biaoqian'),
    entry(
      '跟进记录',
      IconNotes,
      'repair_customer/FollowList',
      'pages/application/money/genjinRecord_list/genjinRecord_list',
    ),
    entry('合同管理', IconContract, 'repair_customer/CustomerContract', 'pages/application/contract/contract_list'),
    entry('客户地图', IconMapPins, 'repair_customer/CustomerMap', 'pages/application/clientMap/clientMap'),
  ],
  验收管理: [
    entry('验收任务', IconClipboardCheck, 'xunjian', 'pages/xunjian/index'),
    entry('验收审核', IconSeal, 'xunjian/xunjianTaskApproval', 'pages/application/xunjian/xj_examine_list'),
    entry('验收点位', IconMapPin, 'xunjian/xunjianPoints', 'pages/application/xunjian/point_list'),
    entry('验收班组', IconUsersGroup, 'xunjian/xunjianGroups', 'pages/application/xunjian/group_list'),
  ],
  物料管理: [
    entry('我的物料', IconBackpack, 'spare/MyStockList', 'pages/application/spare/my/mystock'),
    entry('物料管理', IconPackages, 'spare/SpareDefault', 'pages/application/spare/spare'),
    entry('我的申请', IconFileText, 'spare/MyStockPutIn', 'pages/application/spare/my/myapply'),
    entry('缺货上报', IconPackageOff, 'spare/inventoryStock', 'pages/application/spare/inout/index'),
  ],
  数据分析: [
    ranking('订单排行', IconTrophy, 0),
    ranking('营收排行', IconCoin, 1),
    ranking('效率排行', IconGauge, 2),
    ranking('客户维修排行', IconChartBar, 3),
    ranking('维修问题类型排行', IconStethoscope, 5),
    ranking('客户维修费排行', IconReceipt, 4),
    ranking('师傅评价排行', IconStar, 6),
  ],
  其他相关: [
    entry('知识库', IconBook, 'knowledge/KnowList', 'pages/application/knowledge/list'),
    entry('通知公告', IconSpeakerphone, 'notice/NoticeList', 'pages/application/notice/list'),
  ],
}

/** Only shown beside other entries of their section. */
const companions = ['订单归档', '缺货上报']

/** Returns the sections that the user may see. The last one is always shown. */
export const grantedSections = () =>
  Object.entries(sections)
    .map(([title, entries]) => ({ title, entries: filterGranted(entries) }))
    .filter(({ title, entries }) => title === '其他相关' || entries.some(({ title }) => !companions.includes(title)))
