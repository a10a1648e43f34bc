import { taskOf, tasksFor, type Act, type Task } from './approvers'
import { nowText } from './clock'
import type { Stored } from './database'
import { isWorking, members, nameOf, type Member } from './people'
import { refuseUnless } from './refusal'
import { newSecret } from './secret'

/** One step of a request, known by its name. */
export interface Step {
  name: string
  tasks: Task[]
}

export type Outcome = 'passed' | 'rejected' | 'withdrawn'

export interface Approval<Data = any> {
  kind: string
  title: string
  /** What the request is about, for the functions of its kind. */
  data: Data
  /** The page on which the request is decided. */
  appUrl?: string
  applicantUrl?: string
  applicantId: number
  createTime: string
  state: 'waiting' | Outcome
  /** The first step is the submission. */
  steps: Step[]
  /** Everything that has happened, the oldest first. */
  log: (Task & { step: string })[]
}

export interface ApprovalRequest<Data> {
  title: string
  applicant: Stored<Member>
  /**
   * Who has to agree at each step, by positions, roles or ids of members, as `{ 经理审批: ['区域经理'] }`. One person of each
   * position is enough, and one of those named by ids. The applicant is never asked, and colleagues of his own
   * organisation come before others in the same position.
   */
  steps: Record<string, (string | number)[]>
  data: Data
  /** The page on which the request is decided, for the to-dos of those who are asked. */
  appUrl?: string
  /** The page for the applicant, if `appUrl` isn't open to him. */
  applicantUrl?: string
}

const submission = '提交申请'

/** Stores what somebody has done, in his task and in the log. */
function recordAct(approval: Approval, step: Step, task: Task, act: Act, comment = '') {
  Object.assign(task, { act, comment, time: nowText() })
  approval.log.push({ ...task, step: step.name })
}

/** A request as it is when it has just been submitted. */
export function newApproval<Data>(
  kind: string,
  { title, applicant, steps, data, appUrl, applicantUrl }: ApprovalRequest<Data>,
): Approval<Data> {
  const first = { name: submission, tasks: [taskOf(applicant)] }
  const others = Object.entries(steps).map(([name, handlers]) => ({
    name,
    tasks: handlers.flatMap(handler => {
      const tasks = tasksFor(handler, applicant)
      refuseUnless(tasks.length, `找不到审批人：${nameOf(Number(handler)) || handler}，请联系管理员`)
      return tasks
    }),
  }))
  const approval: Approval<Data> = {
    kind,
    title,
    data,
    appUrl,
    applicantUrl,
    applicantId: applicant.id,
    createTime: nowText(),
    state: 'waiting',
    steps: [first, ...others],
    log: [],
  }
  recordAct(approval, first, first.tasks[0], 'submitted')
  refuseUnless(currentStep(approval), '找不到审批人，请联系管理员')
  return approval
}

/**
 * The step that waits for a decision. A step that has sent the request back to an earlier one decides again after it.
 * Undefined once the request has ended.
 */
export const currentStep = ({ state, steps }: Approval) =>
  state === 'waiting'
    ? steps.find(({ tasks }) => tasks.some(one => one.act === 'waiting' || one.act === 'rejected'))
    : undefined

/** The tasks of the people who can decide now. */
export const openTasks = (approval: Approval) =>
  currentStep(approval)?.tasks.filter(one => one.act === 'waiting') ?? []

/** The steps to which the request can be sent back. */
export const earlierSteps = (approval: Approval) =>
  approval.steps.slice(0, Math.max(0, approval.steps.indexOf(currentStep(approval)!)))

/** Asks everybody again who has decided at this step, but nobody who has handed the task on. */
const askAgain = (step: Step) =>
  void (step.tasks = step.tasks.map(task =>
    task.act === 'passed' || task.act === 'rejected'
      ? { ...task, id: newSecret(), act: 'waiting', comment: '', time: '' }
      : task,
  ))

export interface Decision {
  comment?: string
  /** The task that the page showed. If the person has been asked anew since, the decision is refused. */
  taskId?: string
  /** The step to go back to. By default the submission, which ends the request. */
  activityId?: string | number
  /** 0: from the step that it goes back to, the request returns straight to this one. */
  doJump?: number
  /** True does the same as `doJump` 0. */
  skipPassedNode?: boolean
  /** Ends the request, whatever `activityId` says. */
  isAbandon?: boolean
  /** The accounts that get the task. All of them have to agree. */
  targetDomainAccount?: string | string[]
}

function sendBack(
  approval: Approval,
  { activityId = submission, doJump, skipPassedNode, isAbandon }: Decision,
) {
  const earlier = earlierSteps(approval)
  const target = earlier.find(({ name }) => name === activityId)
  refuseUnless(target, '请选择驳回节点')
  if (isAbandon || target === approval.steps[0]) approval.state = 'rejected'
  else if (doJump === 0 || skipPassedNode) askAgain(target)
  else earlier.slice(earlier.indexOf(target)).forEach(askAgain)
}

/** What a handler can do, by the name of its operation. */
const operations = {
  completion: 'passed',
  reject: 'rejected',
  transfer: 'transferred',
  countersign: 'countersigned',
} as const
export type Operation = keyof typeof operations

export const isOperation = (name: string): name is Operation => Object.hasOwn(operations, name)

/** The member with this account who takes a task over, if possible in the organisation of its handler. */
function delegateOf({ memberId }: Task, account?: string) {
  const jobs = members.all(one => one.domainAccount === account && isWorking(one))
  const delegate = jobs.find(one => one.orgId === members.get(memberId)?.orgId) ?? jobs.at(0)
  refuseUnless(delegate, '找不到该人员')
  return delegate
}

/** Gives this step to others too: in place of the handler, or to sign besides him. */
function handOn(approval: Approval, step: Step, task: Task, { targetDomainAccount }: Decision) {
  const targets = new Set([targetDomainAccount].flat())
  refuseUnless(targets.size, '找不到该人员')
  refuseUnless(!targets.has(approval.steps[0].tasks[0].account), '申请人不能审批自己的申请')
  const asked = step.tasks.filter(one => one === task || one.act === 'waiting')
  for (const target of targets) {
    const delegate = delegateOf(task, target)
    refuseUnless(!asked.some(one => one.account === target), '该人员已是当前审批人')
    step.tasks.push(taskOf(delegate))
  }
}

/** The request after a decision. `account` is the handler's domain account. */
export function decided<Data>(
  before: Approval<Data>,
  account: string,
  operation: Operation,
  decision: Decision = {},
): Approval<Data> {
  refuseUnless(before.state !== 'withdrawn', '该申请已撤回，如已重新提交，请核对后再审批', 403)
  const approval = structuredClone(before)
  const step = currentStep(approval)
  const task = openTasks(approval).find(one => one.account === account)
  refuseUnless(
    step && task && (decision.taskId ?? task.id) === task.id,
    '您不是当前审批人，或该任务已处理',
    403,
  )
  // The first of a group to act does so for all.
  step.tasks = step.tasks.filter(one => one === task || !one.group || one.group !== task.group)
  recordAct(approval, step, task, operations[operation], decision.comment)

  if (operation === 'reject') sendBack(approval, decision)
  else if (operation !== 'completion') handOn(approval, step, task, decision)

  const next = currentStep(approval)
  // The request is back at the step that had refused it.
  if (next?.tasks.some(one => one.act === 'rejected')) askAgain(next)
  if (!next && approval.state === 'waiting') approval.state = 'passed'
  return approval
}

/** The request after its applicant has withdrawn it. */
export function withdrawn<Data>(before: Approval<Data>, applicant: Stored<Member>, comment?: string) {
  const approval = structuredClone(before)
  refuseUnless(approval.applicantId === applicant.id, '只有申请人可以撤回', 403)
  refuseUnless(approval.state === 'waiting', '审批已结束，不能撤回')
  approval.state = 'withdrawn'
  recordAct(approval, approval.steps[0], taskOf(applicant), 'withdrawn', comment)
  return approval
}
