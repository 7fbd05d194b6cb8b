import type { Permission, RouteNode, User } from '../src/common/stored'

export interface Account {
  username: string
  password: string
  role: string
  user: User & { avatar: string }
  using: Permission[]
  routes: RouteNode[]
}

const everything: Permission[] = [
  {
    name: 'repair_order',
    operation:
      'add,cancel,cancel_jiesuan,cancel_order_shenhe,confirm_quote_order,copy,delete,dengji,edit,edit_order_cost_price,edit_order_price,edit_order_receipt,edit_receipt_order_price,edit_yjsm,feiyongjiesuan,huifang,huifang_shenhe,huizhi,over_order,reback_order,receipt_add_goods,receipt_shenhe,refuse,release_order,scope_zhipai,see_price,select_tags,share,shouli,transfer,update_service_type,xietong,zanting,zhipai',
  },
  {
    name: 'spare',
    operation:
      'add,add_cate,add_chuku,add_ruku,add_stock_dec,add_stock_inc,add_storage,check_cost_price,delete_cate,delete_storage,edit,edit_cate,edit_storage,return_spare,set_stockout,shenhe',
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

const engineerRights: Permission[] = [
  { name: 'repair_order', operation: 'huizhi,edit_yjsm,refuse,transfer,zanting,share,dengji,receipt_add_goods' },
  { name: 'spare', operation: 'return_spare' },
]

const engineerMenu: Menu = {
  repair_order: { RepOrderList: null },
  spare: { MyStockList: null, MyStockPutIn: null },
  knowledge: { KnowList: null },
  notice: { NoticeList: null },
  danalysis: { DanalysisMySettleList: null },
}

const dispatcherRights = everything.map(({ name, operation }) =>
  name === 'set' ? { name, operation: 'follow_record' } : { name, operation },
)

const person = (id: number, name: string, mobile: string, more: Partial<User> = {}): Account['user'] => ({
  ...{ id, name, mobile, avatar: '', merchant_id: 1, network_id: 0 },
  ...{ user_type: 2, roler_type: 2, network_roler_type: 2, is_open_location: 0 },
  ...more,
})

const account = (username: string, role: string, user: Account['user'], using: Permission[], menu: Menu): Account => ({
  ...{ username, password: 'demo1234', role, user, using },
  routes: node(menu),
})

const onRoad = { is_open_location: 1 }

export const accounts: Account[] = [
  account('admin', '管理员', person(1, '林嘉仪', '13800138001', { user_type: 1 }), everything, fullMenu),
  account('diaodu', '调度员', person(2, '陈思远', '13800138002'), dispatcherRights, fullMenu),
  account('wang', '工程师', person(3, '王海波', '13800138003', onRoad), engineerRights, engineerMenu),
  account('liu', '工程师', person(4, '刘志强', '13800138004', onRoad), engineerRights, engineerMenu),
  account(
    'jingxiao',
    '经销商经理',
    person(5, '黄雅婷', '13800138005', { network_id: 1, network_roler_type: 1 }),
    dispatcherRights,
    fullMenu,
  ),
  account(
    'zhou',
    '经销商工程师',
    person(6, '周建国', '13800138006', { network_id: 1, ...onRoad }),
    engineerRights,
    engineerMenu,
  ),
]
