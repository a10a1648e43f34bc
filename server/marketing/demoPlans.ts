/*
 * Builds the demo month plans, their goals and the approval requests that belong to them. A short
 * table lists plans by member, month and status, and further sellers get a generated year of
 * approved plans. `listedPlan` and `demoPlanRequests` both derive an id from a plan's position in
 * the same table, which is what ties a plan to its request. Months are counted from the present
 * one, so the data stays current whenever it is seeded.
 */
import { range } from 'es-toolkit'
import { firstOfMonth, planStatuses, wholeTrucks } from '@/api/monthPlans'
import { cast, type Actor } from '@server/core/cast'
import { atMostNow, inMonths, thisMonth, timeAgo } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import { addDemoApprovals } from '@server/core/demoApprovals'
import { furtherSellers } from './cast'
import type { Customer } from './customerBook/market'
import { demoCustomersOf, demoRequest } from './demoWork'
import { textOf, truckModels } from './dictionaries'
import {
  labelsOf,
  pageOfPlan,
  type CareRow,
  type IssuedGoal,
  type Plan,
  type PlanRow,
} from './monthPlans/plans'
import { salesMarket } from './salesCustomers'
import { salesPeople } from './salesOrganisation'

const chen = cast.salesperson
/**
 * The id of the first listed plan and of its request. The nine plans take 860 to 868, so inserting
 * one in the middle moves the ids of those after it.
 */
const firstId = 860
/** Plans are submitted on the 26th of the month before, or yesterday if that still lies ahead. */
const submitted = (month: string) => [`${inMonths(-1, month)}-26 10:12:00`, timeAgo(1, 'day')].sort()[0]

const { draft, waiting, rejected, approved } = planStatuses

/** Plans by member, month and status. The customers are given by their positions in the member's list. */
const plans: [by: Actor, monthsAhead: number, status: number, customers: number[]][] = [
  [chen, 0, approved, [4, 13, 22]],
  [chen, -1, approved, [4, 6, 10, 12]],
  [chen, -2, approved, [1, 7, 17]],
  [chen, -3, rejected, [2, 9]],
  [chen, -4, waiting, [5, 11]],
  [chen, -5, draft, [14]],
  [cast.secondSalesperson, 0, approved, [1, 4]],
  [cast.secondSalesperson, -1, approved, [1, 2]],
  [cast.jiangsuSalesperson, 0, approved, [2, 5]],
]

/** A customer's row in a demo plan. `index` varies its figures. */
export function demoRow(
  customer: Stored<Customer>,
  month: string,
  index: number,
  book = salesMarket,
): PlanRow {
  // The row's place in the plan, not the customer, decides the truck model and the figures.
  const { modelCode, modelName } = truckModels[index % truckModels.length]
  const buyNum = [12, 6, 20, 4][index % 4]
  // The third row shows a purchase in the following month: it still names 20 trucks, but its goal
  // for this month is 0.
  const isLater = index === 2
  const goal = isLater ? 0 : buyNum
  return {
    ...labelsOf(book, customer),
    id: newId(),
    goal,
    buyNum,
    totalBuyNum: buyNum,
    haveOrder: 0,
    lostOrder: 0,
    buyMonth: firstOfMonth(isLater ? inMonths(1, month) : month),
    visitFrequencyNum: '4',
    needCompanyLeader: index ? 0 : 1,
    sceneType: customer.sceneType,
    sceneTypeName: textOf('sceneType', customer.sceneType),
    transportScale: 80 + index * 35,
    onewayMileage: 45 + index * 20,
    transportDesc: '现有燃油车承担主要运量，旺季运力缺口约两成。',
    haveStation: 1,
    stationCount: 1 + index,
    chargingGunCount: 8 + index * 4,
    meetRequire: 1,
    haveStationPlan: -1,
    modifyTime: submitted(month),
    intentionList: [
      {
        id: newId(),
        predictBuyCarId: modelCode,
        predictBuyCarName: modelName,
        buyNum,
        goal,
        vehicleSalesMode: wholeTrucks,
        vehicleSalesModeName: '整车销售',
        week: 3,
        day: 21,
      },
    ],
  }
}

/** A logged change of a row in this month. */
const demoChange = (row: PlanRow, month: string) => {
  // The state after the change is the row as the plan has it now. The state before differs in
  // `transportScale`, 60 against at least 80, so that there is a difference to show.
  const after = { ...row, intentionList: row.intentionList!.map(one => ({ ...one, optType: 0 })) }
  return {
    id: newId(),
    createTime: `${month}-08 15:30:00`,
    changeType: '3',
    changeReason: '4',
    otherReason: '客户新签了一条运输线路',
    beforeChange: JSON.stringify({ ...after, transportScale: 60 }),
    afterChange: JSON.stringify(after),
  }
}

/**
 * The open tail lets tables with further columns, such as the customers' positions above, be
 * passed as they are.
 */
type ListedPlan = [by: Actor, monthsAhead: number, status: number, ...unknown[]]

/** A demo plan, whose request has the same id. Last month's plan has been changed since its approval. */
export function listedPlan(
  id: number,
  [{ memberId }, monthsAhead, status]: ListedPlan,
  rowsOf: (month: string) => PlanRow[],
): Stored<Plan> {
  const month = inMonths(monthsAhead)
  const time = submitted(month)
  const rows = rowsOf(month)
  // The times follow the status: a draft has neither request nor submission time, a waiting plan
  // only those two, and a decided one also the time of its rejection or approval, equal to that of
  // submission.
  return {
    id,
    memberId,
    month,
    status,
    rows,
    canceled: [],
    changes: monthsAhead === -1 && rows.length ? [demoChange(rows[0], month)] : [],
    ...(status !== draft && { auditId: id, submitTime: time }),
    ...(status === rejected && { rejectTime: time }),
    ...(status === approved && { passTime: time }),
  }
}

const listedPlans = () =>
  plans.map((plan, index) => {
    const [by, monthsAhead, , positions] = plan
    const customers = demoCustomersOf(by)
    // Positions beyond the member's list are skipped, and `nth` counts the customers that remain.
    const rowsOf = (month: string) =>
      positions.flatMap(position => customers[position] ?? []).map((one, nth) => demoRow(one, month, nth))
    // The share falls with age: the plan of three months ago has 30 - 3 = 27.
    return { ...listedPlan(firstId + index, plan, rowsOf), marketShare: 30 + monthsAhead }
  })

/** Each further seller has planned every month of the last year. Some have changed this month's plan on its first day. */
const yearOfPlans = () =>
  furtherSellers.flatMap((by, seller) => {
    const customers = demoCustomersOf(by)
    // Zero is the present month, so the plans reach back eleven months. They get no id or
    // `auditId` here, unlike the listed ones.
    return range(12).map((monthsAgo): Plan => {
      const month = inMonths(-monthsAgo)
      const time = submitted(month)
      // The present month has three rows and earlier ones two. Steps of two from a start that
      // shifts with seller and month vary the customers: seller 1, three months ago, begins at 4
      // and goes on with 6, wrapping at the list's end.
      const rows = range(monthsAgo ? 2 : 3).map(nth =>
        demoRow(customers[(seller + monthsAgo + 2 * nth) % customers.length], month, nth),
      )
      // Seller 0 has changes in the plans of 0, 3, 6 and 9 months ago, seller 1 in those of 2, 5,
      // 8 and 11.
      const isChanged = (seller + monthsAgo) % 3 === 0
      return {
        memberId: by.memberId,
        month,
        status: approved,
        marketShare: 30,
        rows,
        canceled: [],
        changes: isChanged
          ? [{ ...demoChange(rows[0], month), createTime: atMostNow(`${month}-01 08:30:00`) }]
          : [],
        submitTime: time,
        passTime: time,
      }
    })
  })

/** A member's goals, which hold since half a year ago. With `lacksNextMonth`, next month's isn't there yet. */
export const issuedGoals = (memberId: number, goal: number, lacksNextMonth: boolean): IssuedGoal[] => [
  { memberId, month: inMonths(-6), goal },
  ...(lacksNextMonth
    ? [
        { memberId, month: inMonths(1), goal: null },
        { memberId, month: inMonths(2), goal },
      ]
    : []),
]

/**
 * The entries are functions, so customers and months are looked up when seeding calls them and not
 * on import.
 */
export const planSeeds = {
  plans: () => [...listedPlans(), ...yearOfPlans()],

  // One salesperson's goal for next month is null, followed by a normal one for the month after,
  // which provides a case of a goal not yet issued.
  goals: () => salesPeople().flatMap(({ id }) => issuedGoals(id, 15, id === cast.thirdSalesperson.memberId)),

  careRows: (): CareRow[] => [
    {
      memberId: chen.memberId,
      month: thisMonth(),
      customerId: demoCustomersOf(chen)[1].id,
      planVisitCount: 2,
    },
  ],
}

/** The requests by which a market's listed plans were submitted to managers, with ids from `first` on. */
export const demoPlanRequests = (
  listed: ListedPlan[],
  { kind, root, first, managerIds }: { kind: string; root: string; first: number; managerIds?: number[] },
) =>
  listed.flatMap(([by, monthsAhead, status], index) => {
    // A draft was never submitted and has no request. Its id is skipped, not reused, since the
    // index still counts it; otherwise the later requests would no longer match their plans.
    if (status === draft) return []
    const id = first + index
    const month = inMonths(monthsAhead)
    const request = {
      id,
      kind,
      title: `拜访计划：${by.name} ${month}`,
      by,
      time: submitted(month),
      data: { memberId: by.memberId, month },
      appUrl: pageOfPlan(root, id),
    }
    // A waiting plan isn't in this map, so its request gets undefined as its outcome.
    return demoRequest(
      request,
      ({ [rejected]: 'rejected', [approved]: 'passed' } as const)[status],
      managerIds,
    )
  })

// Must use the same table and first id as `listedPlans`, or the plans' `auditId` would point to
// other requests.
addDemoApprovals(() =>
  demoPlanRequests(plans, { kind: '销售拜访计划', root: '/marketing/crm/visit/monthPlan', first: firstId }),
)
