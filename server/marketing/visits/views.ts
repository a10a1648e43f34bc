/*
 * Turns stored visits into what the pages show: a row of the list, the full record, and the short
 * form for a customer's history. Nothing here writes to the market. `visitRecordOf` combines the
 * most sources: the stored visit, the customer as `visitedCustomer` reads him now, the member's
 * rights and the market's `shownOf`. What a member gets depends on those rights, since contact
 * numbers may be masked and the customer's present needs go only to a visitor who can still edit
 * and may modify the customer.
 */
import dayjs from 'dayjs'
import { mapValues, omit, pick, sortBy, sumBy } from 'es-toolkit'
import { unanswered, type CustomerIntention, type PastVisit } from '@/api/customerBook'
import {
  isFourZeroZero,
  listStatuses,
  visitTypes,
  type VisitIntention,
  type VisitListRow,
  type VisitRecord,
} from '@/api/visits'
import { distance } from '@/utils/coordinates'
import { isSame } from '@/utils/form'
import { maskMiddle } from '@/utils/format'
import type { Stored } from '@server/core/database'
import type { Call } from '@server/core/serve'
import { members, type Member } from '@server/core/people'
import type { Customer } from '@server/marketing/customerBook/market'
import { recordOf } from '@server/marketing/customerBook/views'
import {
  completedVisits,
  demandIn,
  endTimeOf,
  isReturning,
  listStatusOf,
  remarkOf,
  rightsOn,
  statusOf,
  type Point,
  type Visit,
  type VisitMarket,
} from './visits'
import { withLocalTimes } from './zones'

/** The kilometres of a visit to which the visitor drove himself, from point to point. */
export function milesOf(visit: Visit) {
  // Both the number 1 and the text "1" count as driving himself.
  if (Number(visit.selfDrive) !== 1) return 0
  const { departAddress, startAddress, midPoints = [], endAddress, returnTrip } = visit
  // A stop on the way may lie before the start.
  const stops = sortBy<Point>(
    [startAddress ?? {}, ...midPoints.map(one => one.address)],
    [point => point.actTime ?? ''],
  )
  // A point without coordinates is left out, and the way then runs straight between its
  // neighbours.
  const points = [departAddress, ...stops, endAddress, returnTrip?.address]
    .filter(point => point?.longitude && point.latitude)
    .map(point => ({
      longitude: Number(point!.longitude),
      latitude: Number(point!.latitude),
      datum: point!.datum,
    }))
  // The index counts from 0 in the shortened list, so `points[before]` is the point preceding
  // `point`. For A, B and C the pairs are A to B and B to C; legs of 4200 and 1300 metres give
  // 5.5. Fewer than two points give 0.
  return sumBy([...points.slice(1).entries()], ([before, point]) => distance(points[before], point)) / 1000
}

const withoutCustomer: Record<number, string> = {
  [visitTypes.innerWork]: '内部事务工作',
  [visitTypes.cold]: '陌拜客户',
}

/**
 * The book's name comes first, so a lead that has become a customer appears under its present
 * name. Then follow the lead's name and a label for the type of visit.
 */
export const customerNameOf = ({ book }: VisitMarket, { customerId, clueName, visitType }: Visit) =>
  book.customers.get(customerId)?.name ?? clueName ?? withoutCustomer[visitType] ?? ''

export function rowOf(market: VisitMarket, visit: Stored<Visit>): VisitListRow {
  const customer = market.book.customers.get(visit.customerId)
  const visitStatus = listStatusOf(market, visit)
  const ended = endTimeOf(visit)
  // The visits come latest first. A row that isn't completed takes the latest one, and a completed
  // row the first that ended before it. With ends on days 9, 5 and 2, the row of day 5 shows day
  // 2. The strict comparison keeps a visit from being its own predecessor.
  const before = completedVisits(market, visit.customerId).find(
    one => visitStatus !== listStatuses.completed || endTimeOf(one) < ended,
  )
  const miles = milesOf(visit)
  // The market's own planned time wins, and the plan's address only fills in if the market gives
  // none.
  const { mcsName, planVisitTime = visit.planAddress?.actTime } = market.rules.shownOf(visit)
  return {
    id: visit.id,
    version: visit.version,
    visitType: visit.visitType,
    visitStatus,
    customerName: customerNameOf(market, visit),
    mcsName,
    customerType: customer?.type,
    customerCate: customer?.customerCate,
    source: visit.source,
    linkMan: visit.intervieweeName,
    customerPhone: visit.intervieweePhone ?? visit.cluePhone,
    tripMilesStr: miles ? miles.toFixed(1) : '',
    lastVisitTime: before && endTimeOf(before),
    planVisitTime,
    hasEndTrip: isReturning(market, visit) ? 0 : 1,
    needShowTips: visitStatus === listStatuses.underWay && market.rules.timesOut(visit),
  }
}

/** A customer's requirement as an intention, with the competitors that the visit has noted. */
const intentionOf = (requirement: CustomerIntention, noted?: VisitIntention): VisitIntention => ({
  id: requirement.id ?? '',
  predictBuyTime: requirement.predictBuyTime,
  intentionTruckRef: requirement.truckRefResps,
  demandFlag: requirement.demandFlag,
  demandCloseReason: requirement.demandCloseReason ?? '',
  competitivenessFlag: noted?.competitivenessFlag ?? '',
  visitCompetitiveness: noted?.visitCompetitiveness ?? [],
})

/** The customer as the member sees him on a visit, with his present requirements. */
export function visitedCustomer(
  { book }: VisitMarket,
  customer: Stored<Customer>,
  member: Stored<Member>,
  noted?: VisitIntention,
) {
  const record = recordOf(book, customer, member)
  const { intentionResps, customerCate, classificationName, typeName, levelName, contactInfos } = record
  // The requirement that the visit noted is kept even if it has been closed since. Without a match
  // the first open one is taken, and if there is none either, the visit's own note is shown below.
  const requirement =
    intentionResps.find(one => isSame(one.id, noted?.id)) ?? intentionResps.find(one => one.demandFlag)
  return {
    shown: {
      customerId: customer.id,
      customerName: customer.name,
      customerCate,
      classificationName,
      typeName,
      levelName,
    },
    contactInfos,
    owner: record.canModify,
    needs: {
      intention: requirement ? intentionOf(requirement, noted) : noted,
      transport: record.transport as VisitRecord['transport'],
      customerBlockList: record.customerBlockList,
    },
  }
}

/** Within so many minutes the customer of a hotline order has to be called. */
export const responseLimit = 30

export function responseOf({ responseTime, createTime, memberId, assistId }: Visit) {
  // `diff` drops the started minute: a call after 30 minutes and 59 seconds counts as 30 and is in
  // time, one after 31 minutes is late. Without a response dayjs would take the present time, so
  // `isLate` is used only if there is one.
  const isLate = dayjs(responseTime).diff(createTime, 'minute') > responseLimit
  return {
    isOvertime: responseTime ? (isLate ? 1 : 0) : unanswered,
    interviewerName: members.get(memberId)?.name,
    assistInterviewerName: members.get(assistId)?.name,
  } as const
}

/**
 * A phone number or WeChat account as the member may see it. As on the customer's page, it is masked for people who may
 * only read.
 */
export function numberFor(
  { id }: Stored<Member>,
  { memberId, assistId }: Visit,
  number: string | undefined,
  canModifyCustomer?: boolean,
) {
  // The visitor and the second salesman see the full number, whatever their rights on the customer
  // are.
  const isConcerned = [memberId, assistId].includes(id)
  return isConcerned || canModifyCustomer ? number : maskMiddle(number)
}

/**
 * A visit as its pages show it. While it can be changed, it has the customer's present data, and afterwards those that
 * it has stored.
 */
export function visitRecordOf(market: VisitMarket, visit: Stored<Visit>, call: Call) {
  const { member } = call
  const customer = market.book.customers.get(visit.customerId)
  // Undefined for a visit without a customer in the book, such as one to a lead. The fields taken
  // from it are then missing, and numbers are masked for everyone but the two people on the visit.
  const visited = customer && visitedCustomer(market, customer, member, visit.intention)
  const { canEdit } = rightsOn(market, visit, member)
  const next = market.visits.get(visit.nextVisitId)
  // The order of the spreads matters, as later ones win: the customer's present data replace the
  // stored ones, and `shownOf` replaces what stands above it. The fields after `shownOf`, such as
  // `status` and `canEdit`, can't be changed by a market. `nextVisitStatus` counts from the
  // waiting status, so a next visit that still waits gives 0.
  return {
    ...omit(visit, [
      'memberId',
      'assistId',
      'nextVisitId',
      'isLastVisit',
      'isLeftBehind',
      'realAddresses',
      'soundTime',
    ]),
    intervieweePhone: numberFor(member, visit, visit.intervieweePhone, visited?.owner),
    wechatNum: numberFor(member, visit, visit.wechatNum, visited?.owner),
    ...visited?.shown,
    ...(visit.clueNum && { visitStatus: listStatusOf(market, visit) }),
    ...(canEdit && visited?.owner && visited.needs),
    ...(isFourZeroZero(visit) && responseOf(visit)),
    ...mapValues(pick(visit, ['planAddress', 'departAddress', 'startAddress', 'endAddress']), point =>
      withLocalTimes(visit, point),
    ),
    midPoints: visit.midPoints?.map(one => ({ ...one, address: withLocalTimes(visit, one.address) })),
    ...market.rules.shownOf(visit),
    startAttachments: visit.startAttachments ?? [],
    endAttachments: visit.endAttachments ?? [],
    customerDemandZsyDTO: canEdit || visit.customerDemandZsyDTO ? demandIn(market, visit) : undefined,
    contactInfos: visited?.contactInfos,
    owner: visited?.owner,
    status: statusOf(market, visit),
    canEdit,
    nextVisitStatus: next && listStatusOf(market, next) - listStatuses.waiting,
  } as Partial<VisitRecord>
}

/**
 * Brings visits of different versions into one form: a missing version becomes 1, and the summary
 * is put into `visitedRemarkMap` even if the visit stored it outside.
 */
export const pastVisitOf = (visit: Stored<Visit>): PastVisit => ({
  version: visit.version ?? 1,
  visitType: visit.visitType,
  endVisitTime: endTimeOf(visit),
  actualVisitorName: members.get(visit.memberId)?.name,
  intention: visit.intention,
  goalList: visit.goalList,
  harvest: visit.harvest,
  nextStepsTime: visit.nextStepsTime,
  nextStepsContent: visit.nextStepsContent,
  visitedRemark: visit.visitedRemark,
  // A visit about premises has a summary in place of the talk, and that of a call stands in a field of its own.
  visitContent: visit.visitContent || (visit.visitType === visitTypes.phone ? '' : remarkOf(visit)),
  visitedRemarkMap: { ...visit.visitedRemarkMap, visitedRemark: remarkOf(visit) },
})
