import {
  decided,
  newApproval,
  openTasks,
  withdrawn,
  type Approval,
  type ApprovalRequest,
  type Decision,
  type Operation,
  type Outcome,
} from './approvalFlow'
import { collection, transaction, type Collection, type Stored } from './database'
import { backdated, demoApprovals } from './demoApprovals'
import { members, type Member } from './people'
import { refuseUnless } from './refusal'
import { Registry } from './registry'

/** Every request that people decide, whatever it is about. */
export const approvals = collection<Approval>('approvals', demoApprovals)

/**
 * Called when a request begins, moves on or ends. `reason` says why, if it was ended by something other than a
 * decision.
 */
export const approvalWatchers: ((approval: Stored<Approval>, reason?: string) => void)[] = []
function announce(approval: Stored<Approval>, reason?: string) {
  for (const watcher of approvalWatchers) watcher(approval, reason)
  return approval
}

type Effect<Data> = (approval: Stored<Approval<Data>>, outcome: Outcome) => void
const kinds = new Registry<string, Effect<any>>('kind of approval')

/**
 * Declares a kind of request, with what happens when one ends, by its outcome or in one function for all:
 *
 *     const rightsRequests = approvalKind<{ customerId: number }>('客户权限申请', {
 *       passed: ({ data, applicantId }) => customers.update(data.customerId, { ownerId: applicantId }),
 *     })
 *
 * A handler then starts one, and keeps its `id` as the approval's number:
 *
 *     rightsRequests.start({ title, applicant: member, steps: { 经理审批: ['区域经理'] }, data: { customerId } })
 *
 * A function that throws refuses the decision.
 */
export function approvalKind<Data extends object>(
  kind: string,
  effects: Effect<Data> | Partial<Record<Outcome, Effect<Data>>>,
) {
  kinds.add(
    kind,
    typeof effects === 'function' ? effects : (approval, outcome) => effects[outcome]?.(approval, outcome),
  )
  return {
    start: (request: ApprovalRequest<Data>): Stored<Approval<Data>> =>
      announce(approvals.insert(newApproval(kind, request))),
  }
}

export function approvalWith(id: number | string | undefined) {
  const approval = approvals.get(id)
  refuseUnless(approval, '审批不存在', 404)
  return approval
}

/**
 * Whether the request with this id has asked this person to decide, in any of his organisations. Then he may read the
 * record that it is about.
 */
export const hasAsked = (id: number | undefined, { domainAccount }: Member) =>
  Boolean(approvals.get(id)?.steps.some(({ tasks }) => tasks.some(one => one.account === domainAccount)))

/**
 * Whether this request or an earlier one about the same record has asked this person. What he has refused stays in his
 * list, with a link to the record.
 */
export function hasEverAsked(id: number | undefined, member: Member) {
  const appUrl = approvals.get(id)?.appUrl
  return Boolean(appUrl) && approvals.where('appUrl', appUrl).some(one => hasAsked(one.id, member))
}

/** Whether a request waits for this person. */
export function canDecide(id: number | undefined, { domainAccount }: Member) {
  const approval = approvals.get(id)
  return Boolean(approval && openTasks(approval).some(({ account }) => account === domainAccount))
}

/** Only the applicant can withdraw a request, and only while it waits. */
export function canWithdraw(id: number | string | undefined, member: Stored<Member>) {
  const approval = approvals.get(id)
  return approval?.state === 'waiting' && approval.applicantId === member.id
}

/** Stores a request after an act. If that has ended the request, its kind's effects follow. */
const saveChange = (before: Stored<Approval>, after: Approval, reason?: string) =>
  transaction(() => {
    if (after.state !== 'waiting') kinds.get(after.kind)?.({ ...after, id: before.id }, after.state)
    return announce(approvals.update(before.id, after), reason)
  })

/** `account` is the handler's domain account. */
export function decide(
  id: number | string | undefined,
  account: string,
  operation: Operation,
  decision?: Decision,
) {
  const approval = approvalWith(id)
  return saveChange(approval, decided(approval, account, operation, decision))
}

export function withdraw(id: number | string | undefined, applicant: Stored<Member>, comment?: string) {
  const approval = approvalWith(id)
  return saveChange(approval, withdrawn(approval, applicant, comment))
}

/** Ends a waiting request that has become pointless, as when its record is deleted. The applicant is told why. */
export function endRequest(id: number | string | undefined, reason: string) {
  const approval = approvalWith(id)
  return saveChange(approval, withdrawn(approval, members.get(approval.applicantId)!, reason), reason)
}

/** Withdraws the member's own request, or ends a colleague's, who is told by whom. */
export const takeBack = (id: number | string | undefined, member: Stored<Member>, what = '撤回') =>
  canWithdraw(id, member) ? withdraw(id, member) : endRequest(id, `${member.name}已${what}`)

/** For a record that is deleted: requests about it stay in people's lists, without a link. */
export function unlinkRequests(appUrl: string) {
  for (const { id } of approvals.where('appUrl', appUrl)) approvals.update(id, { appUrl: undefined })
}

/** For seeds: gives a request the time of its record, and returns its id. */
export const backdate = (id: number, time: string) =>
  approvals.update(id, backdated(approvalWith(id), time)).id

/** Collections whose demo records start requests of their own. */
export const seedsWithRequests: Collection<any>[] = []

/** All requests, after making the demo records that start some. */
export function allApprovals() {
  for (const records of seedsWithRequests) records.find(() => true)
  return approvals.all()
}

/** The requests that wait for somebody, the latest first. */
export const waitingApprovals = () => approvals.all(one => one.state === 'waiting').toReversed()
