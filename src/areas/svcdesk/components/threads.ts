import dayjs from 'dayjs'
import { appealStates, replyTypes, type AppealApproval, type IssueReply } from '@/api/svcdesk/workOrders'

/** An appeal, or one of its approvals, which shares its `id`. */
export type ThreadEntry = Omit<IssueReply, 'replyType'>

/** How a page words a decision. */
export interface Wording {
  /** For a status that is neither agreed nor rejected. */
  otherwise?: string
  /** Between the decision and the opinion. */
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

/** Splits an order's replies. The approvals come oldest first. */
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

/** The first message shows its time, and so does one after more than an hour's silence. */
export const showsTime = (messages: Pick<IssueReply, 'replyTime'>[], index: number) =>
  !index || dayjs(messages[index].replyTime).diff(messages[index - 1].replyTime) > 3_600_000
