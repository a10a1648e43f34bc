/** 1001 is the step in work, and 1002 a later one. */
export type AuditResult = 0 | 1 | 2 | 3 | 4 | 10 | 20 | 99 | 'AUDIT_DROP' | 1001 | 1002

export interface FlowNode {
  sort: number
  idStr: string
  /** The initiator. */
  creatorName: string
  defaultAuditorName: string
  /** 2: the end. */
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
