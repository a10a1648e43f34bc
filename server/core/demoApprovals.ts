import {
  decided,
  newApproval,
  openTasks,
  withdrawn,
  type Approval,
  type ApprovalRequest,
} from './approvalFlow'
import type { Task } from './approvers'
import { cast } from './cast'
import { timeAgo } from './clock'
import { members } from './people'

const seedsOfSubjects: (() => Approval[])[] = []

/** A subject's own demo requests, made with `pastRequest`. */
export const addDemoApprovals = (seed: () => Approval[]) => void seedsOfSubjects.push(seed)

/** A demo request as if all of it had happened at that time. */
export function backdated<Data>(approval: Approval<Data>, time: string): Approval<Data> {
  const dated = <Dated extends Task>(tasks: Dated[]) =>
    tasks.map(task => ({ ...task, time: task.time && time }))
  const steps = approval.steps.map(step => ({ ...step, tasks: dated(step.tasks) }))
  return { ...approval, createTime: time, steps, log: dated(approval.log) }
}

const comments = { waiting: '', passed: '同意', rejected: '请补充后重新提交', withdrawn: '' }

/** A demo request of that time, already decided if `state` says so. The effects of its kind don't happen. */
export function pastRequest<Data>(
  kind: string,
  time: string,
  request: ApprovalRequest<Data>,
  state: Approval['state'] = 'waiting',
  comment = comments[state],
): Approval<Data> {
  let approval = newApproval(kind, request)
  if (state === 'withdrawn') approval = withdrawn(approval, request.applicant)
  const operation = state === 'passed' ? 'completion' : 'reject'
  while (approval.state !== state)
    approval = decided(approval, openTasks(approval)[0].account, operation, { comment })
  return backdated(approval, time)
}

/** All demo requests: those of the subjects, and three tool handovers for the tests of `WfxApproval`. */
export function demoApprovals(): (Approval & { id?: number })[] {
  const [lin, chen, zhou] = [cast.serviceAdvisor, cast.salesperson, cast.provinceManager].map(
    ({ memberId }) => members.get(memberId)!,
  )
  const request = (title: string) =>
    newApproval('工具交接', {
      title,
      applicant: lin,
      steps: { 经理审批: [zhou.id], 总部审批: [chen.id] },
      data: {},
    })
  const passedByZhou = (title: string) =>
    decided(request(title), zhou.domainAccount, 'completion', { comment: '同意，请当面清点' })
  const examples = [
    passedByZhou('扭矩扳手等 3 件工具交接给赵敏'),
    decided(passedByZhou('诊断仪交接给赵敏'), chen.domainAccount, 'completion', { comment: '通过' }),
    decided(request('千斤顶交接给孙浩'), zhou.domainAccount, 'reject', { comment: '接收人已停用' }),
  ]
  return [
    ...examples.map((one, index) => ({ id: 901 + index, ...backdated(one, timeAgo(1 + index, 'day')) })),
    ...seedsOfSubjects.flatMap(seed => seed()),
  ]
}
