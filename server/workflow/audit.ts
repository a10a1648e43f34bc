import { maker, signedIn } from '@/api/audience'
import {
  auditPass,
  auditReject,
  getEmployeeList,
  getRejectActivityList,
  getWfxAudit,
  initiatorWithdraw,
  postWfxAudit,
  withdraw as withdrawAudit,
  workflowAuditLog,
  type AuditNode,
} from '@/api/workflow/audit'
import { currentStep, earlierSteps, isOperation, openTasks, type Approval } from '@server/core/approvalFlow'
import { approvalWith, decide, hasAsked, withdraw } from '@server/core/approvals'
import { actTypes, type Task } from '@server/core/approvers'
import { finds, pageOf } from '@server/core/lists'
import { isWorking, members } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'

/**
 * A request may be read by the applicant's colleagues and by the people who decide. The maker also reads those of its
 * partners.
 */
function readableApproval(id: string | number | undefined, call: Call) {
  const approval = approvalWith(id)
  const applicant = members.get(approval.applicantId)!
  const mayReadAsColleague =
    applicant.orgId === call.org.id || (isIn(maker, call) && !isOneOf(maker, applicant))
  refuseUnless(mayReadAsColleague || hasAsked(approval.id, call.member), '您无权查看该审批', 403)
  return approval
}

const handlerOf = ({ name, act, comment, time }: Task) => ({
  userName: name,
  ...actTypes[act],
  comment,
  operTime: time,
})

/** A request's steps. People appear only once the request has reached them. */
function nodesOf(approval: Approval): AuditNode[] {
  const current = currentStep(approval)
  return approval.steps.map(step => ({
    nodeName: step.name,
    handlers: [
      ...step.tasks.filter(task => task.act !== 'waiting'),
      ...(step === current ? openTasks(approval) : []),
    ].map(task => ({ ...handlerOf(task), isHighlight: task.act === 'waiting' })),
  }))
}

serve(getWfxAudit, signedIn, ({ auditId }, call) => {
  const approval = readableApproval(auditId, call)
  const open = openTasks(approval)
  const instanceStatus = {
    handler: open.map(({ account }) => account).join(),
    taskIds: open.map(({ id }) => id).join(),
    instanceId: approval.id,
  }
  const flowIsEnd = approval.state !== 'waiting'
  return {
    data: {
      instanceInfo: nodesOf(approval),
      instanceStatus: flowIsEnd ? undefined : instanceStatus,
      flowIsEnd,
    },
  }
})

serve(getRejectActivityList, signedIn, ({ instanceId }, call) => ({
  data: earlierSteps(readableApproval(instanceId, call)).map(({ name, tasks }) => ({
    activityId: name,
    taskName: name,
    userName: tasks.map(task => task.name).join('、'),
  })),
}))

serve(postWfxAudit, signedIn, ({ operation, instanceId, ...decision }, { member }) => {
  refuseUnless(isOperation(operation), '不支持该操作', 404)
  refuseUnless(decision.comment.trim(), '请输入审批意见')
  decide(instanceId, member.domainAccount, operation, decision)
})

serve(auditPass, signedIn, ({ id, remark }, { member }) => {
  decide(id, member.domainAccount, 'completion', { comment: remark })
})
serve(auditReject, signedIn, ({ id, remark }, { member }) => {
  decide(id, member.domainAccount, 'reject', { comment: remark })
})
serve(withdrawAudit, signedIn, ({ id, remark }, { member }) => void withdraw(id, member, remark))
serve(
  initiatorWithdraw,
  signedIn,
  ({ auditId, remark }, { member }) => void withdraw(auditId, member, remark),
)

serve(workflowAuditLog, signedIn, ({ auditId }, call) => {
  const approval = readableApproval(auditId, call)
  const waiting = openTasks(approval).map(task => ({ ...task, step: currentStep(approval)!.name }))
  return { data: [...approval.log, ...waiting].map(task => ({ ...handlerOf(task), nodeName: task.step })) }
})

serve(getEmployeeList, signedIn, ({ name, ...page }, { org }) => {
  const found = members
    .where('orgId', org.id)
    .filter(one => isWorking(one) && finds(name, one.name, one.domainAccount, one.workNo))
  return pageOf(
    found.map(({ userId, name, domainAccount, workNo }) => ({ userId, name, domainAccount, workNo })),
    page,
  )
})
