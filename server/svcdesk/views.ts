/*
 * Turns stored work orders into the rows and records that the pages show. `rowOf` gives the short
 * form, and `recordOf` builds on it, adding replies, delays, calls and the transfer that waits.
 * Lateness is worked out on each reading, and part of a record depends on who asks, so a record
 * can't be reused for another caller.
 */
import { pick } from 'es-toolkit'
import type { DelayCloseRecord } from '@/api/svcdesk/feedback'
import { transmitters, type IssueRecord, type IssueReply, type IssueRow } from '@/api/svcdesk/workOrders'
import { approvalWith } from '@server/core/approvals'
import { now, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { demoFile } from '@server/core/files'
import { members, nameOf, users } from '@server/core/people'
import type { Call } from '@server/core/serve'
import { typeNames } from './problemTypes'
import type { WorkOrder } from './kinds'
import { assistantsOf, closingLimit, isAnsweredLate, isOfferedTo, pendingTransfer } from './workOrders'

/** The recording of every call: three seconds of a ringing tone. */
const recording = demoFile('通话录音.wav', () => {
  const rate = 8000
  // Eight-bit WAV samples are unsigned, with silence at 128. The tone swings 30 to either side of
  // it for the first half of each second, and the second half is silent.
  const sound = Buffer.from(
    Array.from({ length: 3 * rate }, (_, at) => 128 + (at % rate < rate / 2 ? 30 * Math.sin(at * 0.35) : 0)),
  )
  const words = (...numbers: number[]) => Buffer.from(Uint32Array.from(numbers).buffer)
  // Each of these two words packs two 16-bit fields, the lower half first: format 1 and one
  // channel here, one byte per sample frame and 8 bits per sample below.
  const monoPcm = 0x1_0001
  const eightBits = 0x8_0001
  // The size after `RIFF` leaves out the first 8 bytes of the 44-byte header: 36 + 24000 = 24036.
  return Buffer.concat([
    Buffer.from('RIFF'),
    words(36 + sound.length),
    Buffer.from('WAVEfmt '),
    words(16, monoPcm, rate, rate, eightBits),
    Buffer.from('data'),
    words(sound.length),
    sound,
  ])
})

export const userOf = (memberId: number) => users.get(members.get(memberId)!.userId)!

const picturesOf = (images: string[]) => ({
  imageList: images.map((url, index) => ({ id: index + 1, url })),
})

/**
 * An order without a call is measured against the present, so its `responseStatus` can drop from 1
 * to 0 without any change to the order.
 */
export const rowOf = (order: Stored<WorkOrder>): IssueRow => ({
  ...pick(order, ['id', 'code', 'status', 'content']),
  commitTime: timeText(order.committed),
  createTime: timeText(order.committed),
  responseStatus: Number(!isAnsweredLate(order)),
})

export const newestFirst = <Order extends WorkOrder>(orders: Order[]) =>
  orders.toSorted((a, b) => b.committed - a.committed)

/**
 * A reply's id is its position, counted from 1. Appeals find their reply by this number, so
 * replies may be added at the end but not removed or reordered.
 */
export const repliesOf = ({ replies }: WorkOrder): IssueReply[] =>
  replies.map(({ replyType, memberId, at, content, images }, index) => ({
    id: index + 1,
    replyType,
    replyTime: timeText(at),
    replierId: userOf(memberId).id,
    accountId: memberId,
    replierName: nameOf(memberId),
    replierAvatar: userOf(memberId).avatar,
    content,
    attachment: picturesOf(images),
  }))

const delayStates = { waiting: '审批中', passed: '已通过', rejected: '已驳回', withdrawn: '已撤销' }

export const delaysOf = ({ delays }: WorkOrder): DelayCloseRecord[] =>
  delays.map(({ until, reason, images, approvalId }) => {
    const { state, applicantId, createTime, log } = approvalWith(approvalId)
    // If nobody has decided yet, the name and comment of the approver stay undefined.
    const decision = log.findLast(({ act }) => act === 'passed' || act === 'rejected')
    return {
      delayCloseTime: timeText(until),
      content: reason,
      accountName: nameOf(applicantId),
      createTime,
      statusDes: delayStates[state],
      approvalAccountName: decision?.name,
      approvalContent: decision?.comment,
      attachment: picturesOf(images),
    }
  })

export function recordOf(order: Stored<WorkOrder>, call: Call): IssueRecord {
  // A caller who assists is named as the assistant himself; anybody else sees the first in this
  // list.
  const assistants = assistantsOf(order)
  const transfer = pendingTransfer(order)
  return {
    ...rowOf(order),
    ...typeNames(order.issueTypeId),
    ...pick(order, ['terminalId', 'customerName', 'customerPhone', 'unanimousStatus']),
    attachment: picturesOf([...order.images, ...(order.videos ?? [])]),
    currentOperatorId: order.handlerId,
    currentOperatorName: nameOf(order.handlerId),
    assistorId: assistants.find(id => id === call.member.id) ?? assistants[0],
    closeTimeout: Number((order.closed ?? now()) <= closingLimit(order)),
    responseTime: order.responded ? timeText(order.responded) : undefined,
    transfer: transfer && { remark: transfer.remark, receiverName: nameOf(transfer.receiverId) },
    transmitStatus: isOfferedTo(order, call.member.id)
      ? transmitters[transfer!.byServiceSystem ? 'serviceSystem' : 'colleague']
      : undefined,
    callRecords: order.calls.map(({ memberId, at }) => ({
      callerName: nameOf(memberId),
      callTime: timeText(at),
      recordUrl: recording,
    })),
    replyList: repliesOf(order),
    delayInfos: delaysOf(order),
  }
}
