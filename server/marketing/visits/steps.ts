/*
 * Carries a visit through its life: departure, start, stops on the way, end, cancellation and trip
 * home. The handlers in `serveSteps` first fetch the visit through a check of the member's rights
 * and then call a step function, which refuses or writes to the market's collections. `takeStep`
 * is the one place here where a status moves forward. The end of a visit also plans the next one,
 * settles the customer's to-dos and may leave `isReturning` set, which in markets with one trip
 * home a day blocks the member's next departure or start until `finishReturnTrip` clears it.
 */
import { pick } from 'es-toolkit'
import {
  endsWithVisit,
  firstStatusOf,
  isFourZeroZero,
  isToCustomer,
  noticeTypes,
  respondents,
  stepPoints,
  midPointChecks,
  visitStatuses,
  visitTypes,
  type VisitAddress,
  type VisitNotice,
} from '@/api/visits'
import { isSame } from '@/utils/form'
import { addressFields } from '@/utils/regions'
import { convertZoneTime } from '@/utils/timeZones'
import { nowText } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { customerWith, successorOf } from '@server/marketing/customerBook/customers'
import { isPlannable, refusePast, saveVisit } from './saving'
import { visitRecordOf } from './views'
import {
  dayOf,
  editableVisit,
  hasBegun,
  hasVisitAhead,
  isCompleted,
  isOfToday,
  isOpen,
  isReturning,
  isTime,
  ownVisit,
  readableVisit,
  rightsOn,
  type Point,
  type Visit,
  type VisitMarket,
} from './visits'
import { localTimeAt, toLocalTime, withoutOffset } from './zones'

const { planned, departed, started, completed, cancelled } = visitStatuses

/** Takes the step that follows the status `from`, at the time of the back-end's own clock. */
function takeStep(market: VisitMarket, visit: Stored<Visit>, from: number, refusal: string) {
  // The next status is computed as `from + 1`, so this relies on the codes of planned, departed,
  // started and completed following one another. A step can't be skipped or repeated, because the
  // stored status has to equal `from`.
  refuseUnless(visit.status === from, refusal)
  const actTime = localTimeAt(visit)
  const point = stepPoints[from]
  // `beginTime` is set by whichever step comes first and then stays. The point keeps the address
  // that was saved before and gets only a new `actTime`, whatever time the page had sent with it.
  return market.visits.update(visit.id, {
    status: from + 1,
    beginTime: visit.beginTime ?? actTime,
    [point]: { ...visit[point], actTime },
  })
}

/** Moves a visit to the time zone in which it begins, which may be another than planned. */
function moveToZone(market: VisitMarket, visit: Stored<Visit>, zone: string | undefined) {
  const { timeZone, planAddress, nextVisitTime } = visit
  // Without a stored zone there is nothing to convert from, and without a reported one nothing to
  // convert to.
  if (!timeZone || !zone || zone === timeZone) return visit
  // A missing or malformed time passes through unchanged, so that an empty next visit stays empty.
  const there = (time?: string) => (isTime(time) ? convertZoneTime(time, timeZone, zone) : time)
  return market.visits.update(visit.id, {
    timeZone: zone,
    planAddress: { ...planAddress, actTime: there(planAddress?.actTime) },
    nextVisitTime: there(nextVisitTime),
  })
}

/** What keeps a member from beginning his next visit: a trip home that he hasn't ended. */
function noticeFor({ visits, rules }: VisitMarket, memberId: number): VisitNotice {
  // With `hasOwnReturns`, open trips home block nobody, so the list is empty and the answer is a
  // free one. A `flag` of true means that the member may go ahead.
  const open = rules.hasOwnReturns ? [] : visits.where('memberId', memberId).filter(one => one.isReturning)
  const visitIds = open.map(({ id }) => id)
  return visitIds.length
    ? { flag: false, msg: '请先结束上一段拜访的回程', type: noticeTypes.openReturnTrip, visitIds }
    : { flag: true, msg: '', type: noticeTypes.none, visitIds }
}

/** Stores the departure or the start. If it was stored already, it stays as it was. */
export function beginVisit(
  market: VisitMarket,
  visit: Stored<Visit>,
  from: typeof planned | typeof departed,
) {
  // A repeated request ends here without a refusal, and without a second time overwriting the
  // first.
  if (visit.status === from + 1) return
  // The zone is settled before the step, since `takeStep` reads the local time from the visit it
  // is given. Once `beginTime` is stored the visit no longer moves, because that time is written
  // in the present zone and `moveToZone` doesn't convert it.
  const there = visit.beginTime ? visit : moveToZone(market, visit, visit[stepPoints[from]]?.timezone)
  takeStep(market, there, from, from === planned ? '拜访已出发，请勿重复操作' : '当前状态不能开始拜访')
  const { flag, msg } = noticeFor(market, visit.memberId)
  refuseUnless(flag, msg)
}

export function cancelVisit(market: VisitMarket, visit: Stored<Visit>) {
  // `isOpen` goes by the list status, so besides completed and cancelled visits this also refuses
  // those that have expired or timed out.
  refuseUnless(isOpen(market, visit), '当前状态不能取消拜访')
  market.visits.update(visit.id, { status: cancelled })
}

/** Gives the matching visits to another member, except those that have begun: their visitors finish them. */
export function handOnVisits(
  market: VisitMarket,
  matches: (visit: Stored<Visit>) => boolean,
  memberId: number,
) {
  // A visit that has begun keeps its `memberId` and is only marked, which `planNext` reads later
  // to give the follow-up to the customer's owner. A waiting visit that has already expired
  // matches neither branch and stays with the former member.
  for (const visit of market.visits.all(one => one.status < completed && matches(one)))
    if (hasBegun(visit)) market.visits.update(visit.id, { isLeftBehind: true })
    else if (isOpen(market, visit)) market.visits.update(visit.id, { memberId })
}

/** Notes a call. The earliest counts, also if it is reported late. */
export function noteCall(
  market: VisitMarket,
  { visitId, contractTime }: { visitId: number; contractTime: string },
  member: Stored<Member>,
) {
  const visit = readableVisit(market, visitId, member)
  const { isVisitor } = rightsOn(market, visit, member)
  // Someone who is both visitor and assistant counts as the visitor.
  const isSecond = !isVisitor && visit.assistId === member.id
  // `readableVisit` also lets managers through, who may look at the visit but not report calls.
  refuseUnless(isVisitor || isSecond, '只能操作自己的拜访')
  refuseUnless(!contractTime || isTime(contractTime), '通话时间不正确')
  // An empty time means now, and a time in the future is cut back to now. The texts run from year
  // to second, so comparing them as strings compares the times.
  const responseTime = contractTime && contractTime < nowText() ? contractTime : nowText()
  // With 10:20 stored, a report of 10:05 replaces both the time and the caller, while one of 10:30
  // changes nothing. On a tie the first report stays.
  if (!visit.responseTime || responseTime < visit.responseTime)
    market.visits.update(visit.id, {
      responseTime,
      responsedPosition: isSecond ? respondents.second : respondents.visitor,
    })
}

function planNext(market: VisitMarket, visit: Stored<Visit>) {
  const { visits, book } = market
  const { nextVisit, nextVisitTime, customerId, planAddress, endAddress } = visit
  const visitType = Number(visit.nextVisitType)
  const isPlanned = nextVisit === 1 && isPlannable(visit, nextVisitTime) && isToCustomer(visitType)
  // `nextVisitId` is written at the end of this function, so a visit that already has a successor
  // doesn't get another.
  if (!isPlanned || !customerId || visit.nextVisitId) return
  const customer = customerWith(book, customerId)
  // The planned address is taken if it names a province, otherwise the place where the visit
  // ended. If both are missing, the new plan has a time but no place.
  const place: Partial<VisitAddress> = (planAddress?.province ? planAddress : endAddress) ?? {}
  const next = visits.insert({
    ...pick(visit, ['timeZone', 'mcsId']),
    memberId: visit.isLeftBehind ? customer.accountId : successorOf(book, customer, visit.memberId),
    customerId,
    visitType,
    version: 3,
    status: firstStatusOf(visitType),
    createTime: nowText(),
    intervieweeId: visit.intervieweeId,
    intervieweeName: visit.intervieweeName,
    intervieweePhone: visit.intervieweePhone,
    ...(visitType === visitTypes.phone
      ? { planResult: visit.nextPlanResult }
      : { goalList: visit.nextVisitGoalList }),
    planAddress: {
      ...pick(place, [...addressFields, 'fullAddress']),
      addressType: 'plan',
      actTime: nextVisitTime,
    },
  })
  visits.update(visit.id, { nextVisitId: next.id })
}

/** The effects of a completed visit, also of one completed by a replacement card. */
export function afterCompletion(market: VisitMarket, visit: Stored<Visit>, plansNext = true) {
  // The voice counts from the end of the visit. Until then it can be corrected or taken back.
  if (visit.customerSound === 1) market.visits.update(visit.id, { soundTime: nowText() })
  if (plansNext) planNext(market, visit)
  market.rules.afterEnd(visit)
  // The to-dos are found by customer and not by member, so a visit also settles those that belong
  // to somebody else.
  const settled = market.todos
    .where('customerId', visit.customerId)
    .filter(one => one.state === 'open' && endsWithVisit(one))
  for (const { id } of settled)
    market.todos.update(id, { state: 'done', finishTime: nowText(), visitId: visit.id })
}

/** Ends a visit. A second call changes nothing. */
export function finishVisit(market: VisitMarket, visit: Stored<Visit>) {
  if (isCompleted(visit)) return
  // The step comes first because `checkEnd` and `hasReturn` judge the visit in its completed
  // state, with the end time filled in.
  const ended = takeStep(market, visit, started, '拜访不在进行中，不能结束')
  // A cold visit may run without a customer, but by its end one must have been created.
  refuseUnless(visit.customerId || visit.visitType !== visitTypes.cold, '请创建客户')
  if (visit.nextVisit === 1 && visit.customerSound !== 1)
    refusePast('下次拜访时间', visit.nextVisitTime, visit)
  market.rules.checkEnd(ended)
  // `isReturning` is stored before the effects run, so `afterCompletion` and the market's
  // `afterEnd` receive the visit with it.
  afterCompletion(market, market.visits.update(visit.id, { isReturning: market.rules.hasReturn(ended) }))
}

function refuseUnlessPlaced({ provinceName, address, actTime }: Point) {
  refuseUnless(provinceName && address?.trim(), '请填写地址')
  refuseUnless(isTime(actTime), '请选择时间')
}

/** Serves a visit from its loading and saving to the trip home. */
export function serveSteps(market: VisitMarket) {
  const { api, audience, visits, rules } = market
  const visitsOf = (member: Stored<Member>, matches: (visit: Stored<Visit>) => unknown) =>
    visits.where('memberId', member.id).filter(one => Boolean(matches(one)))

  serve(api.newVisitDetail, audience, ({ id }, call) =>
    visitRecordOf(market, readableVisit(market, id, call.member), call),
  )
  serve(api.newVisitUpdate, audience, (save, { member }) => {
    const visit = editableVisit(market, save.id, member)
    const saved = saveVisit(market, visit, rules.readSave(save, visit), member)
    // The end works on the saved visit, so an address or summary sent along with the final save
    // already counts.
    if (save.finishVisit && saved.version === 3) finishVisit(market, saved)
  })

  serve(api.checkVisitNotice, audience, ({ visitId }, { member }) => {
    // Called for its refusal alone. The notice that follows covers all of the member's visits, not
    // just this one.
    ownVisit(market, visitId, member)
    return noticeFor(market, member.id)
  })

  serve(api.newVisitDepart, audience, ({ id }, { member }) =>
    beginVisit(market, editableVisit(market, id, member), planned),
  )
  serve(api.newVisitStart, audience, ({ id }, { member }) =>
    beginVisit(market, editableVisit(market, id, member), departed),
  )
  serve(api.newVisitFinish, audience, ({ id }, { member }) =>
    finishVisit(market, editableVisit(market, id, member)),
  )

  for (const cancel of [api.newVisitcancel, api.getVisitCancel])
    serve(cancel, audience, ({ id }, { member }) => {
      // `ownVisit` is enough, since `cancelVisit` checks the state itself and has its own message
      // for it.
      const visit = ownVisit(market, id, member)
      refuseUnless(!isFourZeroZero(visit), '400工单不能取消')
      cancelVisit(market, visit)
    })

  function visitUnderWay(id: string | number, member: Stored<Member>) {
    const visit = editableVisit(market, id, member)
    // `editableVisit` also admits a completed visit until its correction period is over, but its
    // stops are fixed from the end on.
    refuseUnless(visit.status < completed, '拜访已结束，不能修改打卡点')
    return visit
  }
  serve(api.addMidPoint, audience, ({ id, address: sent, attachments }, { member }) => {
    const visit = visitUnderWay(id, member)
    const address = { ...sent, actTime: withoutOffset(sent.actTime) }
    refuseUnlessPlaced(address)
    refuseWrong(midPointChecks(address.remark, attachments))
    // The id made here is returned to the page, which sends it back to delete the stop.
    const point = { ...address, id: newId(), datum: rules.datumOf(visit) }
    visits.update(visit.id, { midPoints: [...(visit.midPoints ?? []), { address: point, attachments }] })
    return point.id
  })
  serve(api.deleteMidPoint, audience, ({ id, address }, { member }) => {
    const { id: visitId, midPoints = [] } = visitUnderWay(id, member)
    visits.update(visitId, { midPoints: midPoints.filter(one => !isSame(one.address.id, address.id)) })
  })

  const returnsOfToday = (member: Stored<Member>) => visitsOf(member, one => one.returnTrip && isOfToday(one))
  serve(api.checkReturnTrip, audience, (_, { member }) => ({
    hasRecordReturn: returnsOfToday(member).length > 0,
    isLastVisit: !hasVisitAhead(market, member.id),
  }))

  /** Stores the end of a trip home. In markets with one trip home a day, it replaces an earlier one. */
  serve(
    api.finishReturnTrip,
    audience,
    ({ visitId, returnTripAddress, returnTripAttachments }, { member }) => {
      const visit = ownVisit(market, visitId, member)
      // The visit is completed by now and may be locked, hence `ownVisit` above and this check in
      // place of `editableVisit`.
      refuseUnless(isReturning(market, visit), '该拜访没有未结束的回程')
      const address = { ...returnTripAddress, actTime: toLocalTime(visit, returnTripAddress.actTime) }
      refuseUnlessPlaced(address)
      refuseUnless(!rules.returnNeedsPhoto || returnTripAttachments.length, '请拍现场照片')
      // Earlier trips of the same day are cleared before the new one is stored. In the opposite
      // order the loop would erase the new trip too.
      if (!rules.hasOwnReturns)
        for (const { id } of visitsOf(member, one => one.returnTrip && dayOf(one) === dayOf(visit)))
          visits.update(id, { returnTrip: null })
      visits.update(visit.id, {
        isReturning: false,
        returnTrip: {
          address: { ...address, datum: rules.returnDatum },
          attachments: returnTripAttachments,
        },
      })
    },
  )

  serve(api.recordCall, audience, (told, { member }) => noteCall(market, told, member))
}
