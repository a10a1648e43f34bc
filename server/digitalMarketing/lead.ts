import dayjs from 'dayjs'
import { compact, uniq } from 'es-toolkit'
import type { LeadState } from '@/api/digitalMarketing/leadLists'
import {
  frozenDays,
  stages,
  type Intention,
  type Registration,
  type StepAnswers,
  type StepFields,
} from '@/api/digitalMarketing/leads'
import { callsEnd } from '@/api/digitalMarketing/pending'
import type { RevisitCall, VisitType } from '@/api/digitalMarketing/revisits'
import { inDays, now, today } from '@server/core/clock'

export interface Transfer {
  /** The member who has asked for the transfer. */
  memberId: number
  from: string
  to: string
  before: Registration
  after: Registration
  /** `entered`: a new lead for the other store, which needs no approval. */
  state: 'waiting' | 'agreed' | 'rejected' | 'entered'
  at: number
  decided?: number
}

export interface Revisit {
  visitType: VisitType
  /** The day on which it is due. */
  due: string
  calls: (RevisitCall & { at: number })[]
}

/** A lead with all that has happened to it, from which all lists are made. Times are in milliseconds. */
export interface Lead {
  name: string
  phone: string
  channel: string
  subChannel?: string
  storeId: string
  ownerId?: number
  formerIds?: number[]
  place: Registration
  stage: number
  /** The stages whose steps were skipped, joined by commas. */
  skipped?: string
  /** "YYYY-MM-DD". */
  nextCall?: string
  /** For a failed lead: the stage to which it returns. */
  stageBefore?: number
  intention: Intention
  details: StepFields
  answers: StepAnswers
  labelIds: string[]
  orderIds: number[]
  notes: { at: number; text: string }[]
  transfers: Transfer[]
  revisits: Revisit[]
  /** The result with which its hotline order was closed. */
  chatRecord?: string
  created: number
  /** The times at which the lead came to its store, to its owner, and to its stage. */
  issued: number
  assigned?: number
  stageSince: number
  firstCalled?: number
  /**
   * The time of a call from the app. It only counts once its result is recorded, since the button may have been tapped
   * by mistake.
   */
  dialled?: number
}

export const blankLead = (at = now()) => ({
  stage: stages.waiting,
  intention: {},
  details: {},
  answers: {},
  labelIds: [],
  orderIds: [],
  notes: [],
  transfers: [],
  revisits: [],
  created: at,
  issued: at,
  stageSince: at,
})

export const daysSince = (time: number) => dayjs(today()).diff(inDays(0, time), 'day')

/** The time at which a day's open calls are taken back. */
export const endOfCalls = (day: string) => dayjs(`${day} ${callsEnd}`)
/** The day whose calls can be made now, or so many days later. */
export const callingDay = (days = 0) => inDays(dayjs(now()).format('HH:mm') < callsEnd ? days : days + 1)

export function stateOf(lead: Lead): LeadState {
  const { stage, nextCall } = lead
  if (stage === stages.waiting) return 'wait'
  if (stage === stages.won) return 'ordered'
  if (stage === stages.failed) return 'failed'
  if (nextCall && +endOfCalls(nextCall) <= now()) return 'overdue'
  return stage === stages.assigned ? 'toBeAssigned' : 'followed'
}

export const inState = (state: LeadState) => (lead: Lead) => stateOf(lead) === state

/** Whether a lead waits for its first call, or for one that is due today. */
export const isToCall = (lead: Lead) =>
  stateOf(lead) === 'toBeAssigned' || (stateOf(lead) === 'followed' && lead.nextCall === callingDay())

/** Whether a failed lead can't be taken up again yet. Its own consultant can always do so. */
export const isFrozen = (lead: Lead, memberId: number) =>
  lead.ownerId !== memberId && stateOf(lead) === 'failed' && daysSince(lead.stageSince) <= frozenDays
export const waitingTransfer = (lead: Lead) => lead.transfers.find(one => one.state === 'waiting')

/** A transfer after its lead has been won or given up: if it still waits, it is refused. */
export const declined = (transfer: Transfer): Transfer =>
  transfer.state === 'waiting' ? { ...transfer, state: 'rejected', decided: now() } : transfer

export const isDone = ({ calls }: Revisit) => calls.some(call => call.phoneConnected)
export const isLate = (revisit: Revisit) => !isDone(revisit) && revisit.due < today()

/** The fields of a lead that goes to the next owner, or to nobody. */
export const withNextOwner = ({ formerIds = [], ownerId }: Lead, nextId?: number) => ({
  ownerId: nextId,
  formerIds: uniq(compact([...formerIds, ownerId])),
})

/** The fields of a lead that waits to be assigned at another store. */
export const movedTo = (lead: Lead, storeId: string, place: Registration) => ({
  ...atStage(lead, stages.waiting),
  storeId,
  place,
  issued: now(),
  ...withNextOwner(lead),
  assigned: undefined,
  nextCall: undefined,
})

/** The stage of a lead, and its beginning: now, unless the lead was there before. */
export const atStage = (lead: Lead, stage: number) => ({
  stage,
  stageSince: stage === lead.stage ? lead.stageSince : now(),
})
