/** The company's customers, machines, dealers and dictionaries. All are made up, in the streets of Guangzhou. */
import type { Dealer } from '../src/api/endpoints/setting'

export type Trade = '空调' | '电梯' | '锅炉'

interface TradeData {
  /** The machines of a customer in this trade, with their products. */
  machines: [name: string, product: string][]
  /** Safety rules for engineers. */
  requirement: string
  picture: string
  /** Complaints in customers' words, each with the fault type that the office chooses. */
  faults: [complaint: string, type: string][]
  /** A repair's cost item, the ids of a cheap and an expensive spare part, and a product that may be installed. */
  repair: { work: string; cheap: number; expensive: number; product: string }
}

export const trades: Record<Trade, TradeData> = {
  空调: {
    machines: [
      ['中央空调 1 号机组', '螺杆式冷水机组'],
      ['中央空调 3 号机组', '离心式冷水机组'],
    ],
    requirement: '停机断电后再开盖；制冷剂须回收，不得排空。',
    picture: 'cooler',
    faults: [
      ['中央空调不制冷，开机就有异响', '不制冷'],
      ['只吹自然风，温度调到最低也一样', '不制冷'],
      ['出风口滴水，天花板已经泡湿一片', '漏水'],
      ['开机十分钟就跳闸，合上又跳', '无法开机'],
      ['风机声音特别大，隔着门都听得见', '异响'],
      ['新风口有一股霉味，想请师傅清洗滤网', '清洗保养'],
    ],
    repair: { work: '中央空调检测费', cheap: 9, expensive: 8, product: '室内温控器' },
  },
  电梯: {
    machines: [
      ['客梯 2 号', '乘客电梯'],
      ['货梯 1 号', '载货电梯'],
    ],
    requirement: '两人同行，持特种设备作业证；进轿顶先按急停。',
    picture: 'lift',
    faults: [
      ['门机构异响，关门反复', '门机故障'],
      ['电梯停的时候比楼面低一截，有人差点绊倒', '平层不准'],
      ['七楼外呼按钮按了没反应', '按钮失灵'],
      ['运行到五楼会抖一下，没人敢坐', '运行抖动'],
      ['往上走的时候一直抖，还有金属摩擦声', '运行抖动'],
      ['轿厢里三楼的按钮要按好几次才亮', '按钮失灵'],
    ],
    repair: { work: '门机调试', cheap: 25, expensive: 23, product: '轿厢五方对讲机' },
  },
  锅炉: {
    machines: [
      ['燃气锅炉 1 号', '燃气热水锅炉'],
      ['热水锅炉 2 号', '冷凝式热水锅炉'],
    ],
    requirement: '先关燃气总阀并通风，检测无泄漏后再动火。',
    picture: 'boiler',
    faults: [
      ['锅炉点火失败，报 E4', '点火失败'],
      ['热水忽冷忽热，调了几次都没用', '水温异常'],
      ['锅炉旁边有轻微燃气味，已经关了总阀', '燃气泄漏'],
      ['压力表一直往上走，自动停机了', '压力异常'],
      ['水压上不去，热水又小又慢', '压力异常'],
    ],
    repair: { work: '燃烧器调试', cheap: 34, expensive: 32, product: '燃气泄漏报警器' },
  },
}

const tradeNames = Object.keys(trades) as Trade[]

/** Fault types as a tree, with the trades at the top. */
export const faultTypes = tradeNames.map((name, index) => ({
  id: index + 1,
  name: `${name}故障`,
  trade: name,
  children: [...new Set(trades[name].faults.map(([, type]) => type))].map((type, typeIndex) => ({
    id: (index + 1) * 100 + typeIndex,
    name: type,
    children: [],
  })),
}))

const dealer = (
  id: number,
  name: string,
  area: string,
  address: string,
  mobile: string,
  lat = '',
  lng = '',
): Dealer => ({
  id,
  name,
  mobile,
  lat,
  lng,
  address,
  type: 1,
  province: '广东省',
  city: '广州市',
  area,
})

/** The last one has no position. */
export const dealers = [
  dealer(1, '番禺安达机电服务部', '番禺区', '市桥街光明北路88号', '02034820016', '22.9478', '113.3586'),
  dealer(2, '南沙海悦设备维修行', '南沙区', '进港大道52号', '02084980237', '22.8021', '113.5467'),
  dealer(3, '增城恒诺制冷维修店', '增城区', '荔城街', '02082640951'),
]

/** The dealer of a district; 0: the head office. */
export const dealerIn = (area: string) => dealers.find(one => one.area === area)?.id ?? 0

/** Name, address, position, contact, machines, departments. */
const customerTable = `
南方商业广场 | 天河区 | 体育东路128号 | 23.1327 | 113.3272 | 李敏 | 13922881044 | 空调,电梯 | 设备部,营运部
珠江新城一号公寓 | 天河区 | 花城大道66号2座 | 23.1195 | 113.3249 | 物业前台 | 020-38776120转8001 | 电梯 |
康宁医院 | 越秀区 | 东风西路9号 | 23.1342 | 113.2561 | 赵工 | 13602219087 | 锅炉,空调,电梯 | 后勤保障部,消毒供应科
云山实验学校 | 白云区 | 白云大道南512号 | 23.1713 | 113.2731 | 何老师 | 137 1033 2265 | 空调,锅炉 | 总务处,学生食堂
江畔假日酒店 | 海珠区 | 滨江东路308号 | 23.1072 | 113.2968 | 罗经理 | 13826014478 | 锅炉,空调,电梯 | 工程部,客房部
西关文化馆 | 荔湾区 | 龙津西路77号 | 23.1256 | 113.2393 | 谭馆长 | 13560127793 | 空调 |
琶洲会展公寓 | 海珠区 | 新港东路1025号 | 23.1018 | 113.3652 | 值班室 | 020-89231510 13922231510 | 电梯,空调 |
科学城创新大厦 | 黄埔区 | 科学大道88号 | 23.1683 | 113.4561 | 冯工 | 13922765530 | 空调,电梯 | 物业工程部,数据机房
麓湖颐养院 | 越秀区 | 麓景路21号 | 23.1489 | 113.2774 | 梁护士长 | 13631405582 | 锅炉,电梯 |
员村花园小区 | 天河区 | 员村二横路15号 | 23.1176 | 113.3597 | 邓主任 | 13711290046 | 电梯 | 业委会
陈女士 | 海珠区 | 江南大道中180号1203房 | 23.0986 | 113.2743 | 陈女士 | 13602887315 | 空调 |
何先生 | 荔湾区 | 芳村大道西46号802房 | 23.0951 | 113.2316 | 何先生 | 18820091632 | 空调,锅炉 |
星河湾购物中心 | 番禺区 | 市桥大北路210号 | 22.9431 | 113.3638 | 苏经理 | 13826190027 | 空调,电梯 | 工程部,营运部
大石社区卫生中心 | 番禺区 | 大石街朝阳东路35号 | 23.0153 | 113.3149 | 钟医生 | 13544410983 | 空调,锅炉 |
南沙港湾酒店 | 南沙区 | 进港大道18号 | 22.7993 | 113.5524 | 关经理 | 13678942206 | 锅炉,空调,电梯 | 工程部
万顷沙幼儿园 | 南沙区 | 万顷沙镇新安路6号 | 22.6975 | 113.5489 | 麦园长 | 13622257741 | 空调 |
`

const listed = (text: string) => (text ? text.split(',') : [])

export const firstCustomers = customerTable
  .trim()
  .split('\n')
  .map((line, index) => {
    const id = index + 1
    const [name, area, detail, lat, lng, contact, mobile, owned, divided] = line.split('|').map(cell => cell.trim())
    const region = `广东省广州市${area}`
    const nextDoor = { address: region, detail: `${detail}2号楼`, lat: (Number(lat) + 0.0015).toFixed(4), lng }
    const upstairs = { address: '3楼', detail: '', lat: '', lng: '' }
    const departments = listed(divided).map((depart, departIndex) => ({
      id: id * 10 + departIndex,
      name: depart,
      // The second department is in the next building. In residential estates, the first has only a floor as address.
      place: departIndex ? nextDoor : name!.endsWith('小区') ? upstairs : undefined,
    }))
    return {
      id,
      name,
      region,
      // This customer was entered without a region.
      address: name === '陈女士' ? '' : region,
      detail,
      lat,
      lng,
      contact,
      mobile,
      network_id: dealerIn(area),
      isVip: index % 3 === 0,
      departments,
      machines: (listed(owned) as Trade[]).flatMap((trade, tradeIndex) =>
        trades[trade].machines.map(([machine, product], machineIndex) => ({
          id: id * 100 + tradeIndex * 10 + machineIndex,
          name: machine,
          product,
          trade,
          code: `SB${id + 10}${tradeIndex}${machineIndex}`,
          department: departments.length ? departments[machineIndex % departments.length] : undefined,
        })),
      ),
    }
  })

const named = (...names: string[]) => names.map((name, index) => ({ id: index + 1, name }))

export const orderTags = named('重点设备', '需登高作业', '夜间施工', '合同内').map((tag, index) => ({
  ...tag,
  color: ['#4571ff', '#e8692c', '', '#07c160'][index]!,
}))

export const channels = named('厂家直销', '招标采购', '网上商城', '其他')
