/*
 * Translates between stored visits and the flat record that the oldest pages read and send.
 * Reading goes through `flatRecordOf`, which fills missing values and turns the purchase month
 * into a code. Saving goes through `saveFlat`, which takes just the parts that the visit's current
 * status allows. `serveFlatVisits` connects both to the endpoints, where each change first passes
 * `flatVisit`. Steps such as setting out and finishing are left to the functions shared with the
 * other visit pages.
 */
import dayjs from 'dayjs'
import { omit, pick } from 'es-toolkit'
import { unanswered, type Id } from '@/api/customerBook'
import {
  buyWillChecks,
  flatPoints,
  nestedPoints,
  stages,
  undecided,
  type FlatVisitRecord,
} from '@/api/flatVisits'
import { firstStatusOf, intervieweeAmong, mayBuy, stepPoints, visitStatuses } from '@/api/visits'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { canModify, customerToRead, customerWith } from '@server/marketing/customerBook/customers'
import { inMonths } from '@server/core/clock'
import { isSame } from '@/utils/form'
import { pointsOf } from './saving'
import { beginVisit, finishVisit, noteCall } from './steps'
import { customerNameOf, numberFor, responseOf } from './views'
import {
  blankIntention,
  completedVisits,
  editableVisit,
  endTimeOf,
  isCompleted,
  ownVisit,
  readableVisit,
  statusOf,
  type Visit,
  type VisitMarket,
} from './visits'
import { localTimeAt, todayAt } from './zones'

/** The codes of `predict_buy_time`, each with its number of months after the planning of the visit. */
const monthsAhead: Record<string, number> = { 1: 1, 2: 3, 3: 6, 4: 12 }

/** The last month that a code stands for, "YYYY-MM". */
export const buyMonthOf = ({ createTime }: Pick<Visit, 'createTime'>, code: string | number) =>
  monthsAhead[code] ? inMonths(monthsAhead[code], createTime) : ''

/** The code of a month, counted from when the visit was planned. A missing month or a late one counts as undecided. */
export const codeOfBuyMonth = (planned: Pick<Visit, 'createTime'>, month: string) =>
  Object.keys(monthsAhead).find(one => month && month <= buyMonthOf(planned, one)) ??
  String(undecided.time.dicCode)

/** The month of a visit's intention as a code. */
export function buyTimeCodeOf(visit: Visit) {
  // For a visit planned in December 2026, February 2027 lies after code 1 (January) and within
  // code 2 (March), so it reads as 2. Trucks without a month give the undecided code, and neither
  // month nor trucks gives an empty text.
  const { predictBuyTime: month, intentionTruckRef } = visit.intention ?? blankIntention
  return month || intentionTruckRef.length ? codeOfBuyMonth(visit, month) : ''
}

function flatRecordOf(market: VisitMarket, visit: Stored<Visit>, call: Call): FlatVisitRecord {
  // These pages know no "may buy", so it is shown as 0. A missing answer becomes `unanswered`,
  // which `saveFlat` recognises when the record comes back.
  const buyWill = visit.buyWill === mayBuy ? 0 : (visit.buyWill ?? unanswered)
  const customer = market.book.customers.get(visit.customerId)
  const trucks = buyWill === 1 ? (visit.intention?.intentionTruckRef ?? []) : []
  // Stays undefined if the visit's customer isn't found. Together with the reader and the visit it
  // decides how `numberFor` shows the phone and WeChat numbers.
  const mayModify = customer && canModify(customer, call.member)
  return {
    ...pick(visit, ['version', 'opportunityNo', 'source']),
    ...flatPoints({
      plan: visit.planAddress,
      depart: visit.departAddress,
      start: visit.startAddress,
      end: visit.endAddress,
    }),
    status: statusOf(market, visit),
    visitType: String(visit.visitType),
    customerId: visit.customerId ?? '',
    customerName: customerNameOf(market, visit),
    intervieweePosition: visit.intervieweePosition ?? '',
    intervieweeName: visit.intervieweeName ?? '',
    intervieweePhone: numberFor(call.member, visit, visit.intervieweePhone, mayModify) ?? '',
    nationName: intervieweeAmong(customer?.contactInfos ?? [], visit)?.nationName,
    wechatNum: numberFor(call.member, visit, visit.wechatNum, mayModify) ?? '',
    planResult: visit.planResult ?? '',
    visitedRemark: visit.visitedRemark ?? '',
    visitEvaluate: visit.visitEvaluate || '一般',
    startAttachments: visit.startAttachments ?? [],
    attachments: visit.endAttachments ?? [],
    nextVisit: visit.nextVisit ?? 0,
    nextVisitType: visit.nextVisitType ?? 0,
    nextVisitTime: visit.nextVisitTime ?? '',
    buyWill,
    predictBuyTime: buyWill === 1 ? buyTimeCodeOf(visit) : '',
    visitResults: trucks.map(truck => ({ ...truck, id: visit.id })),
  }
}

/**
 * The visit's own copy of the intention. Correcting an old visit doesn't change the customer's requirement of today.
 */
function intentionIn(visit: Visit, sent: FlatVisitRecord) {
  // Any answer but 1 empties the visit's intention, so the earlier month and trucks are gone after
  // the save.
  if (sent.buyWill !== 1) return blankIntention
  const known = visit.intention ?? blankIntention
  // A code covers several months. If the code is unchanged, the exact month is kept; otherwise
  // February 2027, read as code 2, would be stored as March after a save that changed nothing.
  const keepsMonth = String(sent.predictBuyTime) === buyTimeCodeOf(visit)
  return {
    ...known,
    predictBuyTime: keepsMonth ? known.predictBuyTime : buyMonthOf(visit, sent.predictBuyTime),
    intentionTruckRef: sent.visitResults.map(row => ({ ...omit(row, ['id']), buyNum: Number(row.buyNum) })),
  }
}

function saveFlat(market: VisitMarket, visit: Stored<Visit>, sent: FlatVisitRecord) {
  // If the question wasn't answered, the stored intention stays.
  const isAnswered = sent.buyWill !== unanswered
  // Runs before anything is stored, so an incomplete answer leaves the visit untouched.
  if (isAnswered) refuseWrong(buyWillChecks(sent))
  const points = nestedPoints(sent)
  // Only the point of the current step is passed on. Addresses sent for earlier or later steps are
  // dropped here, and a status without a point passes none.
  const point = stepPoints[visit.status]
  const moved = pointsOf(market, visit, {
    id: visit.id,
    planVisitTime: sent.planVisitTime,
    ...(point && { [point]: points[stages[visit.status]] }),
  })
  // The planned time is taken from `pointsOf` or from the stored plan, not from the flat point,
  // and is put back over the sent plan below.
  const { actTime } = moved.planAddress ?? visit.planAddress ?? {}
  // The order of the spreads matters: the plan's address comes after `moved` and replaces its
  // `planAddress`, but only in the first status of this type of visit. The plan of the next visit
  // can be changed until completion. Phone and WeChat numbers are left out on purpose of the
  // stored fields, so a masked or outdated number in the sent record never overwrites them.
  market.visits.update(visit.id, {
    ...pick(sent, ['planResult', 'visitedRemark', 'visitEvaluate']),
    ...(!isCompleted(visit) && pick(sent, ['nextVisit', 'nextVisitType', 'nextVisitTime'])),
    ...moved,
    ...(visit.status === firstStatusOf(visit.visitType) && {
      planAddress: { ...visit.planAddress, ...points.plan, actTime },
    }),
    endAttachments: sent.attachments.map(photo => omit(photo, ['downUrl'])),
    ...(isAnswered && { buyWill: sent.buyWill, intention: intentionIn(visit, sent) }),
  })
}

/** Serves a market's visits to the oldest pages. There, completed visits can always be changed. */
export function serveFlatVisits(usual: VisitMarket) {
  // The rule is replaced in a copy, so the other pages that use the same market keep their own
  // lock.
  const market = { ...usual, rules: { ...usual.rules, isLocked: () => false } }
  const { api, audience, visits, book } = market

  function flatVisit(id: Id, member: Stored<Member>) {
    // Ownership is checked first, then the version, and last whether the visit can be edited. A
    // visit with a version is refused even to its visitor.
    refuseUnless(!ownVisit(market, id, member).version, '该拜访由新版本创建，请从拜访列表打开')
    return editableVisit(market, id, member)
  }

  serve(api.getVisitDetails, audience, ({ id }, call) =>
    flatRecordOf(market, readableVisit(market, id, call.member), call),
  )
  serve(api.getVisitEdit, audience, (sent, { member }) => saveFlat(market, flatVisit(sent.id, member), sent))

  serve(api.getVisitSetOut, audience, ({ id }, { member }) =>
    beginVisit(market, flatVisit(id, member), visitStatuses.planned),
  )
  serve(api.getVisitStart, audience, ({ id }, { member }) =>
    beginVisit(market, flatVisit(id, member), visitStatuses.departed),
  )
  serve(api.getVisitFinsh, audience, ({ id }, { member }) => {
    const visit = flatVisit(id, member)
    finishVisit(market, visit)
    refuseUnless((visit.buyWill ?? unanswered) !== unanswered, '请选择购车意愿')
  })

  serve(api.getVisitInterval, audience, ({ customerId }, { member }) => {
    // Finds the customer without asking for reading rights; these are checked below for everyone
    // who never visited him.
    const { id } = customerWith(book, customerId)
    // A visitor may ask for the days since the last visit even if he can no longer read the customer.
    const isVisitor = visits.where('customerId', id).some(one => one.memberId === member.id)
    if (!isVisitor) customerToRead(book, id, member)
    const [last] = completedVisits(market, id)
    if (!last) return {}
    // Cutting the end time to its date makes this a difference of calendar days: a visit ended on
    // the 16th at 10:00 counts as 1 on the 17th at 08:00. Without a completed visit the answer is
    // empty.
    return { interval: dayjs(todayAt(last)).diff(endTimeOf(last).slice(0, 10), 'day') }
  })
  serve(api.getVisitTimes, audience, ({ id }, { member }) => {
    const visit = readableVisit(market, id, member)
    return { isOvertime: responseOf(visit).isOvertime, firstVisitDate: visit.responseTime }
  })
  serve(api.getDecisionMaker, audience, ({ customerId, role }, { member }) => {
    // A member who may only read the customer gets an empty list.
    const customer = customerToRead(book, customerId, member)
    // Without a role all decision makers are returned.
    const { decisionMakers = [] } = canModify(customer, member) ? customer : {}
    return { list: decisionMakers.filter(one => !role || isSame(one.role, role)) }
  })
  serve(api.recordCallPhone, audience, (told, { member }) => noteCall(market, told, member))
  serve(api.collectVisitRealAddress, audience, (point, { member }) => {
    const visit = flatVisit(point.visitId, member)
    // The member, the time and the datum are set after the sent values and so replace them if a
    // page sends its own.
    const found = {
      ...point,
      accountId: member.id,
      actTime: localTimeAt(visit),
      datum: market.rules.datumOf(visit),
    }
    // Points are appended, so the earlier ones of the visit stay.
    visits.update(visit.id, { realAddresses: [...(visit.realAddresses ?? []), found] })
  })
}
