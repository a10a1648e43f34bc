import dayjs from 'dayjs'
import type { Audience } from '@/api/audience'
import type { Code, Flag, Id } from '@/api/customerBook'
import type { VisitPhoto } from '@/api/uploads'
import {
  firstStatusOf,
  isFourZeroZero,
  lastCorrection,
  listStatuses,
  respondents,
  visitStatuses,
  visitTypes,
  type CustomerNeeds,
  type ListStatus,
  type NewVisit,
  type PointName,
  type VisitAbroad,
  type VisitAddress,
  type VisitedLead,
  type VisitIntention,
  type VisitOperations,
  type VisitRecord,
  type VisitReport,
  type VisitSave,
} from '@/api/visits'
import type { DatumPoint } from '@/utils/coordinates'
import { now, today } from '@server/core/clock'
import { collection, type Collection, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import type { Market } from '@server/marketing/customerBook/customers'
import { clockOf } from './zones'

export type Point = Partial<VisitAddress> & Pick<DatumPoint, 'datum'>

interface Stop {
  address: Point
  attachments: VisitPhoto[]
}

export interface Visit
  extends
    VisitedLead,
    Pick<VisitAbroad, 'timeZone' | 'mcsId'>,
    Partial<VisitReport>,
    Partial<CustomerNeeds>,
    Partial<Record<PointName, Point>> {
  memberId: number
  /** The oldest visits, whose pages know a flat record, have none. */
  version?: number
  visitType: number
  /** 0 to 4. Whether its day is over follows from the clock: ask `statusOf`. */
  status: number
  customerId?: number
  createTime: string
  /** Of its first step. */
  beginTime?: string
  midPoints?: Stop[]
  /** Its end has opened the trip home, which is `returnTrip` once it is over. */
  isReturning?: boolean
  isLastVisit?: Flag
  returnTrip?: Stop | null
  nextVisitId?: number
  /** Its customer went to somebody else while it was under way. Its visitor finishes it, and it holds up nobody else. */
  isLeftBehind?: boolean
  /** Who had it before it went to its present visitor, with its customer or lead. */
  formerMemberId?: number
  soundTime?: string
  source?: Code
  opportunityNo?: string
  /** The second salesman of a hotline order. He may read the visit, and report calls. */
  assistId?: number
  assistantSummary?: string
  /** His own summary, which closes his part. */
  assistVisitedRemark?: string
  /** Of the first call. */
  responseTime?: string
  responsedPosition?: VisitRecord['responsedPosition']
  /** Only a flat visit has these. */
  intervieweePosition?: Code
  wechatNum?: string
  visitEvaluate?: string
  /** Where its phone has found itself. */
  realAddresses?: Point[]
}

export const blankIntention: VisitIntention = {
  id: '',
  predictBuyTime: '',
  intentionTruckRef: [],
  competitivenessFlag: 0,
  visitCompetitiveness: [],
  demandFlag: 1,
  demandCloseReason: '',
}

/** Something to settle about a customer. */
export interface VisitTodo {
  memberId: number
  customerId: number
  subType: number
  content: string
  createTime: string
  /** When the customer came to this member with it. */
  handedOn?: string
  overdueTime: string
  state: 'open' | 'inApproval' | 'done'
  /** Who left it undone, so that it came to this member. */
  formerMemberId?: number
  finishTime?: string
  approvalId?: number
  visitId?: number
  summary?: string
  improveNeedDays?: number
}

/** Where the markets differ. The visits' own functions ask these, and none asks which market it serves. */
export interface VisitRules {
  /** Of the points that its page sends. */
  datumOf: (visit: Visit) => Point['datum']
  /** Of the trip home's point. */
  returnDatum: Point['datum']
  returnNeedsPhoto: boolean
  /** Whether each visit has its own trip home. Elsewhere a day has one, and no visit begins while that is open. */
  hasOwnReturns: boolean
  /** Whether the end of this visit opens a trip home. */
  hasReturn: (visit: Visit) => boolean
  /** Whether a visit that waits has expired. */
  expires: (visit: Visit) => boolean
  /** Whether a visit that is under way can't be ended any more after its day. */
  timesOut: (visit: Visit) => boolean
  /** Whether a completed visit can't be changed any more. */
  isLocked: (visit: Visit) => boolean
  /** Finds the member's lead, or refuses. */
  leadOf: (plan: VisitedLead, memberId: number) => VisitedLead | undefined
  /** The numbers of the leads that have become this customer. */
  leadsOf: (customerId: number) => string[]
  /** Where plans name neither a customer of the book nor a place: reads or refuses what they name instead. */
  readPlan: (plan: NewVisit, member: Stored<Member>) => Partial<Visit> | undefined
  /** What counts of a save. */
  readSave: (save: VisitSave, visit: Visit) => VisitSave
  /** Refuses a save that the market doesn't take. */
  checkSave: (visit: Stored<Visit>) => void
  /** Refuses an end that the market doesn't take. */
  checkEnd: (visit: Stored<Visit>) => void
  /** What else a completed visit brings about. */
  afterEnd: (visit: Stored<Visit>) => void
  /** What a later change of it brings about. */
  afterCorrection: (visit: Stored<Visit>, before: Stored<Visit>) => void
  /** What else a visit's record says. */
  shownOf: (visit: Visit) => Partial<VisitRecord>
  /** What follows the key words of a briefing. */
  briefingColon: string
}

const usualRules: VisitRules = {
  datumOf: () => 'WGS-84',
  returnDatum: 'WGS-84',
  returnNeedsPhoto: false,
  hasOwnReturns: false,
  hasReturn: visit => visit.isLastVisit === 1,
  expires: isDayOver,
  timesOut: () => true,
  isLocked: visit => dayjs(now()).startOf('second').isAfter(lastCorrection(visit)),
  leadOf: () => undefined,
  leadsOf: () => [],
  readPlan: () => undefined,
  readSave: save => save,
  checkSave() {},
  checkEnd() {},
  afterEnd() {},
  afterCorrection() {},
  shownOf: () => ({}),
  briefingColon: ': ',
}

/** The visits of one market. */
export interface VisitMarket {
  name: string
  api: VisitOperations
  book: Market
  audience: Audience
  visits: Collection<Visit>
  todos: Collection<VisitTodo>
  rules: VisitRules
}

interface Definition extends Pick<VisitMarket, 'name' | 'api' | 'book' | 'audience'> {
  /** Those that aren't the usual ones. */
  rules: Partial<VisitRules>
  seed?: () => Visit[]
  todoSeed?: () => VisitTodo[]
}

export const visitMarketOf = ({ seed, todoSeed, rules, ...market }: Definition): VisitMarket => ({
  ...market,
  rules: { ...usualRules, ...rules },
  visits: collection<Visit>(`${market.name}Visits`, seed),
  todos: collection<VisitTodo>(`${market.name}VisitTodos`, todoSeed),
})

/** "YYYY-MM-DD": the day on which it began, or for which it is planned. */
export const dayOf = ({ beginTime, planAddress, createTime }: Visit) =>
  (beginTime || planAddress?.actTime || createTime).slice(0, 10)

export function isDayOver(visit: Visit) {
  return dayOf(visit) < clockOf(visit).slice(0, 10)
}

/** A hotline order waits until somebody has called the customer, and can be told until the end of that day. */
const awaitsCall = (visit: Visit) => isFourZeroZero(visit) && (visit.responseTime ?? today()) >= today()

/** When its day is over, a visit that still waits has expired, and one under way may have timed out. */
export function listStatusOf({ rules }: VisitMarket, visit: Visit): ListStatus {
  if (visit.status >= visitStatuses.completed) return visit.status as ListStatus // the ends have the same codes
  if (visit.status === firstStatusOf(visit.visitType))
    return listStatuses[!awaitsCall(visit) && rules.expires(visit) ? 'expired' : 'waiting']
  return listStatuses[isDayOver(visit) && rules.timesOut(visit) ? 'timedOut' : 'underWay']
}

/** It waits, or is under way. */
export const isOpen = (market: VisitMarket, visit: Visit) =>
  listStatusOf(market, visit) <= listStatuses.underWay

export const isCompleted = ({ status }: Visit) => status === visitStatuses.completed

/** The status that the record shows. */
export const statusOf = (market: VisitMarket, visit: Visit) =>
  visit.status < visitStatuses.completed && !isOpen(market, visit) ? visitStatuses.expired : visit.status

export const isEditable = (market: VisitMarket, visit: Visit) =>
  isCompleted(visit) ? !market.rules.isLocked(visit) : isOpen(market, visit)

export const endTimeOf = ({ endAddress }: Visit) => endAddress?.actTime ?? ''

/** The premises that the customer looks for, with what the visit says otherwise. Once completed, it says all. */
export function demandIn({ book }: VisitMarket, { customerId, customerDemandZsyDTO: own }: Visit) {
  const known = book.customers.get(customerId)?.customerDemandZsyDTO
  return own ? { ...known, ...own } : known
}

export const isOfToday = (visit: Visit) => dayOf(visit) === clockOf(visit).slice(0, 10)

/** The member's visits of today for which he leaves the phone. */
const outingsOfToday = (market: VisitMarket, memberId: number) =>
  market.visits
    .where('memberId', memberId)
    .filter(one => one.visitType !== visitTypes.phone && isOfToday(one))

export const hasVisitAhead = (market: VisitMarket, memberId: number) =>
  outingsOfToday(market, memberId).some(
    one =>
      listStatusOf(market, one) === listStatuses.waiting && (one.planAddress?.actTime ?? '') > clockOf(one),
  )

/**
 * Its end has opened the trip home. Or its driver can tell of that after all: the visit that was to follow has come to
 * nothing, or he has denied by mistake that this was the last one.
 */
export function isReturning(market: VisitMarket, visit: Stored<Visit>) {
  const hasDriven = Number(visit.selfDrive) === 1 && isCompleted(visit) && isOfToday(visit)
  if (visit.isReturning || !hasDriven || visit.returnTrip || market.rules.hasOwnReturns)
    return Boolean(visit.isReturning)
  const outings = outingsOfToday(market, visit.memberId)
  const hasGoneOn = (one: Visit) =>
    listStatusOf(market, one) === listStatuses.underWay ||
    (isCompleted(one) && endTimeOf(one) > endTimeOf(visit))
  return !outings.some(hasGoneOn) && !hasVisitAhead(market, visit.memberId)
}

/** The completed visits to a customer, also from when he was a lead, the latest first. */
export function completedVisits({ visits, rules }: VisitMarket, customerId: number | undefined) {
  if (customerId === undefined) return []
  const before = rules.leadsOf(customerId).flatMap(number => visits.where('clueNum', number))
  return [...visits.where('customerId', customerId), ...before]
    .filter(isCompleted)
    .sort((a, b) => endTimeOf(b).localeCompare(endTimeOf(a)))
}

/** The summary as one text. Version 2 keeps it among its parts. */
export const remarkOf = (visit: Visit) => visit.visitedRemarkMap?.visitedRemark || visit.visitedRemark

/**
 * All that was written in the end. Version 2 asks for parts, but for a call. A visit that a replacement card has ended has
 * the talk alone.
 */
export function writtenOf(visit: Visit) {
  const { visitedRemark: _call, ...parts }: Partial<VisitRecord['visitedRemarkMap']> =
    visit.visitedRemarkMap ?? {}
  return Object.values(parts).filter(Boolean).join('；') || remarkOf(visit) || visit.visitContent
}

/** A visit by phone has no step that says so: its visitor has called, or noted what was said. */
export const hasBegun = (visit: Visit) =>
  visit.status > firstStatusOf(visit.visitType) ||
  (visit.status === visitStatuses.started &&
    Boolean(visit.responsedPosition === respondents.visitor || visit.visitContent || remarkOf(visit)))

/** What a member may do with a visit. Its pages show `canEdit`. */
export function rightsOn(market: VisitMarket, visit: Visit, { id }: Stored<Member>) {
  const isVisitor = visit.memberId === id
  // A former visitor may still note a call, until the present one has begun.
  const canTakeBack =
    visit.formerMemberId === id && visit.status === visitStatuses.started && !hasBegun(visit)
  return {
    isVisitor,
    canTakeBack,
    canRead:
      isVisitor || canTakeBack || visit.assistId === id || market.book.staff.manages(id, visit.memberId),
    canEdit: (isVisitor || canTakeBack) && isEditable(market, visit),
  }
}

export function readableVisit(market: VisitMarket, id: Id, member: Stored<Member>) {
  const visit = market.visits.get(id)
  refuseUnless(visit && rightsOn(market, visit, member).canRead, '拜访不存在，或已转给他人', 404)
  return visit
}

export function ownVisit(market: VisitMarket, id: Id, member: Stored<Member>) {
  const visit = readableVisit(market, id, member)
  refuseUnless(rightsOn(market, visit, member).isVisitor, '只能操作自己的拜访', 403)
  return visit
}

export function editableVisit(market: VisitMarket, id: Id, member: Stored<Member>) {
  const visit = ownVisit(market, id, member)
  const reason = isCompleted(visit) ? '拜访已超过可修改时间' : '拜访已取消或已过期'
  refuseUnless(isEditable(market, visit), `${reason}，不能修改`)
  return visit
}

export const isTime = (text: string | undefined): text is string =>
  /^\d{4}-\d\d-\d\d \d\d:\d\d(:\d\d)?$/.test(text ?? '') && dayjs(text).isValid()
