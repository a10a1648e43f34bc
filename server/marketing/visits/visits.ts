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

/** All that tells one market's visits from another's. No handler asks which market it serves. */
export interface VisitMarket {
  name: string
  api: VisitOperations
  book: Market
  audience: Audience
  visits: Collection<Visit>
  todos: Collection<VisitTodo>
  /** Whether this member manages the one whose visit it is, and so may read it. */
  manages: (memberId: number, visitorId: number) => boolean
  /** Whether a completed visit can't be changed any more. */
  isLocked: (visit: Visit) => boolean
  /** Of the points that its page sends. */
  datumOf: (visit: Visit) => Point['datum']
  /** Of the trip home's point, if not WGS-84. */
  returnDatum?: Point['datum']
  /** What follows the key words of a briefing, if not ": ". */
  briefingColon?: string
  /** Where plans name neither a customer of the book nor a place: reads or refuses what they name instead. */
  readPlan?: (plan: NewVisit, member: Stored<Member>) => Partial<Visit>
  /** What counts of a save, if not all. */
  readSave?: (save: VisitSave, visit: Visit) => VisitSave
  /** What else a visit's record says. */
  shownOf?: (visit: Visit) => Partial<VisitRecord>
  /**
   * Where each visit has its own trip home: whether this one has. Elsewhere a day has one, after its last visit, and no
   * visit begins while that is open.
   */
  hasOwnReturn?: (visit: Visit) => boolean
  returnNeedsPhoto?: boolean
  /** Refuses a save that the market doesn't take. */
  checkSave?: (visit: Stored<Visit>) => void
  /** What else a completed visit brings about. */
  afterEnd?: (visit: Stored<Visit>) => void
  /** What a later change of it brings about. */
  afterCorrection?: (visit: Stored<Visit>, before: Stored<Visit>) => void
  /** Refuses an end that the market doesn't take. */
  checkEnd?: (visit: Stored<Visit>) => void
  /** Where leads are visited, too: finds the member's lead, or refuses. */
  leadOf?: (plan: VisitedLead, memberId: number) => VisitedLead
  /** The numbers of the leads that have become this customer. */
  leadsOf?: (customerId: number) => string[]
  /** Whether a visit that is under way can't be ended any more after its day. */
  timesOut: (visit: Visit) => boolean
  /** Whether a visit that waits has expired, where that isn't at the end of its day. */
  expires?: (visit: Visit) => boolean | undefined
}

type Defaulted = 'isLocked' | 'datumOf' | 'timesOut'
type Definition = Omit<VisitMarket, Defaulted | 'visits' | 'todos'> &
  Partial<Pick<VisitMarket, Defaulted>> & { seed?: () => Visit[]; todoSeed?: () => VisitTodo[] }

const isPastNextNoon = (visit: Visit) => dayjs(now()).startOf('second').isAfter(lastCorrection(visit))

export const visitMarketOf = ({ seed, todoSeed, ...market }: Definition): VisitMarket => ({
  isLocked: isPastNextNoon,
  datumOf: () => 'WGS-84',
  timesOut: () => true,
  ...market,
  visits: collection<Visit>(`${market.name}Visits`, seed),
  todos: collection<VisitTodo>(`${market.name}VisitTodos`, todoSeed),
})

/** "YYYY-MM-DD": the day on which it began, or for which it is planned. */
export const dayOf = ({ beginTime, planAddress, createTime }: Visit) =>
  (beginTime || planAddress?.actTime || createTime).slice(0, 10)

/** A hotline order waits until somebody has called the customer, and can be told until the end of that day. */
const awaitsCall = (visit: Visit) => isFourZeroZero(visit) && (visit.responseTime ?? today()) >= today()

/** When its day is over, a visit that still waits has expired, and one under way may have timed out. */
export function listStatusOf(market: VisitMarket, visit: Visit): ListStatus {
  if (visit.status >= visitStatuses.completed) return visit.status as ListStatus // the ends have the same codes
  const isOver = dayOf(visit) < clockOf(visit).slice(0, 10)
  if (visit.status === firstStatusOf(visit.visitType))
    return listStatuses[!awaitsCall(visit) && (market.expires?.(visit) ?? isOver) ? 'expired' : 'waiting']
  return listStatuses[isOver && market.timesOut(visit) ? 'timedOut' : 'underWay']
}

/** It waits, or is under way. */
export const isOpen = (market: VisitMarket, visit: Visit) =>
  listStatusOf(market, visit) <= listStatuses.underWay

export const isCompleted = ({ status }: Visit) => status === visitStatuses.completed

/** The status that the record shows. */
export const statusOf = (market: VisitMarket, visit: Visit) =>
  visit.status < visitStatuses.completed && !isOpen(market, visit) ? visitStatuses.expired : visit.status

export const isEditable = (market: VisitMarket, visit: Visit) =>
  isCompleted(visit) ? !market.isLocked(visit) : isOpen(market, visit)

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
  if (visit.isReturning || !hasDriven || visit.returnTrip || market.hasOwnReturn)
    return Boolean(visit.isReturning)
  const outings = outingsOfToday(market, visit.memberId)
  const hasGoneOn = (one: Visit) =>
    listStatusOf(market, one) === listStatuses.underWay ||
    (isCompleted(one) && endTimeOf(one) > endTimeOf(visit))
  return !outings.some(hasGoneOn) && !hasVisitAhead(market, visit.memberId)
}

/** The completed visits to a customer, also from when he was a lead, the latest first. */
export function completedVisits({ visits, leadsOf }: VisitMarket, customerId: number | undefined) {
  if (customerId === undefined) return []
  const before = leadsOf?.(customerId).flatMap(number => visits.where('clueNum', number)) ?? []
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

/** Who has called with the phone's own dialler may tell only after the visit has passed on, if its new visitor hasn't begun. */
export const mayTakeBack = (visit: Visit, memberId: number) =>
  visit.formerMemberId === memberId && visit.status === visitStatuses.started && !hasBegun(visit)

export const mayRead = (market: VisitMarket, visit: Visit, member: Stored<Member>) =>
  [visit.memberId, visit.assistId].includes(member.id) ||
  market.manages(member.id, visit.memberId) ||
  mayTakeBack(visit, member.id)

export const mayEdit = (market: VisitMarket, visit: Visit, { id }: Stored<Member>) =>
  (visit.memberId === id || mayTakeBack(visit, id)) && isEditable(market, visit)

export function readableVisit(market: VisitMarket, id: Id, member: Stored<Member>) {
  const visit = market.visits.get(id)
  refuseUnless(visit && mayRead(market, visit, member), '拜访不存在，或已转给他人', 404)
  return visit
}

export function ownVisit(market: VisitMarket, id: Id, member: Stored<Member>) {
  const visit = readableVisit(market, id, member)
  refuseUnless(visit.memberId === member.id, '只能操作自己的拜访', 403)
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
