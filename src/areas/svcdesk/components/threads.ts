import dayjs from 'dayjs'
import { appealStates, replyTypes, type AppealApproval, type IssueReply } from '@/api/svcdesk/workOrders'

/** An entry of a thread: a reply, or an approval of an appeal. */
export type ThreadEntry = Omit<IssueReply, 'replyType'>

/** A page's words for a decision. */
export interface Wording {
  /** The text for a status that is neither agreed nor rejected. */
  otherwise?: string
  /** The text between the decision and the opinion. */
  gap?: string
}

const decisions: Record<number, string> = {
  [appealStates.agreed]: '同意',
  [appealStates.rejected]: '拒绝',
}

const entryOf = (approval: AppealApproval, { otherwise = '拒绝', gap = '  ' }: Wording): ThreadEntry => ({
  id: approval.replyId,
  accountId: approval.approvalAccountId,
  replierName: approval.approvalAccountName,
  replierAvatar: approval.accountAvatar,
  replyTime: approval.modifyTime,
  content: approval.status
    ? (decisions[approval.status] ?? otherwise) + gap + (approval.content ?? '')
    : '审核中',
})

/** Sorts an order's replies into threads. `approvals` begins with the oldest. */
export function threadsOf(replies: IssueReply[] = [], approvals: AppealApproval[] = [], wording: Wording) {
  const ofType = (type: number) => replies.filter(({ replyType }) => replyType === type)
  return {
    messages: ofType(replyTypes.message),
    solutions: ofType(replyTypes.solution),
    departments: ofType(replyTypes.department),
    appeals: ofType(replyTypes.appeal).flatMap((appeal): ThreadEntry[] => [
      appeal,
      ...approvals.filter(({ replyId }) => replyId === appeal.id).map(one => entryOf(one, wording)),
    ]),
  }
}

/** Whether a message shows its time: the first one does, and each after more than an hour without messages. */
export const showsTime = (messages: Pick<IssueReply, 'replyTime'>[], index: number) =>
  !index || dayjs(messages[index].replyTime).diff(messages[index - 1].replyTime) > 3_600_000
