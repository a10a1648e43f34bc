/*
 * Builds the demo customers of the sales market from a few short lists. A single running index
 * goes through all owners, and the remainders of its divisions choose category, address, labels,
 * deals and the rest, so the mix is varied but repeatable apart from new ids and times relative to
 * now. Companies come from the shared list and are used once each, which `taken` tracks. Finally,
 * each owner's list gets links between its fleets and its first scene customer.
 */
import dayjs from 'dayjs'
import {
  customerCates,
  customerStatuses,
  customerTypes,
  subordinate,
  type ContactInfo,
  type CustomerStatus,
  type PlannedTruck,
} from '@/api/customerBook'
import { demoCustomerId } from '@/api/earlierCustomers'
import { orgs } from '@server/core/cast'
import { inMonths, now } from '@server/core/clock'
import { newId } from '@server/core/database'
import { members } from '@server/core/people'
import { companies } from './companies'
import type { Customer } from './customerBook/market'
import { labelGroups, textOf, truckModels } from './dictionaries'
import { regionsOf, unitOf } from './salesOrganisation'

const { unowned, owned, dormant } = customerStatuses
const { scene, fleet, person, dealer } = customerCates

/** How many customers each person has. */
const shares = [
  { names: '陈立 周宁', count: 24, status: owned },
  { names: '李娜 张文博 杨帆 徐佳', count: 7, status: owned },
  { names: '李娜 杨帆', count: 4, status: dormant },
  { names: '张文博 李娜 徐佳', count: 5, status: unowned },
  { names: '王海涛', count: 4, status: owned },
  { names: '叶嘉欣 覃志远 白若楠 俞晨 蒋一鸣 童晓峰 顾倩 陆家栋 严冬 卞文杰', count: 6, status: owned },
] as const

/**
 * Each row holds code and name of province, city and area, then a street. `customer` destructures
 * it by position, and `homes` must keep the same order.
 */
const places = [
  ['33', '浙江省', '3301', '杭州市', '330106', '西湖区', '文三路'],
  ['33', '浙江省', '3302', '宁波市', '330206', '北仑区', '明州路'],
  ['33', '浙江省', '3303', '温州市', '330302', '鹿城区', '人民西路'],
  ['33', '浙江省', '3304', '嘉兴市', '330402', '南湖区', '中环南路'],
  ['33', '浙江省', '3305', '湖州市', '330502', '吴兴区', '苕溪西路'],
  ['33', '浙江省', '3307', '金华市', '330702', '婺城区', '八一南街'],
  ['33', '浙江省', '3309', '舟山市', '330902', '定海区', '解放东路'],
  ['32', '江苏省', '3201', '南京市', '320102', '玄武区', '珠江路'],
  ['32', '江苏省', '3205', '苏州市', '320505', '虎丘区', '狮山路'],
  ['32', '江苏省', '3203', '徐州市', '320303', '云龙区', '和平路'],
  ['13', '河北省', '1301', '石家庄市', '130102', '长安区', '中山东路'],
  ['13', '河北省', '1302', '唐山市', '130203', '路北区', '新华东道'],
]

/** The cities of representatives whose customers all lie in one. */
const homes: Record<string, string[]> = {
  叶嘉欣: ['44', '广东省', '4401', '广州市', '440112', '黄埔区', '港前路'],
  覃志远: ['45', '广西壮族自治区', '4501', '南宁市', '450103', '青秀区', '民族大道'],
  白若楠: ['13', '河北省', '1304', '邯郸市', '130403', '丛台区', '人民路'],
  俞晨: ['33', '浙江省', '3306', '绍兴市', '330602', '越城区', '解放路'],
  蒋一鸣: ['33', '浙江省', '3310', '台州市', '331002', '椒江区', '市府大道'],
  童晓峰: ['33', '浙江省', '3308', '衢州市', '330802', '柯城区', '荷花路'],
  顾倩: ['32', '江苏省', '3202', '无锡市', '320211', '滨湖区', '蠡湖大道'],
  陆家栋: ['32', '江苏省', '3206', '南通市', '320612', '通州区', '世纪大道'],
  严冬: ['32', '江苏省', '3209', '盐城市', '320902', '亭湖区', '建军路'],
  卞文杰: ['32', '江苏省', '3210', '扬州市', '321002', '广陵区', '文昌路'],
}

/**
 * There are twelve surnames and twelve given names, and `nameOf` moves on by one given name after
 * each dozen. Index 0 pairs surname 0 with given name 0, index 12 pairs surname 0 with given name
 * 1. Changing either length breaks the 144 different names.
 */
const surnames = [...'钱沈蒋顾方潘卢姜龚陆施戴']
const givenNames = '卫东 国强 丽萍 海明 志远 永康 建军 文静 少华 小梅 伟民 春燕'.split(' ')
/**
 * `contactOf` cuts off the first character of a name and looks up the rest here, which works
 * because the surnames above have one character each.
 */
const womensNames = ['丽萍', '文静', '小梅', '春燕']
/** A person's name, different for each of the first 144 numbers. */
const nameOf = (index: number) => pick(surnames, index) + pick(givenNames, index + Math.floor(index / 12))

/** The trades of each category's companies. */
const businesses: Record<string, string[]> = {
  [scene]: ['港务', '矿业', '钢铁', '建材'],
  [fleet]: ['物流', '运输'],
  [dealer]: ['汽车贸易'],
}
const brands = ['宏途', '远征', '长驰']
/**
 * Of ten customers in a row, five are fleets, two scenes, two persons and one a dealer. The first
 * must not be a scene, as `withScene` could then replace the fixed id of customer 0.
 */
const categories = [fleet, scene, fleet, person, fleet, dealer, scene, fleet, person, fleet]

/**
 * The index wraps around at the list's end. An empty list gives undefined, whatever the return
 * type says.
 */
const pick = <T>(list: readonly T[], index: number) => list[index % list.length]
/**
 * The minutes vary with the day: 10 days ago gives 70 % 60, so 09:10:00.
 */
const day = (daysAgo: number) =>
  dayjs(now())
    .subtract(daysAgo, 'day')
    .hour(9)
    .minute((daysAgo * 7) % 60)
    .second(0)
    .format('YYYY-MM-DD HH:mm:ss')

const phoneOf = (index: number) => String(13_705_700_000 + index * 1_237)

/**
 * The texts for `decisionType` come from one dictionary for scene customers and from another for
 * the rest, so the same number can read differently.
 */
const contactOf = (index: number, decisionType: number, customerCate: string): ContactInfo => ({
  id: newId(),
  name: nameOf(index),
  phone: phoneOf(index),
  tel: '',
  sex: womensNames.includes(nameOf(index).slice(1)) ? '女' : '男',
  department: pick(['采购部', '车队', '总经办'], index),
  position: pick(['采购经理', '车队长', '总经理'], index),
  decisionType,
  decisionTypeName: textOf(customerCate === scene ? 'decisionType' : 'carTeamdecisionType', decisionType),
})

const trucksOf = (index: number): PlannedTruck[] => {
  const { modelCode, modelName } = pick(truckModels, index)
  // Between 2 and 10 trucks: index 10 gives 2 + 1 = 3.
  return [{ predictBuyCarId: modelCode, predictBuyCarName: modelName, buyNum: 2 + (index % 9) }]
}

/**
 * Names count only within the factory's organisation. A name in `shares` without such a member
 * gives undefined here and fails when its id is read.
 */
const memberNamed = (name: string) => members.find(one => one.name === name && one.orgId === orgs.factory.id)!

/** Companies that are customers already. */
const taken = new Set<string>()

/** A company of this city and category that isn't a customer yet. */
function companyOf(cityName: string, category: string, index: number) {
  // A company fits if its name begins with the city, without the final "市", and ends with the
  // trade. For a scene customer with index 1 in 杭州市, that means 杭州…矿业有限公司.
  const end = `${pick(businesses[category], index)}有限公司`
  const free = companies.filter(
    ({ name }) => name.startsWith(cityName.slice(0, -1)) && name.endsWith(end) && !taken.has(name),
  )
  // At least one fitting company must still be free, or reading its name throws. Raising the
  // counts in `shares` may therefore need more companies.
  const company = pick(free, index * 3)
  taken.add(company.name)
  return company
}

function customer(index: number, owner: string, customerStatus: CustomerStatus): Customer {
  const accountId = memberNamed(owner).id
  const own = unitOf(accountId)!
  // The customer belongs to the first region of the owner's unit, or to the unit itself if it has
  // no regions.
  const unit = regionsOf(own)[0] ?? own
  const customerCate = pick(categories, index)
  const isPerson = customerCate === person
  // Unless the owner has an entry in `homes`, the unit's name must begin with a province from
  // `places`; otherwise there is nothing to pick and the destructuring below throws.
  const near = places.filter(([, provinceName]) => unit.name.startsWith(provinceName))
  const [province, provinceName, city, cityName, area, areaName, street] = homes[owner] ?? pick(near, index)
  // Persons have no entry in `businesses`, so no company may be sought for them.
  const company = isPerson ? undefined : companyOf(cityName, customerCate, index)
  const address = `${street}${10 + index * 3}号`
  const hasDeal = index % 6 === 0
  const labels = labelGroups.flatMap(group => group.childLabel)
  const isFromHotline = index % 5 === 3
  // Runs from 1 to 4 and also selects the company's nature and trade, which therefore rise
  // together with it.
  const level = 1 + (index % 4)
  // Customer 0 has a fixed id so that other code can refer to it. A person's own name is taken 60
  // places further on than that of the contact. Ages differ too: customers from `homes` or not in
  // the owned status were added 300 days ago or more, most others at least 140. Owned ones whose
  // index divides by 4 but not by 6 are recent: index 8 was added 3 + 8 = 11 days ago.
  return {
    ...(index === 0 && { id: demoCustomerId }),
    customerCate,
    name: company?.name ?? nameOf(index + 60),
    accountId,
    customerStatus,
    unitId: unit.id,
    assistantIds: index % 8 === 5 && owner !== '张文博' ? [memberNamed('张文博').id] : [],
    phone: isPerson ? phoneOf(index) : '',
    province,
    provinceName,
    city,
    cityName,
    area,
    areaName,
    address,
    fullAddress: provinceName + cityName + areaName + address,
    ...(company && {
      companyId: company.eid,
      orgNature: [14, 18, 20, 23][level - 1],
      orgTrade: [2, 4, 5, 6][level - 1],
      orgSale: level,
      orgBuyNum: level,
      onlineMarket: index % 5 ? 0 : 1,
      electricityStock: (index * 3) % 17,
      level,
    }),
    sceneType: 1 + (index % 5),
    source: 1 + (index % 5),
    type: customerTypes[hasDeal ? 'A' : index % 7 === 3 ? 'V' : 'P'],
    classification: customerCate === scene ? 1 + (index % 3) : '',
    customerProperty: { [scene]: 10, [fleet]: 20, [person]: 30, [dealer]: 50 }[customerCate],
    customerNature: customerCate === dealer ? 2 : 1,
    customerGrade: 1 + (index % 3),
    labels: labels.filter((_, nth) => (nth + index) % (index % 4 === 3 ? 2 : 5) === 0),
    contactInfos: [
      contactOf(index, 1, customerCate),
      ...(isPerson
        ? []
        : [{ ...contactOf(index + 500, 2, customerCate), ...(isFromHotline && { canModify: false }) }]),
    ],
    customerCars:
      customerCate === scene
        ? []
        : [{ id: newId(), carCate: 1, carCateName: '牵引车', carBrand: pick(brands, index), num: 3 + index }],
    remark: index % 4 ? '' : '月底前回访，关注对方车队更新预算。',
    intentions:
      index % 3 === 0
        ? [
            {
              id: newId(),
              demandFlag: 1,
              predictBuyTime: inMonths(1 + (index % 5)),
              updateTime: day(index + 3),
              truckRefResps: trucksOf(index),
            },
          ]
        : [],
    painPoints:
      index % 4 === 1
        ? [
            {
              id: newId(),
              category: 1 + (index % 5),
              blockDesc: '现有车辆补能排队时间长，影响每天的周转趟次',
              resolveCase: '按线路测算换电方案，推荐两座换电站',
              hasResolved: 0,
              creator: owner,
            },
          ]
        : [],
    transport: {},
    decisionMakers: (isPerson ? [] : [index, index + 500]).map((nth, place) => ({
      role: place ? '4' : '1',
      name: nameOf(nth),
      phone: phoneOf(nth),
    })),
    createTime: day(
      homes[owner] || customerStatus !== owned
        ? 300 + index
        : index % 4 || hasDeal
          ? 140 + index
          : 3 + (index % 30),
    ),
  }
}

/** Every third fleet of a representative belongs to the first of the scene customers. */
function withScene(customers: Customer[]): Customer[] {
  const sceneCustomerId = newId()
  const first = customers.findIndex(one => one.customerCate === scene)
  // `indexOf` gives -1 for customers that aren't fleets, and -1 % 3 isn't 0, so they stay
  // unlinked. With fleets at 0, 2, 4, 7 and 9, those at 0 and 7 are linked.
  const fleets = customers.filter(one => one.customerCate === fleet)
  return customers.map((one, index) => {
    // The scene customer takes the id made above, which its fleets already refer to. Without a
    // scene customer, `first` is -1 and nothing is linked.
    if (index === first) return { ...one, id: sceneCustomerId }
    const isLinked = first >= 0 && fleets.indexOf(one) % 3 === 0
    return isLinked ? { ...one, sceneCustomerId, carTeamNature: subordinate } : one
  })
}

export function demoCustomers(): Customer[] {
  // The index isn't reset between owners, so changing a count in `shares` shifts the details of
  // all later customers.
  let index = 0
  // Without this, a second call would find the companies of the first still taken.
  taken.clear()
  return shares.flatMap(({ names, count, status }) =>
    names
      .split(' ')
      .flatMap(owner => withScene(Array.from({ length: count }, () => customer(index++, owner, status)))),
  )
}
