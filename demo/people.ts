import type { ModuleRights, RouteNode, User } from '../src/api/stored'
import { FILES } from './pictures.ts'

export interface Account {
  username: string
  password: string
  role: string
  com_name: string
  user: User & { avatar: string }
  using: ModuleRights[]
  routes: RouteNode[]
  is_work: number
  /** The last reported position; empty if there is none. */
  lat: string
  lng: string
  update_time: string
  /** Since the server started. */
  reportedPositions: { time: string; lat: string; lng: string; address?: string }[]
}

const allRights: ModuleRights[] = [
  {
    name: 'repair_order',
    operation:
      'add,add_other_dengji,cancel,cancel_guidang,cancel_jiesuan,cancel_order_shenhe,confirm_quote_order,copy,delete,delete_ordermsg,dengji,edit,edit_complete_order,edit_fuwu_record,edit_node_data,edit_order_cost_price,edit_order_price,edit_order_receipt,edit_receipt_order_price,edit_yjsm,export,feiyongjiesuan,guidang,huifang,huifang_shenhe,huizhi,jixu,over_order,pay_shenhe,reback_order,receipt_add_goods,receipt_shenhe,receipt_work,refuse,release_order,rework,scope_zhipai,see_price,select_tags,share,shouli,transfer,turn_receipt,update_service_type,xietong,zanting,zanting_shenhe,zhipai',
  },
  {
    name: 'spare',
    operation:
      'abandon_huaijian,add,add_cate,add_chuku,add_repair,add_ruku,add_stock_dec,add_stock_inc,add_storage,check_cost_price,delete_cate,delete_storage,edit,edit_cate,edit_storage,recycle_huaijian,return_huaijian,return_spare,set_stockout,shenhe',
  },
  {
    name: 'xunjian',
    operation:
      'add_group,add_point,delete_group,delete_point,delete_task,edit_group,edit_point,edit_xj_task,guaqi_task,qiyong_task',
  },
  { name: 'goods', operation: 'add,add_cate,check_cost_price,delete,delete_cate,edit,edit_cate' },
  { name: 'knowledge', operation: 'add,add_cate,delete,delete_cate,edit,edit_audit,edit_cate' },
  { name: 'equipment', operation: 'add,add_cate,delete,delete_cate,edit,edit_cate' },
  { name: 'set', operation: 'base_set,follow_record,gzlx_set,install_product,install_product_add' },
  { name: 'repair_customer', operation: 'add,edit,stop' },
  { name: 'cus_contact', operation: 'add,delete,edit' },
  { name: 'cus_depart', operation: 'add,delete,edit' },
  { name: 'notice', operation: 'add,delete,edit' },
  { name: 'follow', operation: 'add' },
  { name: 'cus_contract', operation: 'add' },
  { name: 'user', operation: 'bind_access' },
]

type Menu = { [name: string]: Menu | null }

const node = (menu: Menu): RouteNode[] =>
  Object.entries(menu).map(([router, children]) => ({ router, children: node(children ?? {}) }))

const fullMenu: Menu = {
  repair_order: {
    RepOrderList: null,
    userMap: null,
    visit: { wait: null, visited: null },
    gzlxtagList: null,
    ApprovalOrderList: null,
    GDOrderList: null,
    userlist: null,
  },
  xunjian: { xunjianPoints: null, xunjianGroups: null, xunjianTaskApproval: null },
  repair_customer: {
    RepairCustomerList: null,
    TagList: null,
    equipment: { equipList: null, EquipCateList: null, RepairList: null },
    FollowList: null,
    CustomerContract: null,
    CustomerMap: null,
  },
  spare: {
    MyStockList: null,
    SpareDefault: {
      SpareList: null,
      SpareCate: null,
      SpareApplyList: null,
      SpareStockGoing: null,
      SpareStockPutIn: null,
      SpareStockPutOut: null,
      SpareStockDec: null,
      SpareStockInc: null,
      FenpeiList: null,
      spareStock: null,
      StorageList: null,
      RecycleRecord: null,
      RepairRecord: null,
    },
    MyStockPutIn: null,
    inventoryStock: null,
    GoodsList: null,
    GoodsCateList: null,
    reportStock: null,
  },
  analy: { ranking: null },
  knowledge: { KnowList: null },
  notice: { NoticeList: null },
  danalysis: { DanalysisMySettleList: null },
}

const engineerRights: ModuleRights[] = [
  {
    name: 'repair_order',
    operation:
      'add,cancel,confirm_quote_order,dengji,edit_fuwu_record,edit_node_data,edit_order_receipt,edit_yjsm,huizhi,jixu,receipt_add_goods,refuse,release_order,see_price,share,transfer,zanting',
  },
  { name: 'spare', operation: 'return_spare' },
  { name: 'xunjian', operation: 'edit_xj_task' },
]

const engineerMenu: Menu = {
  repair_order: { RepOrderList: null },
  xunjian: null,
  spare: { MyStockList: null, MyStockPutIn: null },
  knowledge: { KnowList: null },
  notice: { NoticeList: null },
  danalysis: { DanalysisMySettleList: null },
}

const dispatcherRights = allRights.map(({ name, operation }) =>
  name === 'set' ? { name, operation: 'follow_record' } : { name, operation },
)

const person = (id: number, name: string, mobile: string, more: Partial<User> = {}): Account['user'] => ({
  id,
  name,
  mobile,
  avatar: id % 5 ? `${FILES}avatar/${id}.svg` : '',
  merchant_id: 1,
  network_id: 0,
  user_type: 2,
  roler_type: 2,
  network_roler_type: 2,
  is_open_location: 0,
  ...more,
})

const account = (
  username: string,
  role: string,
  user: Account['user'],
  using: ModuleRights[],
  menu: Menu,
): Account => ({
  username,
  password: 'demo1234',
  role,
  com_name: '广州诚修设备服务',
  user,
  using,
  routes: node(menu),
  is_work: 1,
  lat: '',
  lng: '',
  update_time: '',
  reportedPositions: [],
})

const engineer = (username: string, user: Account['user'], position = ''): Account => {
  const role = user.network_id ? '经销商工程师' : '工程师'
  const [lat, lng = ''] = position.split(',')
  return { ...account(username, role, user, engineerRights, engineerMenu), lat, lng, is_work: lat ? 1 : 0 }
}

const sharesPosition = { is_open_location: 1 }
const dealerManager = { network_id: 1, network_roler_type: 1 }

/** More engineers: name, phone (also the username), dealer, position. */
const colleagues = `
黎俊杰 13800138007 0 23.1352,113.2904
吴家辉 13800138008 0 23.1069,113.3181
郑小东 13800138009 0 23.1702,113.4466
冼国雄 13800138010 0
潘伟明 13800138011 0 23.1618,113.2697
曾德华 13800138012 0 23.1143,113.2438
叶永康 13800138013 0
邱志伟 13800138014 0 23.1238,113.3705
欧阳俊 13800138015 0 23.0957,113.2816
卢振宇 13800138016 1 22.9512,113.3702
何锦添 13800138017 1
麦家乐 13800138018 2 22.7967,113.5488
`

export const accounts: Account[] = [
  account('admin', '管理员', person(1, '林嘉仪', '13800138001', { user_type: 1 }), allRights, fullMenu),
  account('diaodu', '调度员', person(2, '陈思远', '13800138002'), dispatcherRights, fullMenu),
  engineer('wang', person(3, '王海波', '13800138003', sharesPosition), '23.1310,113.3251'),
  engineer('liu', person(4, '刘志强', '13800138004', sharesPosition), '23.1297,113.2618'),
  account('jingxiao', '经销商经理', person(5, '黄雅婷', '13800138005', dealerManager), dispatcherRights, fullMenu),
  engineer('zhou', person(6, '周建国', '13800138006', { network_id: 1, ...sharesPosition }), '22.9420,113.3611'),
  ...colleagues
    .trim()
    .split('\n')
    .map((line, index) => {
      const [name, mobile, network, position] = line.split(' ')
      return engineer(mobile, person(index + 7, name, mobile, { network_id: Number(network) }), position)
    }),
]

/** Has left the company; only orders still name him. */
export const formerEngineer = { id: 90, name: '谭志明' }

export const isEngineer = ({ role }: Account) => role.endsWith('工程师')

const isAdmin = ({ user }: Account) => [user.user_type, user.roler_type, user.network_roler_type].includes(1)

/** Whether an account was granted one of these operations of a module. Administrators may do everything. */
export const may = (account: Account, module: string, ...codes: string[]) =>
  isAdmin(account) ||
  account.using.some(
    ({ name, operation }) => name === module && operation.split(',').some(code => codes.includes(code)),
  )

interface Registration {
  id: number
  mobile: string
  contact: string
  com_name: string
  password: string
}

/** The first user of a company that has just registered. */
export const newcomer = ({ id, mobile, contact, com_name, password }: Registration): Account => ({
  ...account(mobile, '管理员', person(id, contact, mobile, { user_type: 1, merchant_id: id }), allRights, fullMenu),
  com_name,
  password,
})
