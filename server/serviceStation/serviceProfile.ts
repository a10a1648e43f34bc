/*
 * Builds a staff member's monthly profile: weighted scores, working hours, service orders and part
 * sales. Each of the four functions takes the month from the request and the person from the call,
 * so nobody can ask for someone else's figures. Dates are matched by their beginning, so the month
 * has to be written as in the stored dates, such as `2030-03`. Only the scores are made up; the
 * rest is read from the records.
 */
import { round, sumBy } from 'es-toolkit'
import { factoryService, homeStations } from '@/api/audience'
import { busiTypes, paymentStatuses } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/serviceProfile'
import { minutesOf } from '@server/clockIn/clocks'
import { minutesBetween } from '@server/core/clock'
import { latestBy } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { signedReviewOf } from '@server/stations/reviews'
import { days, matters } from './employeeManage/records'
import { toYuan } from './cents'
import { paymentOrders } from './payment'
import { codesOf, serviceOrders } from './serviceOrder'
import { sales } from './terminalSales/sales'

/** The positions by their codes, each with its name, its jobs and the weights of its indicators. */
const positions: Record<string, [name: string, jobs: string[], weights: Record<string, number>]> = {
  2: [
    '服务总',
    ['大客户专员', '服务经理'],
    { 车辆销售: 5, 客户满意度: 25, 区域服务主任得分: 20, 客户拜访完成率: 20, 配件得分: 20, 客户投诉: 10 },
  ],
  3: [
    '服务主任',
    ['主管', '站长'],
    { 区域直服人员得分: 40, 配件销售额: 25, 拜访计划完成率: 15, 首保得分: 10, 技改完成率: 10 },
  ],
  4: [
    '工程师',
    ['服务工程师', '技师', '服务顾问'],
    { 工作时长: 15, 客户满意度: 20, 配件销售额: 20, 按时到达率: 15, 按时完工率: 15, 索赔及时率: 15 },
  ],
}

/** A member's profile. Its scores are demo data, always the same for a person and a month. */
function portraitOf({ month }: { month: string }, { member }: Call): api.ServicePortrait {
  // The first position that lists the member's job applies. Any other job gets code 5, its own
  // name and no indicators, and both totals are then 0.
  const [positionCode, [positionDesc, , weights]] = Object.entries(positions).find(([, [, jobs]]) =>
    jobs.includes(member.position),
  ) ?? ['5', [member.position, [], {}]]
  // Scores lie between 68 and 99. User 3 in `2030-03` gets 68 + (3 + 15 + 13) % 32 = 99 for the
  // second indicator. A month without a readable number counts as 0.
  const portraitItemList = Object.entries<number>(weights).map(([label, weight], index) => ({
    label,
    weight,
    score: 68 + ((member.userId + (Number(month.slice(5)) || 0) * 5 + index * 13) % 32),
    averageScore: 78 + ((index * 5) % 11),
  }))
  // The weights of each position add up to 100, so dividing by 100 gives a mean. New weights have
  // to keep that sum.
  const weighted = (field: 'score' | 'averageScore') =>
    round(sumBy(portraitItemList, item => item[field] * item.weight) / 100, 1)
  return {
    positionCode,
    positionDesc,
    portraitItemList,
    workerName: member.name,
    score: weighted('score'),
    avgScore: weighted('averageScore'),
  }
}

/**
 * Days without a clock entry are left out, even if work was planned for them.
 */
const timesOf = ({ month }: { month: string }, { member }: Call): api.EngineerTime[] =>
  days
    .all(day => day.memberId === member.id && day.date.startsWith(month) && day.clocks.length > 0)
    .sort(latestBy('date'))
    .map(({ id, date, clocks }) => {
      const work = matters.where('calendarId', id).filter(one => one.typeName !== 'VOCATION')
      // Three measures of one day: the time clocked for the day, the time planned for its matters,
      // and the time clocked on those matters. A matter without a usable plan adds 0.
      return {
        date,
        signDurationString: String(minutesOf(clocks)),
        workDurationString: String(
          sumBy(work, one => minutesBetween(one.planStartTime, one.planEndTime) ?? 0),
        ),
        effectWorkDurationString: String(sumBy(work, one => minutesOf(one.clocks))),
      }
    })

/**
 * The way is timed from the last dispatch, so a change of crew starts the count again. The repair
 * runs from its start mark to its finish mark.
 */
const ordersOf = ({ month }: { month: string }, { user, org }: Call): api.EngineerOrder[] =>
  serviceOrders
    .where('orgId', org.id)
    .filter(order => order.workerIdList.includes(user.id) && order.submitTime.startsWith(month))
    .map(order => ({
      ...codesOf(order),
      orderNo: order.orderNo,
      submitTime: order.submitTime,
      arriveDuration: minutesBetween(order.dispatches.at(-1)?.time, order.marks.arrive?.time),
      repairDuration: minutesBetween(order.marks.start?.time, order.marks.finish?.time),
      satisfaction: signedReviewOf(order.id)?.maintenanceResult,
    }))

/** The payments for parts that a member has sold, less refunds. */
const salesOf = ({ month }: { month: string }, { member }: Call): api.PartsSale[] =>
  paymentOrders
    .all(
      one =>
        sales.get(one.linkBusiId)?.memberId === member.id &&
        one.busiType === busiTypes.sale &&
        one.status === paymentStatuses.paid &&
        Boolean(one.payTime?.startsWith(month)),
    )
    .map(({ linkBusiNo, customer, payTime = '', paidCents, refundedCents = 0 }) => ({
      orderNo: linkBusiNo,
      customerName: customer.customerName,
      payTime,
      orderAmt: toYuan(paidCents - refundedCents),
    }))

// Each function is served twice, once for the factory's service staff and once for the stations,
// with the same result for the same caller.
serve(api.getMyPortrait, factoryService, portraitOf)
serve(api.getEngineerTime, factoryService, timesOf)
serve(api.getWorkOrder, factoryService, ordersOf)
serve(api.getAccessoriesSalesInformation, factoryService, salesOf)
serve(api.getMyPortraitShop, homeStations, portraitOf)
serve(api.getEngineerTimeShop, homeStations, timesOf)
serve(api.getWorkOrderShop, homeStations, ordersOf)
serve(api.getAccessoriesSalesInformationShop, homeStations, salesOf)
