/*
 * Lists a member's visits, plans new ones and answers what a page asks about a customer before or
 * during a visit. A plan passes through createVisit, which settles the type and the customer,
 * looks for an open visit in the way, builds the record, checks it and only then stores it. The
 * check of a customer uses the same search for an obstacle, so the page can warn before the plan
 * is sent. The list and its totals are worked out from the stored visits at each request.
 */
import dayjs from 'dayjs'
import { pick, sumBy, uniq } from 'es-toolkit'
import { unanswered, type Id } from '@/api/customerBook'
import {
  customerRoles,
  firstStatusOf,
  intervieweeAmong,
  isFourZeroZero,
  isToCustomer,
  listStatuses,
  visitTypes,
  type NewVisit,
  type VisitListSummary,
  type VisitQuery,
} from '@/api/visits'
import { isSame } from '@/utils/form'
import { now, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dueFirst, finds, pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import {
  canModify,
  customerToRead,
  customerWith,
  isOwnedBy,
  ownerOf,
} from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { responsibilityFor } from '@server/marketing/customerBook/registry'
import { serveContacts } from './contacts'
import { refusePast } from './saving'
import { customerNameOf, milesOf, rowOf, visitedCustomer } from './views'
import {
  blankIntention,
  completedVisits,
  dayOf,
  editableVisit,
  endTimeOf,
  isOfToday,
  isOpen,
  listStatusOf,
  writtenOf,
  type Visit,
  type VisitMarket,
} from './visits'
import { todayAt, toLocalTime } from './zones'

/**
 * The open visits to a customer that concern this member. When a customer gets a new owner, the former one still
 * finishes a visit that he has begun, which then concerns him alone.
 */
export const openVisitsTo = (market: VisitMarket, customerId: number, memberId: number | undefined) =>
  market.visits
    .where('customerId', customerId)
    .filter(one => isOpen(market, one) && (!one.isLeftBehind || one.memberId === memberId))

/**
 * The open visit that keeps the member from a new one to this customer: a hotline order, or a visit of his own. A
 * colleague's hotline order is refused at once, since the member can't open it.
 */
function obstacleOf(market: VisitMarket, customerId: number, member: Stored<Member>) {
  const open = openVisitsTo(market, customerId, member.id)
  // Any hotline order on the customer comes before the member's own visit, so it decides the
  // message even if he has both.
  const visit = open.find(isFourZeroZero) ?? open.find(one => one.memberId === member.id)
  if (!visit) return
  const wayOn =
    visit.memberId === member.id ? '请先前往拜访模块完成400工单处理' : `请联系${nameOf(visit.memberId)}处理`
  const msg = isFourZeroZero(visit)
    ? `此客户有一条未完成的400工单，${wayOn}。`
    : '您对该客户已有一条未完成的拜访，请先完成该拜访'
  // Past this point the visit is the member's own, so the id and version returned lead him to a
  // page that he can open.
  refuseUnless(visit.memberId === member.id, msg)
  return { msg, visitId: visit.id, version: visit.version }
}

/**
 * Stores a planned visit for the member. All refusals come before the insert, so a refused plan
 * leaves nothing behind.
 */
function createVisit(market: VisitMarket, plan: NewVisit, member: Stored<Member>) {
  const { address, planResult, version = 1 } = plan
  const visitType = Number(plan.visitType)
  // A lead visit needs a lead that the market's rules accept. Any other type only has to be in the
  // dictionary, as the next check shows.
  const lead = visitType === visitTypes.lead ? market.rules.leadOf(plan, member.id) : undefined
  refuseUnless(
    lead || (visitType !== visitTypes.lead && market.book.dictionaries.textOf('visit_type', visitType)),
    '请选择拜访方式',
  )
  const hasCustomer = isToCustomer(visitType)
  const named = market.rules.readPlan(plan, member)
  refuseUnless(named?.customerId || plan.customerId || !hasCustomer, '请选择客户名称')
  // A customer named by readPlan is taken from the book directly, while an id from the plan goes
  // through customerToRead for this member. Types without a customer skip both, and so the search
  // for an obstacle.
  const customer = hasCustomer
    ? (market.book.customers.get(named?.customerId) ?? customerToRead(market.book, plan.customerId, member))
    : undefined
  const obstacle = customer && obstacleOf(market, customer.id, member)
  refuseUnless(!obstacle, obstacle?.msg ?? '')

  // Converted once here, so that the check for a past day and the stored address use the same
  // local time.
  const actTime = toLocalTime(named ?? {}, address.actTime)
  // The order of the spreads matters. What readPlan returns comes first, so it can't replace the
  // member, status or customer. The lead comes after the interviewee and may replace him. The
  // goals and the planned address come last and are built from the plan.
  const visit: Visit = {
    ...named,
    memberId: member.id,
    version,
    visitType,
    status: firstStatusOf(visitType),
    createTime: nowText(),
    customerId: customer?.id,
    ...pick(plan, ['intervieweeName', 'intervieweePhone']),
    intervieweeId: intervieweeAmong(customer?.contactInfos ?? [], plan)?.id,
    ...lead,
    ...(version === 1 && !lead && { nextVisit: 0, buyWill: unanswered, intention: blankIntention }),
    planResult,
    goalList: plan.goalList.filter(({ goal }) => goal.trim()),
    planAddress: { ...address, actTime, addressType: 'plan' },
  }
  // Only the day counts: a time earlier today still passes, because the text '2024-05-06 08:00:00'
  // sorts after '2024-05-06'.
  refusePast('拜访日期', actTime, visit)
  refuseUnless(lead || named || visitType === visitTypes.cold || address.address?.trim(), '请填写详细地址')
  // Blank goals were dropped above, so a list with nothing but blanks is refused here like an
  // empty one. Lead and phone visits need a written plan instead.
  if (lead || visitType === visitTypes.phone) refuseUnless(planResult?.trim(), '请填写计划拜访内容')
  else refuseUnless(visit.goalList!.length, '拜访目的不能为空')
  return market.visits.insert(visit)
}

/**
 * A filter that is left empty lets every visit through. An absent status becomes NaN and an empty
 * one 0, and both count as no filter.
 */
function matches(market: VisitMarket, visit: Visit, query: VisitQuery) {
  const { date, is400, customerSound, nameOrPhone } = query
  const status = Number(query.status)
  // The date fits either the visit's day or its planned day, so a visit whose two days differ is
  // found under both. Today is tested apart from the other statuses, which are compared with
  // listStatusOf.
  return (
    (!date || dayOf(visit) === date || visit.planAddress?.actTime?.startsWith(date)) &&
    (is400 !== '1' || isFourZeroZero(visit)) &&
    (customerSound !== '1' || visit.customerSound === 1) &&
    (status === listStatuses.today ? isOfToday(visit) : !status || listStatusOf(market, visit) === status) &&
    finds(
      nameOrPhone,
      customerNameOf(market, visit),
      visit.intervieweeName,
      visit.intervieweePhone ?? visit.cluePhone,
    )
  )
}

/**
 * Gets all the member's visits rather than those found, so the totals stay the same whatever he
 * searches for.
 */
function summaryOf(mine: Stored<Visit>[]): VisitListSummary {
  // Today is taken in each visit's own time zone, so visits in different zones may be measured
  // against different days.
  const milesOfThis = (period: 'day' | 'month') =>
    sumBy(
      mine.filter(one => dayjs(dayOf(one)).isSame(todayAt(one), period)),
      milesOf,
    )
  return {
    selfDriveDayMiles: milesOfThis('day'),
    selfDriveMonthMiles: milesOfThis('month'),
    soundCustomerCount: uniq(mine.filter(one => one.soundTime).map(one => one.customerId)).length,
    timeZone: mine.findLast(one => one.timeZone)?.timeZone,
  }
}

/** A customer's briefing covers the visits of so many days. */
const briefingDays = 90

function briefingOf(market: VisitMarket, customer: Stored<Customer>) {
  // The difference is cut to whole days: a visit that ended 90 days and 23 hours ago gives 90 and
  // still counts.
  const recent = completedVisits(market, customer.id).filter(
    one => dayjs(now()).diff(endTimeOf(one), 'day') <= briefingDays,
  )
  if (!recent.length) return { visitDetailsTag: false }
  // Drops empty and repeated texts and turns line breaks into spaces, so each entry of the
  // briefing stays on one line. For example, '报价', '', '报价' and '试驾' become '报价；试驾'.
  const joined = (texts: (string | undefined)[]) =>
    uniq(texts.filter(Boolean)).join('；').replace(/\s+/g, ' ')
  const [last] = recent
  const lines = {
    summary: `近${briefingDays}天拜访${recent.length}次，最近一次在${dayOf(last)}。${joined([last.visitContent || writtenOf(last)])}`,
    factor: joined([...customer.painPoints.map(one => one.blockDesc), ...recent.map(one => one.dealRequest)]),
    suggestion: joined(recent.map(one => one.nextStepsContent)),
  }
  const content = Object.entries(lines).map(
    ([kind, text]) => `${kind}${market.rules.briefingColon}${text || '暂无'}`,
  )
  return { visitDetailsTag: true, content: content.join('\n') }
}

/** Serves the list of visits, the planning of new ones, and what pages ask about customers meanwhile. */
export function servePlanning(market: VisitMarket) {
  const { api, audience, visits, book } = market

  serve(api.visitList, audience, (query, { member }) => {
    const mine = visits.where('memberId', member.id)
    const found = dueFirst(
      mine.filter(one => matches(market, one, query)),
      one => Boolean(one.isReturning) || isOpen(market, one),
      one => one.beginTime ?? one.planAddress?.actTime ?? '',
    )
    return {
      data: pageOf(found, query, one => rowOf(market, one)),
      message: JSON.stringify(summaryOf(mine)),
    }
  })

  // An obstacle comes back with the id of the visit to finish. Another member's customer only
  // brings a question, without a visit id, and createVisit doesn't refuse the plan for that
  // reason.
  serve(api.checkCustomer, audience, ({ customerId }, { member }) => {
    const customer = customerToRead(book, customerId, member)
    const obstacle = obstacleOf(market, customer.id, member)
    if (obstacle) return { customerFlag: false, ...obstacle }
    const responsible = ownerOf(customer)
    if (!responsible || canModify(customer, member)) return { customerFlag: true }
    return { customerFlag: false, msg: `该客户的责任人是${responsible.name}，是否继续创建拜访？` }
  })
  serve(api.newAddVisit, audience, (plan, { member }) => createVisit(market, plan, member).id)
  serve(api.getRefinementText, audience, ({ customerId }, { member }) =>
    briefingOf(market, customerToRead(book, customerId, member)),
  )

  serve(api.checkCustomerResponsibility, audience, (asked, { member }) => {
    if ('customerName' in asked) return responsibilityFor(book, asked, member)
    const { customerId, visitId } = asked
    const visit = editableVisit(market, visitId, member)
    const customer = customerWith(book, customerId)
    // Only a cold visit may ask about a customer other than its own.
    refuseUnless(visit.visitType === visitTypes.cold || visit.customerId === customer.id, '不能更换客户')
    const { shown, contactInfos, needs, owner } = visitedCustomer(market, customer, member)
    return {
      ...shown,
      type: isOwnedBy(customer, member)
        ? customerRoles.owner
        : owner
          ? customerRoles.assistant
          : customerRoles.stranger,
      contactInfoRespList: contactInfos,
      customerDemandZsyDTO: customer.customerDemandZsyDTO,
      intention: owner ? needs.intention : undefined,
    }
  })

  /** The customer whom the member meets. On a cold visit this may be anybody's, and he may still choose another one. */
  function customerMet(customerId: Id, member: Stored<Member>) {
    // A cold visit of the member that already names this customer counts in any state. One that is
    // under way counts for every customer, since its customer can still be chosen.
    const isOnColdVisit = visits
      .where('memberId', member.id)
      .some(
        one =>
          one.visitType === visitTypes.cold &&
          (isSame(one.customerId, customerId) || listStatusOf(market, one) === listStatuses.underWay),
      )
    return isOnColdVisit ? customerWith(book, customerId) : customerToRead(book, customerId, member)
  }
  serveContacts(book, api, customerMet)
}
