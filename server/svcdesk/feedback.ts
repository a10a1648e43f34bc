import { pick } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import * as api from '@/api/svcdesk/svcdesk'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { fileAddress } from '@server/core/files'
import { pageOf } from '@server/core/lists'
import { members } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { issueCode, issues, issueStatus, issueTypes, replyTypes, reportedStatus, type Issue } from './issues'

const mine = visible(issues, '反馈', (issue, { member }) => issue.reporterId === member.id)
const step = steps(issues, 'status', {
  confirm: [[issueStatus.solved], issueStatus.closed, '该工单当前不能关闭'],
})

const minute = () => nowText().slice(0, 16)
const shown = (issue: Stored<Issue>) => ({
  ...pick(issue, ['id', 'content', 'commitTime']),
  code: issueCode(issue),
  status: reportedStatus(issue),
})

serve(api.getIssueTypeList, signedIn, () => ({ list: issueTypes }))

serve(api.getFeedBackList, signedIn, ({ status, ...paging }, call) => {
  const found = mine(call)
    .all(one => !status || reportedStatus(one) === status)
    .sort((a, b) => b.commitTime.localeCompare(a.commitTime))
  return pageOf(found, paging, shown)
})

serve(api.getOrderDetail, signedIn, ({ id }, call) => {
  const issue = mine(call).need(id)
  const pictures = ({ imageUrlList }: api.Attachment) => ({
    imageList: imageUrlList.map((key, index) => ({ id: index, url: fileAddress(key, call) })),
  })
  const replies = (type: number) =>
    issue.replies
      .filter(one => one.replyType === type)
      .map(({ content, replierId, replyTime, attachment }, index) => ({
        id: index,
        content,
        replyTime,
        replierName: members.get(replierId)!.name,
        attachment: pictures(attachment),
      }))
  return {
    ...shown(issue),
    ...pick(issue, ['customerName', 'customerPhone', 'issueTypeId', 'attachment', 'evaluation']),
    solutions: replies(replyTypes.solution),
    messages: replies(replyTypes.communication),
    delays: issue.delays.map(({ memberId, attachment, ...delay }) => ({
      ...delay,
      accountName: members.get(memberId)!.name,
      attachment: pictures(attachment),
    })),
  }
})

serve(api.feedbackAdd, signedIn, (feedback, { member }) => {
  refuseWrong(api.feedbackChecks(feedback))
  refuseUnless(
    issueTypes.some(one => one.id === feedback.issueTypeId && one.parentId),
    '请选择工单类型',
  )
  issues.insert({
    ...feedback,
    reporterId: member.id,
    status: issueStatus.open,
    commitTime: minute(),
    replies: [],
    delays: [],
  })
})

/** An answer to a solution opens the order again. */
serve(api.feedbackReply, signedIn, ({ issueId, ...reply }, call) => {
  const issue = mine(call).need(issueId)
  const { content, attachment, ...contact } = reply
  refuseUnless(reportedStatus(issue) < 3, '该工单已关闭')
  refuseWrong(api.feedbackChecks(reply))
  issues.update(issue.id, {
    ...contact,
    status: issue.status === issueStatus.solved ? issueStatus.open : issue.status,
    replies: [
      ...issue.replies,
      {
        replyType: replyTypes.communication,
        replierId: call.member.id,
        replyTime: minute(),
        content,
        attachment,
      },
    ],
  })
})

serve(api.feedbackConfirm, signedIn, ({ id }, call) => void step.confirm(mine(call).need(id)))

serve(api.feedbackEvaluate, signedIn, ({ issueId, ...evaluation }, call) => {
  const issue = mine(call).need(issueId)
  refuseWrong([
    [issue.evaluation, '该工单已评价'],
    [reportedStatus(issue) !== 3, '该工单还未关闭'],
    [Object.values(evaluation.value).some(score => ![0, 1, 2, 3, 4, 5].includes(score)), '评分有误'],
    [evaluation.content.length > 100, '评价内容不能超过100个字'],
  ])
  issues.update(issue.id, { evaluation })
})
