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
  /** Who has asked for it. */
  memberId: number
  from: string
  to: string
  before: Registration
  after: Registration
  /** `entered`: the lead was made for the other store, which needs no approval. */
  state: 'waiting' | 'agreed' | 'rejected' | 'entered'
  at: number
  decided?: number
}

export interface Revisit {
  visitType: VisitType
  /** A day. */
  due: string
  calls: (RevisitCall & { at: number })[]
}

/** A lead with all that has happened to it. Every list is a view of this. Times are in milliseconds. */
export interface Lead {
  name: string
  phone: string
  channel: string
  subChannel?: string
  storeId: string
  ownerId?: number
  /** Who had it before. */
  formerIds?: number[]
  place: Registration
  stage: number
  skipped?: string
  /** The day of the next call. */
  nextCall?: string
  /** Of a failed lead: the stage that it comes back to. */
  stageBefore?: number
  intention: Intention
  details: StepFields
  answers: StepAnswers
  labelIds: string[]
  orderIds: number[]
  notes: { at: number; text: string }[]
  transfers: Transfer[]
  revisits: Revisit[]
  /** What closed its hotline order. */
  chatRecord?: string
  created: number
  /** When it came to its store, to its owner, and to its stage. */
  issued: number
  assigned?: number
  stageSince: number
  firstCalled?: number
  /** Maybe by a slip: it counts as a call once somebody tells what was said. */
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

/** When the calls that are left of a day are taken back. */
export const endOfCalls = (day: string) => dayjs(`${day} ${callsEnd}`)
/** The day whose calls are open now. */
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

/** It waits for its first call, or for one that is due today. */
export const isToCall = (lead: Lead) =>
  stateOf(lead) === 'toBeAssigned' || (stateOf(lead) === 'followed' && lead.nextCall === callingDay())

/** Its consultant takes a failed lead up again at any time, also as the store's manager. */
export const isFrozen = (lead: Lead, memberId: number) =>
  lead.ownerId !== memberId && stateOf(lead) === 'failed' && daysSince(lead.stageSince) <= frozenDays
export const waitingTransfer = (lead: Lead) => lead.transfers.find(one => one.state === 'waiting')

/** A transfer that still waits when its lead has been won or given up. */
export const declined = (transfer: Transfer): Transfer =>
  transfer.state === 'waiting' ? { ...transfer, state: 'rejected', decided: now() } : transfer

export const isDone = ({ calls }: Revisit) => calls.some(call => call.phoneConnected)
export const isLate = (revisit: Revisit) => !isDone(revisit) && revisit.due < today()

/** It is nobody's now, or the next one's. */
export const passedOn = ({ formerIds = [], ownerId }: Lead, nextId?: number) => ({
  ownerId: nextId,
  formerIds: uniq(compact([...formerIds, ownerId])),
})

/** It waits to be assigned at another store. */
export const movedTo = (lead: Lead, storeId: string, place: Registration) => ({
  ...atStage(lead, stages.waiting),
  storeId,
  place,
  issued: now(),
  ...passedOn(lead),
  assigned: undefined,
  nextCall: undefined,
})

export const atStage = (lead: Lead, stage: number) => ({
  stage,
  stageSince: stage === lead.stage ? lead.stageSince : now(),
})
