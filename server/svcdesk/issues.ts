/*
 * Defines the records of the collection `issues` and makes its demo feedback. demoFeedback crosses
 * the members with the examples, so each member gets three issues: an open, a solved and a closed
 * one. Replies and delays are nested in their issue, and times are formatted text. reportedStatus
 * reduces an issue's state to the four codes that the reporter gets.
 */
import dayjs from 'dayjs'
import type { Attachment, Evaluation, FeedbackStatus, IssueType } from '@/api/svcdesk/svcdesk'
import { cast } from '@server/core/cast'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { members, users } from '@server/core/people'

/**
 * A flat list in which children follow their parent: 10, then 11 to 13, then 20, 21 and 22. The
 * examples below name types by these ids, so new names belong at the end of a list.
 */
export const issueTypes: IssueType[] = Object.entries({
  功能异常: ['页面打不开', '数据不正确', '操作无反应'],
  使用建议: ['新增功能', '优化体验'],
}).flatMap(([name, children], index) => {
  const id = (index + 1) * 10
  return [
    { id, name },
    ...children.map((child, place) => ({ id: id + place + 1, parentId: id, name: child })),
  ]
})

export const issueStatus = {
  open: 1,
  solved: 2,
  closed: 3,
  appealing: 7,
  appealed: 8,
  delayed: 9,
  delayAsked: 10,
}
export const replyTypes = { communication: 1, solution: 2, appeal: 3, department: 5 }

export interface Reply {
  replyType: number
  /** A member. */
  replierId: number
  replyTime: string
  content: string
  attachment: Attachment
}

/** A request to close later, with what has become of it. */
export interface Delay {
  memberId: number
  createTime: string
  delayCloseTime: string
  content: string
  attachment: Attachment
  statusDes: string
  approvalAccountName?: string
  approvalContent?: string
}

/** A work order of the customer service centre. */
export interface Issue {
  status: number
  /** Where it comes from. 1: a feedback from this app. */
  terminalId: number
  systemCode: string
  /** The member who sent the feedback. */
  reporterId?: number
  customerName: string
  customerPhone: string
  issueTypeId: number
  content: string
  attachment: Attachment
  commitTime: string
  replies: Reply[]
  delays: Delay[]
  evaluation?: Omit<Evaluation, 'issueId'>
}

/**
 * One object shared by many records, so its lists mustn't be changed in place. A record with files
 * needs a new list, as `screenshot` has.
 */
export const noFiles: Attachment = { imageUrlList: [], videoUrlList: [] }
/**
 * Id 42 gives FK00000042. An id of more than eight digits is kept whole.
 */
export const issueCode = ({ id }: { id: number }) => `FK${String(id).padStart(8, '0')}`

/** The reporter knows fewer states than the service centre. */
export function reportedStatus({ status, evaluation }: Issue): FeedbackStatus {
  // Comes first, as a rated issue would otherwise be reported by its status alone.
  if (evaluation) return 4
  if (status === issueStatus.closed || status === issueStatus.appealed) return 3
  // Issues in appeal or with a delay, asked for or granted, fall through to 1 like open ones.
  return status === issueStatus.solved ? 2 : 1
}

/**
 * An example without a solution gets no reply.
 */
const examples: [content: string, issueTypeId: number, status: number, solution?: string][] = [
  ['工作台的待办数量和列表对不上', 12, issueStatus.open],
  [
    '希望可以按车队查看拜访记录',
    21,
    issueStatus.solved,
    '客户详情的"拜访记录"现已支持按车队查看，请更新后试用。',
  ],
  ['上传照片后页面没有反应', 13, issueStatus.closed, '已优化弱网下的上传，失败的照片可以点击重试。'],
]

const demoFeedback = () =>
  members.all().flatMap(({ id: reporterId, userId, name }) =>
    examples.map(([content, issueTypeId, status, solution], index): Issue => {
      // Counts hours from the time of the report, which lies 1, 7 or 13 days back for the three
      // examples. The solution comes after 50 hours, so an example with one can't stand first:
      // reported a day ago, it would be solved in the future.
      const after = (hours: number) =>
        dayjs(now())
          .subtract(index * 6 + 1, 'day')
          .add(hours, 'hour')
          .format('YYYY-MM-DD HH:mm')
      const handlerId = cast.serviceAdvisor.memberId
      const screenshot = { ...noFiles, imageUrlList: [demoPhoto('操作示意')] }
      // Built for all the examples but used by the solved one alone. It is asked for after 3 hours
      // and runs to hour 72, so the solution at hour 50 falls within it.
      const delay = {
        memberId: handlerId,
        createTime: after(3),
        delayCloseTime: after(72),
        content: '需要等待新版本发布',
        attachment: noFiles,
        statusDes: '已通过',
        approvalAccountName: cast.supervisor.name,
        approvalContent: '同意',
      }
      return {
        status,
        terminalId: 1,
        systemCode: 'zedmo',
        reporterId,
        customerName: name,
        customerPhone: users.get(userId)!.phone,
        issueTypeId,
        content,
        attachment: noFiles,
        commitTime: after(0),
        replies: solution
          ? [
              {
                replyType: replyTypes.solution,
                replierId: handlerId,
                replyTime: after(50),
                content: solution,
                attachment: screenshot,
              },
            ]
          : [],
        delays: status === issueStatus.solved ? [delay] : [],
        ...(status === issueStatus.closed && {
          evaluation: {
            content: '处理及时',
            value: { timeliness: 5, technique: 4, attitude: 5 },
            attachment: noFiles,
          },
        }),
      }
    }),
  )

export const issues = collection<Issue>('issues', demoFeedback)
