import dayjs from 'dayjs'
import { customerCates, customerStatuses, customerTypes, type CustomerStatus } from '@/api/customerBook'
import { demoCustomerId } from '@/api/earlierCustomers'
import { levelOf } from '@/api/gcustomer/crm'
import type { Actor } from '@server/core/cast'
import { inMonths, now, timeText } from '@server/core/clock'
import { newId } from '@server/core/database'
import type { Customer } from '@server/marketing/customerBook/market'
import { truckModels } from '@server/marketing/dictionaries'
import { internationalCast } from './cast'
import { labels } from './dictionaries'
import { internationalStaff } from './staff'

const { representative, colleague, otherRegion } = internationalCast

/**
 * The places of the demo customers: the country's code, name and dialling code, the state's code and name, the city, a
 * street, and two people.
 */
const places = {
  bangkok: ['THA', '泰国', '66', '10', '曼谷', '空堤', '拉玛四世路', 'Somchai', 'Anan'],
  chonburi: ['THA', '泰国', '66', '20', '春武里府', '林查班', '港口大道', 'Niran', 'Kittisak'],
  jakarta: ['IDN', '印度尼西亚', '62', 'JK', '雅加达', '南区', '苏迪曼大街', 'Budi Santoso', 'Agus'],
  hanoi: ['VNM', '越南', '84', 'HN', '河内市', '还剑', '陈兴道街', 'Nguyen Van Minh', 'Tran Duc'],
  almaty: ['KAZ', '哈萨克斯坦', '7', 'ALA', '阿拉木图', '麦迪奥', '阿拜大街', 'Yerlan', 'Daniyar'],
  riyadh: ['SAU', '沙特阿拉伯', '966', '01', '利雅得省', '利雅得', '法赫德国王路', 'Khalid', 'Omar'],
  gauteng: ['ZAF', '南非', '27', 'GT', '豪登省', '约翰内斯堡', '主街', 'Thabo', 'Pieter'],
}

type Row = [name: string, category: string, place: keyof typeof places, owner: Actor, status?: CustomerStatus]

const { scene, fleet, person, dealer } = customerCates
const { unowned, owned, dormant } = customerStatuses

const rows: Row[] = [
  ['林查班海岬港务', scene, 'chonburi', representative],
  ['湄南金象物流', fleet, 'bangkok', representative],
  ['暹湾卡车代理', dealer, 'bangkok', representative],
  ['Budi Santoso', person, 'jakarta', representative],
  ['爪哇星岛运输', fleet, 'jakarta', representative],
  ['红河联运', fleet, 'hanoi', representative],
  ['天山北麓矿业', scene, 'almaty', representative],
  ['草原之路货运', fleet, 'almaty', representative],
  ['升龙商用车贸易', dealer, 'hanoi', colleague],
  ['千岛棕榈种植园', scene, 'jakarta', colleague],
  ['Somchai', person, 'bangkok', colleague],
  ['东岸冷链物流', fleet, 'chonburi', colleague, dormant],
  ['北部湾集运', fleet, 'hanoi', colleague, unowned],
  ['巽他海峡车队', fleet, 'jakarta', colleague, unowned],
  ['七河重卡代理', dealer, 'almaty', colleague, unowned],
  ['绿洲基建集团', scene, 'riyadh', otherRegion],
  ['沙丘干线物流', fleet, 'riyadh', otherRegion],
  ['好望商用车代理', dealer, 'gauteng', otherRegion],
  ['高原铂矿运输', fleet, 'gauteng', otherRegion, unowned],
]

const day = (daysAgo: number) =>
  timeText(
    dayjs(now())
      .subtract(daysAgo, 'day')
      .hour(10)
      .minute((daysAgo * 7) % 60)
      .second(0),
  )

/** Fields of the customer for the earlier pages, which take only mainland numbers and Chinese names. */
const enteredEarlier = {
  id: demoCustomerId,
  phone: '13857102233',
  decisionMakers: [{ name: '林文昌', phone: '13857102233', role: '2', buyerRole: '1', standpoint: '1' }],
}

function customer([name, category, place, owner, status]: Row, index: number): Customer {
  const [province, provinceName, nationName, city, cityName, areaName, street, first, second] = places[place]
  const isPerson = category === person
  const address = `${street}${18 + index * 7}号`
  const reach = { nationCode: province, nationName, phone: String(812_340_000 + index * 1_117) }
  const email = (person: string) => `${person.split(' ')[0].toLowerCase()}${index}@example.com`
  const role = {
    sex: '男' as const,
    decisionType: 1,
    decisionTypeName: category === scene ? '决策者' : '车队老板',
  }
  const grades = isPerson ? {} : { orgTrade: 1 + (index % 4), orgSale: 4, orgBuyNum: 12 - (index % 6) }
  const { modelCode, modelName } = truckModels[index % truckModels.length]
  return {
    ...(index === 6 && enteredEarlier),
    name,
    customerCate: category,
    accountId: owner.memberId,
    unitId: internationalStaff.unitOf(owner.memberId)?.id,
    customerStatus: status ?? owned,
    assistantIds: index === 4 ? [colleague.memberId] : [],
    agreed: index === 5 ? 0 : 1,
    province,
    provinceName,
    city,
    cityName,
    area: '',
    areaName,
    address,
    fullAddress: provinceName + cityName + areaName + address,
    ...(isPerson && reach),
    email: email(isPerson ? name : 'office'),
    ...grades,
    level: levelOf({ customerCate: category, ...grades }) || null,
    ...(category === scene && {
      sceneType: { chonburi: 1, almaty: 2, jakarta: 5 }[place as string] ?? 4,
      classification: 2 + (index % 3),
    }),
    source: 1 + (index % 4),
    type: customerTypes[index % 5 === 3 ? 'V' : 'P'],
    labels: labels.customer.flatMap(group => group.childLabel).filter((_, nth) => (nth + index) % 4 === 0),
    contactInfos: isPerson
      ? [{ id: newId(), name, ...reach }]
      : [
          { id: newId(), name: first, ...reach, ...role, position: '总经理' },
          { id: newId(), name: second, phone: '', email: email(second), ...role, position: '采购总监' },
        ],
    customerCars:
      category === scene
        ? []
        : [{ id: newId(), carCate: 1, carCateName: '牵引车', carBrand: '宏途', num: 6 + index * 3 }],
    intentions:
      index % 3
        ? []
        : [
            {
              id: newId(),
              demandFlag: 1,
              predictBuyTime: inMonths(2 + (index % 4)),
              updateTime: day(index + 2),
              truckRefResps: [
                { predictBuyCarId: modelCode, predictBuyCarName: modelName, buyNum: 10 + index },
              ],
            },
          ],
    painPoints: [],
    transport: {},
    createTime: day(5 + index * 9),
  }
}

export const demoCustomers = () => rows.map(customer)
