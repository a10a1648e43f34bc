/*
 * Builds made-up visits, to-dos and replacement-card applications for the sales demo, dated
 * relative to the current day so that the data doesn't age. Short plans name a type, a day and
 * perhaps a status, and demoVisit expands each into a full visit whose filled fields match how far
 * it has got. Variety comes from customer ids, positions and day counts, not from chance, so the
 * same customers on the same day give the same visits. demoVisits has to come first: demoTodos and
 * demoApplications look for suitable visits in a market that already holds them.
 */
import dayjs from 'dayjs'
import { groupBy, pick, range } from 'es-toolkit'
import { customerStatuses } from '@/api/customerBook'
import {
  firstStatusOf,
  listStatuses,
  respondents,
  todoTypes,
  visitStatuses,
  visitTypes,
  type BukaApplication,
  type VisitAddress,
} from '@/api/visits'
import { addressFields } from '@/utils/regions'
import { backdate } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { atMostNow, now, timeText } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { furtherSellers, hangzhou } from './cast'
import type { Customer } from './customerBook/market'
import { salesMarket } from './salesCustomers'
import {
  isCompleted,
  listStatusOf,
  type Point,
  type Visit,
  type VisitMarket,
  type VisitTodo,
} from './visits/visits'

const chen = cast.salesperson.memberId
/** A member's demo customers, whatever their status. */
export const customersOf = (memberId: number) => salesMarket.customers.demo(one => one.accountId === memberId)

/** A time so many minutes after half past eight. */
export function timeOf(daysAgo: number, minutes = 0) {
  // Counting from the start of the day makes the result independent of the present hour: timeOf(2,
  // 40) is 9:10 two days ago.
  const start = dayjs(now()).subtract(daysAgo, 'day').startOf('day')
  const time = timeText(start.add(510 + minutes, 'minute'))
  // Only today's times are limited by the clock. Past days need no limit, and planned ones, with
  // negative days, must stay in the future.
  return daysAgo ? time : atMostNow(time)
}

/**
 * Stands in for the customer's address when a visit has no customer, and is where trips depart
 * from.
 */
const office = {
  ...hangzhou,
  area: '330108',
  areaName: '滨江区',
  address: '江南大道588号',
}

/** A place and time of a visit. With `away`, it has coordinates: the larger the number, the further from the office. */
function pointAt(place: Partial<VisitAddress>, actTime: string, away?: number): Point {
  // The check is against undefined because 0 is a real value: it puts the point exactly at the
  // office, 120.2 and 30.2. With 9 the point lies at 120.38 and 30.1.
  const { provinceName, cityName, areaName, address } = place
  return {
    ...pick(place, addressFields),
    actTime,
    fullAddress: `${provinceName}${cityName}${areaName}${address}`,
    ...(away !== undefined && { longitude: 120.2 + away / 50, latitude: 30.2 - away / 90 }),
  }
}

/**
 * Keyed by visit type. Each type used in a plan needs an entry, even an empty one, because
 * demoVisit maps over it. The entry for offline visits must keep two goals, since yearOfVisits
 * picks between index 0 and 1.
 */
const goals: Record<number, string[]> = {
  1: ['了解用车需求', '介绍新车型'],
  2: [],
  3: ['回款跟进'],
  4: ['内部会议'],
  5: ['初次建立联系'],
}
const talks = [
  '客户介绍了现有线路和车辆更新计划，对补能时间比较关心。',
  '客户对比了两家的报价，希望首付再低一些，愿意安排试驾。',
  '客户明年新增一条港口短驳线路，需要换电站的配套方案。',
]
const photos = (text: string) => [{ url: demoPhoto(text), fileName: '未命名' }]

/**
 * The fields of a finished visit, in the shape of its version: version 3 nests the expense item,
 * others keep its type flat, and version 2 also splits the remark into a map. An even `nth` has an
 * expense and an odd one has none, so `hasExpense` and the list must test the same parity. For 8
 * the text is talks[2] and the amount 120 + 3 * 35 = 225.
 */
function reportOf(nth: number, version: number): Partial<Visit> {
  const visitContent = talks[nth % talks.length]
  const expense = { amount: 120 + (nth % 5) * 35, remark: '与客户工作餐', attachments: [] }
  const kind =
    version === 3
      ? { expenseContent: { item: { itemId: '1', item: '招待费' } } }
      : { expenseType: 1, expenseTypeName: '招待费' }
  return {
    visitContent,
    visitContents: { items: [{ itemId: '1', item: '商务洽谈' }], startTime: '', endTime: '' },
    visitedRemark: `活动内容：商务洽谈\n交谈内容：${visitContent}`,
    ...(version === 2 && {
      visitedRemarkMap: {
        visitedRemark: visitContent,
        futureOrder: visitContent,
        productProblem: '',
        businessBottleneck: '',
        other: '',
      },
    }),
    nextVisit: 0,
    nextStepsContent: '提供线路测算和报价方案',
    buyWill: 2,
    hasExpense: nth % 2 ? 0 : 1,
    visitExpenseList: nth % 2 ? [] : [{ ...expense, ...kind }],
  }
}

/** A demo visit. Days ago are negative for a planned one, and without a status it has the first one of its type. */
export type Plan = [visitType: number, daysAgo: number, status?: number, more?: Partial<Visit>]

/**
 * Expands a plan into a visit. Without a customer it has no interviewee and takes place at the
 * office.
 */
export function demoVisit(memberId: number, customer: Stored<Customer> | undefined, plan: Plan): Visit {
  const first = firstStatusOf(plan[0])
  // The version is taken out of `more` because it also decides the shape of the report. Without
  // one the visit is version 3.
  const [visitType, daysAgo, status = first, { version = 3, ...more } = {}] = plan
  // The seed for all variation in this visit. Customer 7 and 12 days give 19: the second text, no
  // expense, and a distance of 3 + 1 = 4.
  const nth = (customer?.id ?? 0) + Math.abs(daysAgo)
  const place = customer ?? office
  const contact = customer?.contactInfos?.[0]
  /** Whether the visit has taken the step that leads on from this status. */
  const hasTaken = (step: number) => first <= step && step < status && status < visitStatuses.cancelled
  const isLocated = visitType !== visitTypes.phone
  // Between 3 and 11, so the place of a visit never coincides with the office at 0.
  const away = 3 + (nth % 9)
  // Each step adds its fields only if hasTaken allows it, so a cancelled visit has none of them.
  // With a first status of 1 and a present one of 3, below cancelled, the departure is left out,
  // the visit begins at 9:10 and it has both start and end. A planned visit counts as created
  // today, not on its future day. `more` is spread last so that a plan can replace anything set
  // before it.
  return {
    memberId,
    version,
    visitType,
    status,
    customerId: customer?.id,
    intervieweeId: contact?.id,
    intervieweeName: contact?.name,
    intervieweePhone: contact?.phone,
    createTime: timeOf(Math.max(0, daysAgo)),
    planResult: isLocated ? '' : '了解客户近期的用车计划',
    goalList: goals[visitType].map(goal => ({
      goal,
      flag: status === visitStatuses.completed ? 1 : undefined,
    })),
    planAddress:
      visitType === visitTypes.cold ? { actTime: timeOf(daysAgo) } : pointAt(place, timeOf(daysAgo)),
    ...(hasTaken(first) && { beginTime: timeOf(daysAgo, [0, 40, 70][first]) }),
    ...(hasTaken(0) && { selfDrive: 1, departAddress: pointAt(office, timeOf(daysAgo), 0) }),
    ...(hasTaken(1) && {
      isWeight: 1,
      startAddress: pointAt(place, timeOf(daysAgo, 40), away),
      startAttachments: photos('到达现场'),
    }),
    ...(hasTaken(2) && {
      ...reportOf(nth, version),
      endAddress: isLocated ? pointAt(place, timeOf(daysAgo, 85), away) : { actTime: timeOf(daysAgo, 85) },
      endAttachments: isLocated ? photos('拜访结束') : [],
    }),
    ...more,
  }
}

/** The fields of an order from the hotline. */
const hotline = (nth: number): Partial<Visit> => ({
  version: 2,
  source: 2,
  opportunityNo: `SJ${dayjs(now()).format('YYYYMM')}${nth}`,
  assistId: cast.secondSalesperson.memberId,
  planResult: '',
  assistantSummary: '客户来电咨询换电牵引车的价格和交付周期，希望尽快回电。',
})

/** The fields of a visit in which the customer has complained about the product. */
const voice = (daysAgo: number): Partial<Visit> => {
  // Replaces the text that reportOf has chosen, as these fields reach demoVisit through `more`.
  const visitContent = '客户反映两台牵引车入冬后续航下降明显，希望安排工程师上门检查电池。'
  // 85 minutes after half past eight is 9:55, the same moment at which demoVisit ends the visit.
  const soundTime = timeOf(daysAgo, 85)
  return {
    customerSound: 1,
    soundType: '1',
    productType: '1',
    needHelp: 1,
    visitContent,
    visitedRemark: visitContent,
    soundTime,
  }
}

const versionTwo = { version: 2 }

const { offline, phone, customerWork, innerWork, cold } = visitTypes
const { planned, departed, started, completed, cancelled } = visitStatuses

/** 陈立's visits, each with its customer's position among his. */
const chensPlans = (): [position: number | undefined, ...Plan][] => [
  [15, offline, 0],
  [16, offline, 0, departed],
  [17, offline, 0, started],
  [18, phone, 0],
  [19, customerWork, 0, started, versionTwo],
  [20, offline, -1, planned, versionTwo],
  [21, customerWork, -2],
  [undefined, innerWork, -1],
  [undefined, innerWork, 0, started],
  [undefined, cold, -1],
  [undefined, cold, 0, started],
  [14, offline, 0, completed],
  [22, offline, 2, completed, voice(2)],
  [
    23,
    phone,
    1,
    completed,
    { ...hotline(1), responseTime: timeOf(1, 12), responsedPosition: respondents.visitor },
  ],
  [21, customerWork, 3, completed],
  [undefined, innerWork, 4, completed],
  [20, cold, 5, completed],
  [15, offline, 1, started],
  [16, customerWork, 2, started],
  [17, offline, 3, started, versionTwo],
  [undefined, innerWork, 2, started],
  [undefined, cold, 3, started],
  ...[1, 2, 3, 4, 5].flatMap((type): [number | undefined, ...Plan][] => [
    [type < innerWork ? 17 + type : undefined, type, 5 + type],
    [type < innerWork ? 20 + type : undefined, type, 3 + type, cancelled, versionTwo],
  ]),
]

/**
 * The visits to the customer at this position: most were visited before, some will be soon, and a few have called the
 * hotline.
 */
const plansAt = (position: number): Plan[] => [
  ...Array.from({ length: position % 6 ? position % 4 : 3 }, (_, nth): Plan => [
    1 + ((position + nth) % 3),
    12 + position + nth * 40,
    completed,
    { version: nth ? 2 : 3 },
  ]),
  ...(position % 11 === 2 ? [[offline, -6] as Plan] : []),
  ...(position === 11 ? [[phone, 0, started, hotline(position)] as Plan] : []),
]

/**
 * The same visits without those before the customer was added. A customer who is dormant or has no owner wasn't visited
 * in the last three months.
 */
function usualPlans({ customerStatus, createTime }: Customer, position: number) {
  // At position 2, plansAt gives visits 14 and 54 days ago and one planned in 6 days. An owned
  // customer keeps all three; any other has them 104 and 144 days ago, and the planned one is
  // dropped.
  const plans = plansAt(position).flatMap(([type, daysAgo, ...rest]): Plan[] => {
    if (customerStatus === customerStatuses.owned) return [[type, daysAgo, ...rest]]
    return daysAgo > 0 ? [[type, daysAgo + 90, ...rest]] : []
  })
  // Runs after the shift by 90 days, so the final day is what counts. Times are compared as text,
  // which needs both to be written in the same sortable form.
  return plans.filter(([, daysAgo]) => timeOf(daysAgo) > createTime)
}

/** Hotline orders of 李娜 in which 陈立 assists: one waits, one is closed. */
function assistedVisits() {
  const li = cast.secondSalesperson.memberId
  // `assistId` must follow the spread, since hotline names the second salesperson as assistant,
  // who is the owner of these visits.
  const order = (nth: number) => ({
    ...hotline(nth),
    assistId: chen,
    planResult: '回电了解购车需求，并预约上门。',
  })
  const closed = {
    responseTime: timeOf(2, 12),
    responsedPosition: respondents.second,
    assistVisitedRemark: '已回电，客户下周看车。',
  } as const
  // A position beyond the end of the list would quietly give a visit without a customer.
  return [
    demoVisit(li, customersOf(li)[5], [phone, 0, started, order(31)]),
    demoVisit(li, customersOf(li)[3], [phone, 2, completed, { ...order(32), ...closed }]),
  ]
}

/** Visits of the further sellers: on most of the last days, and every three weeks in the year before. */
const yearOfVisits = () =>
  furtherSellers.flatMap(({ memberId }, seller) => {
    const customers = customersOf(memberId)
    // The offset by seller keeps their calendars apart. The first seller has visits 1, 2, 4, 5, 7
    // and 8 days ago, then 11, 32, 53 and so on; the second starts the longer series at 13.
    const days = [...range(10).filter(day => (day + seller) % 3), ...range(11 + 2 * seller, 365, 21)]
    return days.map((daysAgo, nth) => {
      // Moves through customers and results together, starting one further for each seller. Turn 3
      // has a goal that wasn't reached, turn 2 a visit without harvest.
      const turn = nth + seller
      const goalList = [{ goal: goals[offline][nth % 2], flag: turn % 5 === 3 ? 0 : 1 }]
      const result = { goalList, harvestFlag: turn % 4 === 2 ? '0' : '1' }
      return demoVisit(memberId, customers[turn % customers.length], [offline, daysAgo, completed, result])
    })
  })

export function demoVisits(): Visit[] {
  // Positions count within one owner's customers and start at 0 for each, so the patterns of
  // plansAt repeat for every owner.
  const byOwner = Object.values(groupBy(salesMarket.customers.demo(), one => one.accountId))
  const chens = customersOf(chen)
  const zhang = cast.thirdSalesperson.memberId
  return [
    ...byOwner.flatMap(customers =>
      customers.flatMap((one, position) =>
        usualPlans(one, position).map(plan => demoVisit(one.accountId, one, plan)),
      ),
    ),
    ...chensPlans().map(([position, ...plan]) =>
      demoVisit(chen, position === undefined ? undefined : chens[position], plan),
    ),
    demoVisit(zhang, customersOf(zhang)[0], [offline, 0, completed, { isReturning: true }]),
    ...assistedVisits(),
    ...yearOfVisits(),
  ]
}

/**
 * `daysLeft` counts to the deadline and is negative once that has passed. `more` can move the
 * to-do on from its open state.
 */
type TodoPlan = [
  position: number,
  subType: number,
  daysLeft: number,
  content: string,
  more?: Partial<VisitTodo>,
]

/**
 * Positions refer to the same customer list as in chensPlans, so to-dos and visits meet at the
 * same customers.
 */
const todoPlans: TodoPlan[] = [
  [16, todoTypes.longUnvisited, 5, '该客户已超过60天没有拜访记录'],
  [20, todoTypes.firstVisit, 3, '新建档客户尚未完成首次拜访'],
  [22, todoTypes.dissatisfied, 7, '本季度满意度回访得分低于80分'],
  [21, todoTypes.mayLeave, 0, '客户近期多次向竞品询价'],
  [23, todoTypes.complaint, -2, '客户投诉配件到货时间过长'],
  [19, todoTypes.mayLeave, -6, '客户车辆连续30天未上线', { formerMemberId: cast.secondSalesperson.memberId }],
  [
    18,
    todoTypes.dissatisfied,
    4,
    '客户对交车培训不满意',
    { state: 'inApproval', improveNeedDays: 15, summary: '已安排工程师下周上门复训。' },
  ],
  [14, todoTypes.mayLeave, -3, '客户合同到期后未续签', { state: 'done', summary: '客户已确认下月续签。' }],
]

/** 陈立's to-dos about his customers. */
export function demoTodos({ visits }: VisitMarket, startApproval: (todo: Stored<VisitTodo>) => number) {
  const customers = customersOf(chen)
  return todoPlans.map(([position, subType, daysLeft, content, more]) => {
    // The remainder keeps a position valid when the list is shorter, but there must be at least
    // one customer.
    const customerId = customers[position % customers.length].id
    // Each to-do spans ten days: with 3 left it was created 7 days ago, and with -6 it was created
    // 16 days ago and fell due 6 days ago.
    const todo: Stored<VisitTodo> = {
      id: newId(),
      memberId: chen,
      customerId,
      subType,
      content,
      state: 'open',
      createTime: timeOf(10 - daysLeft),
      overdueTime: timeOf(-daysLeft),
      ...more,
    }
    if (todo.state === 'open') return todo
    // A to-do that has been dealt with points to the first completed visit to its customer, or to
    // none if there isn't one.
    const visitId = visits.find(one => one.customerId === customerId && isCompleted(one))?.id
    // Both outcomes are dated 4 days ago, so `daysLeft` may be at most 6 here, or the to-do would
    // end before it was created. Any state other than open and done starts an approval, which is
    // then moved back to that day.
    const rest =
      todo.state === 'done'
        ? { finishTime: timeOf(4) }
        : { approvalId: backdate(startApproval(todo), timeOf(4)) }
    return { ...todo, visitId, ...rest }
  })
}

/** An application for a replacement card, which sets the end of a visit that has timed out. */
export function demoApplications(market: VisitMarket, version = 2, talk = talks[0]): BukaApplication[] {
  // The status is worked out from the market, not read from the visit, so the market must be
  // complete enough for listStatusOf.
  const visit = market.visits.find(
    one =>
      one.version === version &&
      one.visitType === offline &&
      listStatusOf(market, one) === listStatuses.timedOut,
  )
  // Without a matching visit there are simply no applications.
  if (!visit) return []
  const {
    id,
    intervieweeId = '',
    intervieweeName = '',
    intervieweePhone = '',
    goalList = [],
    startAddress,
  } = visit
  // Relies on a timed-out visit having been started. A start at 9:10 gives an end at 11:10.
  const actTime = timeText(dayjs(startAddress!.actTime).add(2, 'hour'))
  // The end is claimed at the place where the visit started, and each goal is marked as reached,
  // with the flag as text where the visit itself holds a number.
  return [
    {
      visitId: id,
      intervieweeId,
      intervieweeName,
      intervieweePhone,
      customerId: '',
      customerName: '',
      bukaType: '1',
      endAddress: { ...(startAddress as VisitAddress), actTime, remark: '手机没电，未能结束拜访' },
      endAttachments: photos('补卡凭证'),
      goalList: goalList.map(({ goal }) => ({ goal, flag: '1' })),
      visitContents: { items: [{ itemId: '1', item: '商务洽谈' }] },
      visitContent: talk,
    },
  ]
}
