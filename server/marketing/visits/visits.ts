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
import type { Market } from '@server/marketing/customerBook/market'
import { localTimeAt, todayAt } from './zones'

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
  /** Missing for the oldest visits, which have the flat form. */
  version?: number
  visitType: number
  /** One of `visitStatuses`, up to 4. That a visit has expired isn't stored: ask `statusOf`. */
  status: number
  customerId?: number
  createTime: string
  /** The time of the first step. */
  beginTime?: string
  midPoints?: Stop[]
  /** True while the trip home is open. Its end is stored in `returnTrip`. */
  isReturning?: boolean
  isLastVisit?: Flag
  returnTrip?: Stop | null
  nextVisitId?: number
  /**
   * True if the customer got a new owner while the visit was under way. The visitor finishes it, and nobody else has to
   * wait for that.
   */
  isLeftBehind?: boolean
  soundTime?: string
  source?: Code
  opportunityNo?: string
  /** The second salesman of a hotline order, who may read the visit and report calls. */
  assistId?: number
  assistantSummary?: string
  /** The second salesman's own summary, which closes his part. */
  assistVisitedRemark?: string
  /** The time of the first call. */
  responseTime?: string
  responsedPosition?: VisitRecord['responsedPosition']
  /** This field and the next two belong to the flat form. */
  intervieweePosition?: Code
  wechatNum?: string
  visitEvaluate?: string
  /** The places measured by the visitor's phone. */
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
  /** The time at which the member got the to-do, together with its customer. */
  handedOn?: string
  overdueTime: string
  state: 'open' | 'inApproval' | 'done'
  /** The former owner, who didn't settle it. */
  formerMemberId?: number
  finishTime?: string
  approvalId?: number
  visitId?: number
  summary?: string
  improveNeedDays?: number
}

/** The rules in which the markets' visits differ. No function asks which market it serves. */
export interface VisitRules {
  /** The coordinates' datum in the points that the visit's page sends. */
  datumOf: (visit: Visit) => Point['datum']
  /** The datum of the place where a trip home ends. */
  returnDatum: Point['datum']
  returnNeedsPhoto: boolean
  /** True if each visit has its own trip home. Otherwise a day has one, and no visit can begin while that is open. */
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
  /** In markets whose plans name no customer of the book or no place: reads what they name instead, or refuses it. */
  readPlan: (plan: NewVisit, member: Stored<Member>) => Partial<Visit> | undefined
  /** Returns the save with the fields that the server knows better. */
  readSave: (save: VisitSave, visit: Visit) => VisitSave
  /** Refuses a save after which the visit breaks a rule of the market. */
  checkSave: (visit: Stored<Visit>) => void
  /** Refuses to complete a visit that lacks what the market needs. */
  checkEnd: (visit: Stored<Visit>) => void
  /** Further effects of a completed visit. */
  afterEnd: (visit: Stored<Visit>) => void
  /** The effects of a later correction. */
  afterCorrection: (visit: Stored<Visit>, before: Stored<Visit>) => void
  /** Further fields of a visit's record. */
  shownOf: (visit: Visit) => Partial<VisitRecord>
  /** The colon after the key words of a briefing. */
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
  /** The rules that differ from the usual ones. */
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

/** The day on which the visit began, or for which it is planned, as "YYYY-MM-DD". */
export const dayOf = ({ beginTime, planAddress, createTime }: Visit) =>
  (beginTime || planAddress?.actTime || createTime).slice(0, 10)

export function isDayOver(visit: Visit) {
  return dayOf(visit) < todayAt(visit)
}

/** Whether a hotline order waits for a call, or for the report of today's call. */
const awaitsCall = (visit: Visit) => isFourZeroZero(visit) && (visit.responseTime ?? today()) >= today()

/** The status in the list. After its day, a waiting visit has expired, and one that is under way may have timed out. */
export function listStatusOf({ rules }: VisitMarket, visit: Visit): ListStatus {
  if (visit.status >= visitStatuses.completed) return visit.status as ListStatus // the same codes in both tables
  if (visit.status === firstStatusOf(visit.visitType))
    return listStatuses[!awaitsCall(visit) && rules.expires(visit) ? 'expired' : 'waiting']
  return listStatuses[isDayOver(visit) && rules.timesOut(visit) ? 'timedOut' : 'underWay']
}

/** Whether a visit waits or is under way. */
export const isOpen = (market: VisitMarket, visit: Visit) =>
  listStatusOf(market, visit) <= listStatuses.underWay

export const isCompleted = ({ status }: Visit) => status === visitStatuses.completed

/** The status as the visit's record shows it, which tells when a visit has expired. */
export const statusOf = (market: VisitMarket, visit: Visit) =>
  visit.status < visitStatuses.completed && !isOpen(market, visit) ? visitStatuses.expired : visit.status

export const isEditable = (market: VisitMarket, visit: Visit) =>
  isCompleted(visit) ? !market.rules.isLocked(visit) : isOpen(market, visit)

export const endTimeOf = ({ endAddress }: Visit) => endAddress?.actTime ?? ''

/**
 * The premises that the customer looks for: what the visit has stored, and the rest from the customer's record.
 */
export function demandIn({ book }: VisitMarket, { customerId, customerDemandZsyDTO: own }: Visit) {
  const known = book.customers.get(customerId)?.customerDemandZsyDTO
  return own ? { ...known, ...own } : known
}

export const isOfToday = (visit: Visit) => dayOf(visit) === todayAt(visit)

/** The member's visits of today, without phone calls. */
const outingsOfToday = (market: VisitMarket, memberId: number) =>
  market.visits
    .where('memberId', memberId)
    .filter(one => one.visitType !== visitTypes.phone && isOfToday(one))

export const hasVisitAhead = (market: VisitMarket, memberId: number) =>
  outingsOfToday(market, memberId).some(
    one =>
      listStatusOf(market, one) === listStatuses.waiting &&
      (one.planAddress?.actTime ?? '') > localTimeAt(one),
  )

/**
 * Whether the trip home can still be ended. The visitor can also do so if he drove himself today, and no visit followed
 * or is planned.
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

/** The completed visits to a customer, the latest first, with those from when he was a lead. */
export function completedVisits({ visits, rules }: VisitMarket, customerId: number | undefined) {
  if (customerId === undefined) return []
  const before = rules.leadsOf(customerId).flatMap(number => visits.where('clueNum', number))
  return [...visits.where('customerId', customerId), ...before]
    .filter(isCompleted)
    .sort((a, b) => endTimeOf(b).localeCompare(endTimeOf(a)))
}

/** The summary as one text. Version 2 stores it among the parts. */
export const remarkOf = (visit: Visit) => visit.visitedRemarkMap?.visitedRemark || visit.visitedRemark

/**
 * All that was written at the end, as one text. Version 2 has several parts, except for calls. A visit completed by a
 * replacement card has only the talk.
 */
export function writtenOf(visit: Visit) {
  const { visitedRemark: _call, ...parts }: Partial<VisitRecord['visitedRemarkMap']> =
    visit.visitedRemarkMap ?? {}
  return Object.values(parts).filter(Boolean).join('；') || remarkOf(visit) || visit.visitContent
}

/**
 * Whether a visit has begun. A visit by phone has no step for that: it has begun once the visitor has called, or noted
 * what was said.
 */
export const hasBegun = (visit: Visit) =>
  visit.status > firstStatusOf(visit.visitType) ||
  (visit.status === visitStatuses.started &&
    Boolean(visit.responsedPosition === respondents.visitor || visit.visitContent || remarkOf(visit)))

/** A member's rights on a visit. Its pages go by `canEdit`. */
export function rightsOn(market: VisitMarket, visit: Visit, { id }: Stored<Member>) {
  const isVisitor = visit.memberId === id
  return {
    isVisitor,
    canRead: isVisitor || visit.assistId === id || market.book.staff.manages(id, visit.memberId),
    canEdit: isVisitor && isEditable(market, visit),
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
