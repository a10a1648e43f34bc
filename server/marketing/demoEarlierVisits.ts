import dayjs from 'dayjs'
import { mapValues, pick } from 'es-toolkit'
import { unanswered } from '@/api/customerBook'
import { visitStatuses, visitTypes } from '@/api/visits'
import { addressFields } from '@/utils/regions'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import type { Customer } from './customerBook/market'
import { demoVisit, type Plan } from './demoVisits'
import { truckModels } from './dictionaries'
import { buyMonthOf } from './visits/flat'
import { blankIntention, type Visit } from './visits/visits'

const { offline, phone, customerWork } = visitTypes
const { departed, started, completed, cancelled } = visitStatuses

/**
 * Visits in every state, each with its customer's position in the list. The last one has expired. For past visits, the
 * days count from when the customer was added.
 */
const plans: [position: number, ...Plan][] = [
  [0, offline, -9],
  [1, offline, 0, departed],
  [2, offline, 0, started],
  [2, offline, 4, completed],
  [1, phone, 3, completed],
  [2, offline, 2, cancelled],
  [0, customerWork, 1],
]

const goal = '了解客户明年的采购计划'
const visitedRemark =
  '与负责人当面沟通了明年的采购计划和预算安排，客户对整体方案比较认可，希望进一步了解付款方式和交付周期，约定两周后带正式报价再次上门。'

/** The report at the end of a visit, in the form of its version. */
function reportOf(visit: Visit, version?: number): Partial<Visit> {
  const [{ modelCode, modelName }] = truckModels
  const intention = {
    ...blankIntention,
    predictBuyTime: buyMonthOf(visit, 2),
    intentionTruckRef: [{ predictBuyCarId: modelCode, predictBuyCarName: modelName, buyNum: 5 }],
  }
  if (!version) return { visitedRemark, buyWill: 1, intention, visitEvaluate: '满意', visitExpenseList: [] }
  if (version === 2) return {}
  return {
    visitedRemark,
    buyWill: 0,
    goalList: visit.goalList!.map(one => ({ ...one, flag: '1', feedBack: '客户已给出大致的数量和时间' })),
    harvestFlag: '1',
    harvest: '拿到了客户的预算范围',
    nextStepsContent: '准备正式报价',
    nextStepsTime: dayjs(visit.createTime).add(14, 'day').format('YYYY-MM-DD'),
  }
}

/** Visits of an earlier version to three customers. Without a version they have the oldest, flat form. */
export const demoEarlierVisits = (memberId: number, customers: Stored<Customer>[], version?: number) =>
  plans.map(([position, visitType, days, status]): Visit => {
    const customer = customers[position]
    const daysAgo = days > 0 ? dayjs(now()).diff(customer.createTime.slice(0, 10), 'day') - days : days
    const visit = demoVisit(memberId, customer, [visitType, daysAgo, status, { version: version ?? 1 }])
    const place = pick(customer, addressFields)
    const points = pick(visit, ['departAddress', 'startAddress', 'endAddress'])
    const hasGoal = version && visitType !== phone && !(version === 2 && daysAgo < 0)
    const planned = { ...visit, goalList: hasGoal ? [{ goal }] : [] }
    return {
      ...planned,
      ...mapValues(points, point => ({ ...place, actTime: point!.actTime })),
      version,
      selfDrive: '',
      planResult: version && visitType !== phone ? '' : goal,
      ...(!version && { intervieweePosition: '1', wechatNum: visit.intervieweePhone }),
      ...(version === 1 && { nextVisit: 0, buyWill: unanswered, intention: blankIntention }),
      ...(status === completed && reportOf(planned, version)),
    }
  })
