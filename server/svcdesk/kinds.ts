import type { DerivedOrder } from '@/api/svcdesk/exclusive'
import type { Evaluation } from '@/api/svcdesk/feedback'
import { issueStates, terminals, type appealStates, type replyTypes } from '@/api/svcdesk/workOrders'
import type { CodeOf } from '@/utils/codes'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import type { Member } from '@server/core/people'

// In these records, times are in milliseconds, people are members' ids, and pictures are files' addresses.

export interface Reply {
  replyType: CodeOf<typeof replyTypes>
  memberId: number
  at: number
  content: string
  images: string[]
  /** True for messages within the service centre, which the reporter doesn't see. */
  isInternal?: true
  issuedNo?: string
}

export interface Delay {
  until: number
  reason: string
  images: string[]
  approvalId: number
}

/** A problem from the hotline, from a talk of the exclusive service, or from a user of the app. */
export interface WorkOrder extends Pick<DerivedOrder, 'thirdBizId' | 'thirdBizType'> {
  code: string
  terminalId: CodeOf<typeof terminals>
  status: CodeOf<typeof issueStates>
  content: string
  issueTypeId: number
  images: string[]
  videos?: string[]
  customerName: string
  customerPhone: string
  /** The member of the exclusive service who has made the order. */
  creatorId?: number
  /** The user who has reported the problem in the app. */
  reporterId?: number
  handlerId: number
  /** The time at which the handler has taken the order over from a colleague. */
  handedOn?: number
  assistantId?: number
  /** The departments that are asked for their feedback. */
  deptIds: number[]
  committed: number
  responded?: number
  closed?: number
  /** The time at which the reporter has agreed to the solution. */
  confirmed?: number
  unanimousStatus?: 1
  /** The replies. A reply's id is its place here, from 1. */
  replies: Reply[]
  calls: { memberId: number; at: number }[]
  labelIds: number[]
  delays: Delay[]
  /** The status to which the order returns if a delay isn't granted. */
  statusBeforeDelay?: CodeOf<typeof issueStates>
  /** A transfer to another handler. One by the service system has no sender. */
  transfer?: { receiverId: number; senderId?: number; remark: string; at: number; byServiceSystem?: true }
  /** The last refusal of a transfer. */
  refusedTransfer?: { at: number; reason: string }
  /** The reporter's stars. */
  evaluation?: Omit<Evaluation, 'issueId'>
}

export interface Appeal {
  issueId: number
  replyId: number
  leaderId: number
  status: CodeOf<typeof appealStates>
  opinion: string
  created: number
  decided?: number
}

export const minute = 60_000

type Given = 'terminalId' | 'content' | 'issueTypeId' | 'customerName' | 'customerPhone' | 'handlerId'

export function newWorkOrder({
  committed = now(),
  ...fields
}: Pick<WorkOrder, Given> & Partial<WorkOrder>): WorkOrder {
  const code = orderNumber(fields.terminalId === terminals.app ? 'FK' : 'GD', committed)
  const lists = { images: [], deptIds: [], replies: [], calls: [], labelIds: [], delays: [] }
  return { code, status: issueStates.open, committed, ...lists, ...fields }
}

export const delayKind = '工单延期关闭'

/** The order's number with its customer's name, since the number alone says little. */
export const titleOf = ({ code, customerName }: WorkOrder) => [code, customerName].filter(Boolean).join(' ')

export const delayRequest = (order: Stored<WorkOrder>, applicant: Stored<Member>) => ({
  title: `${delayKind} ${titleOf(order)}`,
  applicant,
  steps: { 主管审批: ['主管'] },
  data: { code: order.code },
  appUrl: `/svcdesk/myOrder/details?id=${order.id}`,
})
