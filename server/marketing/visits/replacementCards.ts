/*
 * Lets a member apply to complete a visit that has timed out, and completes it once the
 * application is approved. An application is checked, becomes an approval request and is linked to
 * its visit and member by a stored card. The card holds no state of its own: how many cards are
 * left and which visits qualify is worked out from the requests. A rejected or withdrawn request
 * therefore frees both the card and the visit.
 */
import dayjs from 'dayjs'
import { maker } from '@/api/audience'
import {
  cardsInMonth,
  listStatuses,
  proofChecks,
  visitStatuses,
  visitTypes,
  type BukaApplication,
  type ReplacementCardOperations,
} from '@/api/visits'
import { flowStates } from '@/api/workflow/auditFlow'
import type { ApprovalRequest } from '@server/core/approvalFlow'
import { approvalKind, approvalWith, backdate, hasAsked, seedsWithRequests } from '@server/core/approvals'
import { inDays, thisMonth, timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { canModify } from '@server/marketing/customerBook/customers'
import { textsOf } from '@server/marketing/customerBook/views'
import { refusalsIn } from '@server/office/todos'
import { afterCompletion } from './steps'
import { customerNameOf, numberFor, rowOf } from './views'
import { dayOf, isTime, listStatusOf, ownVisit, readableVisit, type Visit, type VisitMarket } from './visits'

const replaceableTypes: number[] = [visitTypes.offline, visitTypes.customerWork, visitTypes.innerWork]
/**
 * Pages get a waiting request under the number for submitted; the other states keep their own.
 */
const auditStatuses = { ...flowStates, waiting: flowStates.submitted }

/**
 * What differs between markets: the operations, the approval steps for an applicant and the
 * applications to begin with.
 */
interface Definition {
  api: ReplacementCardOperations
  stepsOf: (memberId: number) => ApprovalRequest<unknown>['steps']
  seed?: () => BukaApplication[]
}

/**
 * Serves replacement cards: with one, a visit that has timed out is completed after all, with the end for which its
 * visitor applies.
 */
export function serveReplacementCards(market: VisitMarket, { api, stepsOf, seed = () => [] }: Definition) {
  const { visits, audience, book } = market

  // The visit stays as it is while the request waits, and changes only when the request passes.
  const requests = approvalKind<BukaApplication>(`${book.title}拜访补卡`, {
    passed({ data }) {
      const { endAddress, endAttachments, intervieweeId, intervieweeName, intervieweePhone } = data
      const { id, version = 1, memberId, customerId = 0 } = visits.get(Number(data.visitId))!
      // The member may already have planned his next visit to the customer. Then none is added.
      const hasPlannedNext = book.visits.hasOpen(customerId, memberId)
      // Takes the applicant's end, contact, goals and talk over into the visit. The contents come
      // without start and end times.
      const visit = visits.update(id, {
        endAttachments,
        intervieweeId,
        intervieweeName,
        intervieweePhone,
        status: visitStatuses.completed,
        endAddress: { ...endAddress, datum: 'GCJ-02' },
        goalList: data.goalList,
        // The first version of a visit has no field for the talk, which stands in the summary.
        [version > 1 ? 'visitContent' : 'visitedRemark']: data.visitContent,
        visitContents: { startTime: '', endTime: '', items: data.visitContents.items },
      })
      afterCompletion(market, visit, !hasPlannedNext)
    },
  })

  // Starts the approval for a visit that must exist. The stored id replaces the one sent, because
  // isReplaceable compares it strictly with the visit's id. Customer and type are copied, so the
  // request keeps them as they were at the application.
  function startRequest(application: BukaApplication) {
    const visit = visits.get(application.visitId)!
    const { id: visitId, memberId, visitType, customerId = '' } = visit
    const customerName = customerNameOf(market, visit)
    const { id } = requests.start({
      title: `超时关闭补卡：${customerName}`,
      applicant: members.get(memberId)!,
      steps: stepsOf(memberId),
      data: { ...application, visitId, visitType, customerId, customerName },
      appUrl: `${book.root}/visit/replacementCardDetails/index?visitId=${visitId}`,
    })
    return { visitId, memberId, approvalId: id }
  }
  const cards = collection(`${market.name}ReplacementCards`, () =>
    seed().map(application => {
      // The request starts as if made now and is then dated one day after the end applied for: an
      // end on 2024-05-06 at 18:00 gives 2024-05-07 at 18:00.
      const card = startRequest(application)
      const nextDay = dayjs(application.endAddress.actTime).add(1, 'day')
      return { ...card, approvalId: backdate(card.approvalId, timeText(nextDay)) }
    }),
  )
  seedsWithRequests.push(cards)

  /** A member's applications, the latest first. */
  const applicationsOf = (memberId: number) =>
    cards
      .where('memberId', memberId)
      .map(one => approvalWith(one.approvalId))
      .toReversed()
  /** The applications that use up a card, which rejected and withdrawn ones don't. */
  const cardsUsed = (memberId: number) =>
    applicationsOf(memberId).filter(({ state }) => state === 'waiting' || state === 'passed')
  // Compares the beginning of the text, so a time has to start with year and month as thisMonth
  // writes them.
  const isThisMonth = (time: string) => time.startsWith(thisMonth())
  // The month of the application counts, not that of the visit. A card used for a visit of 31 May
  // but applied for on 1 June is one of June's.
  const cardsLeft = (memberId: number) =>
    cardsInMonth - cardsUsed(memberId).filter(one => isThisMonth(one.createTime)).length

  /**
   * The day on which a visit was closed, which happens at midnight. The last visits of a month count for the next one.
   */
  const closedOn = (visit: Visit) => inDays(1, dayOf(visit))
  // A visit of 31 May closes on 1 June and can be replaced throughout June, while one of 30 May
  // closes on 31 May and can be replaced only until that day ends. A waiting or passed application
  // rules out a second one.
  const isReplaceable = (visit: Stored<Visit>) =>
    listStatusOf(market, visit) === listStatuses.timedOut &&
    isThisMonth(closedOn(visit)) &&
    replaceableTypes.includes(visit.visitType) &&
    !cardsUsed(visit.memberId).some(one => one.data.visitId === visit.id)

  // A refused application counts only while the member can act on it: he has a card left, no later
  // application exists for the visit, and the visit is still replaceable. The visit's last card is
  // taken as the newest, so cards must stay in the order of their insertion.
  refusalsIn(
    cards,
    ({ visitId, memberId, approvalId }) =>
      cardsLeft(memberId) > 0 &&
      cards.where('visitId', visitId).at(-1)!.approvalId === approvalId &&
      isReplaceable(visits.get(visitId)!) &&
      approvalId,
    ({ visitId }) => `${book.root}/visit/addReplacementCard/index?visitId=${visitId}`,
  )

  serve(api.getMonthTimesLeft, audience, (_, { member }) => cardsLeft(member.id))

  // Sorting in place is harmless here, since the filter has already made a new array.
  serve(api.getVisitBukaList, audience, (_, { member }) =>
    visits
      .where('memberId', member.id)
      .filter(one => isReplaceable(one))
      .sort((a, b) => dayOf(b).localeCompare(dayOf(a)))
      .map(visit => {
        const customer = book.customers.get(visit.customerId)
        return {
          ...rowOf(market, visit),
          level: customer?.level,
          levelName: customer && textsOf(book, customer).levelName,
          lastVisitTimeStr: visit.beginTime ?? '',
        }
      }),
  )

  serve(api.visitBuka, audience, (application, { member }) => {
    const visit = ownVisit(market, application.visitId, member)
    const { actTime, remark, address } = application.endAddress
    // Stays empty for a visit that has not begun. Every time sorts after an empty text, so then
    // only the day limits the end.
    const begun =
      (visit.status === visitStatuses.started && visit.startAddress?.actTime) || visit.beginTime || ''
    refuseUnless(isReplaceable(visit), '该拜访不能补卡')
    refuseUnless(cardsLeft(member.id) > 0, `每月补卡总次数不能超过${cardsInMonth}次`)
    // Compared to the minute, since seconds are cut off: a visit begun at 14:30:45 may end at
    // 14:30:10. The end must also lie on the visit's day.
    refuseUnless(
      isTime(actTime) && actTime.slice(0, 16) >= begun.slice(0, 16) && actTime.startsWith(dayOf(visit)),
      '补卡时间应晚于开始时间，且不能超过当天的24点',
    )
    refuseUnless(address.trim(), '请输入详细地址')
    refuseWrong(proofChecks(remark, application.endAttachments))
    // Comes after all the checks, because startRequest already puts the application before its
    // approvers.
    cards.insert(startRequest(application))
  })

  serve(api.getVisitAuditBukaList, audience, (_, { member }) =>
    applicationsOf(member.id).map(({ id, data, createTime, state }) => ({
      auditFlowIdStr: String(id),
      busiData: data,
      createTime,
      auditStatus: auditStatuses[state],
    })),
  )

  serve(api.bukaDetails, maker, ({ visitId, auditFlowId }, call) => {
    // With a request's id, that very card is shown; with a visit's id alone, the latest of its
    // cards.
    const card = auditFlowId
      ? cards.where('approvalId', Number(auditFlowId)).at(0)
      : cards.where('visitId', Number(visitId)).at(-1)
    refuseUnless(card, '补卡申请不存在')
    // Members for whom hasAsked holds see the card on the strength of the request. Everybody else
    // must be able to read the visit itself.
    if (!hasAsked(card.approvalId, call.member)) readableVisit(market, card.visitId, call.member)
    const { id, data, state } = approvalWith(card.approvalId)
    const visit = visits.get(card.visitId)!
    const customer = book.customers.get(visit.customerId)
    // Passed on to numberFor, which decides how the contact's number is shown to this member.
    const mayModify = customer && canModify(customer, call.member)
    return {
      busiData: {
        ...data,
        intervieweePhone: numberFor(call.member, visit, data.intervieweePhone, mayModify),
        endAttachments: data.endAttachments ?? [],
      },
      auditFlowIdStr: String(id),
      auditStatus: auditStatuses[state],
    }
  })
}
