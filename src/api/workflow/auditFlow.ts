import type { CodeOf } from '@/utils/codes'

export const auditResults = {
  created: 0,
  passed: 1,
  rejected: 2,
  transferred: 3,
  withdrawn: 4,
  submitted: 10,
  ended: 20,
  cancelled: 99,
  dropped: 'AUDIT_DROP',
  /** The open step, and those after it. */
  waiting: 1001,
  later: 1002,
} as const
export type AuditResult = CodeOf<typeof auditResults>

/** The `nodeType` of the end. */
export const endNode = 2

export interface FlowNode {
  sort: number
  idStr: string
  /** The initiator. */
  creatorName: string
  defaultAuditorName: string
  nodeType: number
}

export interface FlowLog {
  id: number
  sort: number
  auditResult: AuditResult
  auditorName: string
  creatorName: string
  createTime: string
  modifyTime: string
  auditAdvise: string
  remark: string
}

/** An approval as its steps and the decisions so far. */
export interface AuditDetailDto {
  idStr: string
  nodes: FlowNode[]
  logs: FlowLog[]
  currentNodeIdStr: string
}

/** Where an approval stands: the `auditStatus` of sales records. */
export const flowStates = { submitted: 1, underWay: 2, rejected: -1, passed: -2, withdrawn: -4 }
export const awaitsApproval = (auditStatus?: number | string) =>
  [flowStates.submitted, flowStates.underWay].includes(Number(auditStatus))
