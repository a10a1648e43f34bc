import { flowStates } from '@/api/workflow/auditFlow'
import { openTasks, type Approval } from '@server/core/approvalFlow'
import { approvalKind, approvals, approvalWith } from '@server/core/approvals'
import { pastRequest } from '@server/core/demoApprovals'
import type { Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import type { Call } from '@server/core/serve'
import { managersOf } from '@server/marketing/salesOrganisation'
import { refusalOf } from '@server/office/todos'
import type { Contract } from './kinds'

/**
 * Declares a kind of request about a contract, which the applicant's manager decides. `appUrl` is the page that shows
 * a request.
 */
export function contractRequests(kind: string, effects: Parameters<typeof approvalKind>[1] = {}) {
  const { start } = approvalKind(kind, effects)
  const request = ({ contractNumber, buyer }: Contract, applicant: Stored<Member>, appUrl: string) => ({
    title: `${kind}：${contractNumber} ${buyer}`,
    applicant,
    steps: { 经理审批: managersOf(applicant.id) },
    data: {},
    appUrl,
  })
  return {
    /** Starts a request, and returns the id of its approval. */
    ask: (contract: Contract, { member }: Call, appUrl: string) =>
      start(request(contract, member, appUrl)).id,

    /** Makes a past request for demo data, without effects, and returns the id of its approval. */
    demo(contract: Contract, createTime: string, state: Approval['state'], appUrl: string) {
      const asked = request(contract, members.get(contract.ownerId)!, appUrl)
      return approvals.insert(pastRequest(kind, createTime, asked, state)).id
    },
  }
}

const states: Record<Approval['state'], [auditStatus: number, name: string]> = {
  waiting: [flowStates.submitted, '审批中'],
  passed: [flowStates.passed, '审批通过'],
  rejected: [flowStates.rejected, '审批驳回'],
  withdrawn: [flowStates.withdrawn, '已撤回'],
}

/** The state of a request. A request that needed no approval has passed. */
export const stateOf = ({ auditFlowId }: { auditFlowId?: number }) =>
  auditFlowId ? approvalWith(auditFlowId).state : 'passed'

/** Whether a request has passed or may still pass. */
export const isValid = (request: { auditFlowId?: number }) => ['waiting', 'passed'].includes(stateOf(request))

/** Where a request stands, as the pages show it. */
export function auditOf(request: { auditFlowId?: number; createTime: string }) {
  const [auditStatus, auditStatusName] = states[stateOf(request)]
  const approval = approvals.get(request.auditFlowId)
  const last = approval?.log.at(-1) ?? { name: '系统自动审批', time: request.createTime }
  const asked = approval ? openTasks(approval).map(task => task.name) : []
  return {
    auditStatus,
    auditStatusName,
    currentAuditUserName: asked.join('、') || last.name,
    flowAuditTime: asked.length ? undefined : last.time,
    rejectedReason: approval && refusalOf(approval),
  }
}
