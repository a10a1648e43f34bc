import { mapValues, pick } from 'es-toolkit'
import { asksForVoice } from '@/api/gcustomer/visits'
import { visitTypes, visitStatuses } from '@/api/visits'
import type { Actor } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { demoEarlierVisits } from '@server/marketing/demoEarlierVisits'
import { demoVisit, type Plan } from '@server/marketing/demoVisits'
import type { Point, Visit } from '@server/marketing/visits/visits'
import { localTimeAt } from '@server/marketing/visits/zones'
import { internationalCast } from './cast'
import { internationalMarket } from './customers'

const { representative, colleague, otherRegion } = internationalCast

const minute = 60_000
/** The times of today's visits, in minutes before now. Earlier visits took 35 times as long. */
const minutesBefore = { planAddress: 3, departAddress: 3, startAddress: 2, endAddress: 1 }

const hotline = { source: 2, opportunityNo: 'GJ400-0126' }
const lima = {
  province: 'PER',
  provinceName: '秘鲁',
  cityName: '利马省',
  areaName: '利马',
  address: '阿雷基帕大街120号',
}

const { offline, phone, customerWork, innerWork, cold } = visitTypes
const { started, completed, cancelled } = visitStatuses

/** The demo visits, the newest last: a new visit takes the time zone of its visitor's last one. */
const plans: [by: Actor, customer: string, zone: string, ...Plan][] = [
  [representative, '天山北麓矿业', 'UTC+5', offline, 21, completed],
  [representative, '爪哇星岛运输', 'UTC+7', customerWork, 12, completed],
  [representative, '暹湾卡车代理', 'UTC+7', phone, 8, completed],
  [representative, 'Budi Santoso', 'UTC+7', offline, 6, cancelled],
  [representative, '红河联运', 'UTC+7', offline, 4],
  [representative, '天山北麓矿业', 'UTC+5', customerWork, 3, completed],
  [representative, '湄南金象物流', 'UTC+7', offline, 1, completed, { isReturning: true }],
  [representative, '', 'UTC-5', innerWork, 0, started],
  [representative, '草原之路货运', 'UTC+5', phone, 0, started, hotline],
  [representative, '天山北麓矿业', 'UTC+5', offline, 0, started],
  [representative, '', 'UTC+7', cold, -1],
  [representative, '红河联运', 'UTC+7', offline, -2],
  [colleague, '千岛棕榈种植园', 'UTC+7', offline, 9, completed],
  [colleague, '升龙商用车贸易', 'UTC+7', customerWork, -1],
  [otherRegion, '好望商用车代理', 'UTC+2', offline, 15, completed],
  [otherRegion, '绿洲基建集团', 'UTC+3', offline, -1],
]

const currentVisits = () =>
  plans.map(([by, name, timeZone, ...plan]): Visit => {
    const customer = internationalMarket.customers.find(one => one.name === name)
    const visit = demoVisit(by.memberId, customer, plan)
    const timeAt = (before: number) =>
      localTimeAt({ timeZone }, now() - (plan[1] * 1440 + before * (plan[1] > 0 ? 35 : 1)) * minute)
    const place = pick(customer ?? lima, ['province', 'provinceName', 'cityName', 'areaName', 'address'])
    const points = mapValues(
      minutesBefore,
      (before, point): Point | undefined => visit[point] && { ...place, actTime: timeAt(before) },
    )
    const voice = {
      filled: plan[1] > 1 ? 1 : 0,
      productBigType: 3,
      voiceType: 3,
      askHelp: 0,
      content: '客户希望牵引车在高温重载工况下续航更稳定，并在当地增设配件库。',
    } as const
    return {
      ...visit,
      ...points,
      timeZone,
      createTime: plan[1] > 0 ? visit.createTime : nowText(),
      beginTime: visit.beginTime && timeAt(0),
      startAttachments: [],
      ...(visit.status === completed &&
        asksForVoice(visit) && { customerVoiceList: [voice.filled ? voice : { filled: 0 }] }),
    }
  })

/** The customers of the visits of each earlier version, which had no time zones yet. */
const earlier: [version: number | undefined, ...customers: string[]][] = [
  [2, '红河联运', '草原之路货运', '湄南金象物流'],
  [1, 'Budi Santoso', '暹湾卡车代理', '红河联运'],
  [undefined, '草原之路货运', '天山北麓矿业', 'Budi Santoso'],
]

const earlierVisits = () =>
  earlier.flatMap(([version, ...names]) => {
    const customers = names.map(name => internationalMarket.customers.only({ name }))
    return demoEarlierVisits(representative.memberId, customers, version)
  })

export const demoVisits = () => [...currentVisits(), ...earlierVisits()]
