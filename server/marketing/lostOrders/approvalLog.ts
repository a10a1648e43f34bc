/*
 * Turns a stored approval into the steps and log that the audit views show. Steps become numbered
 * nodes with an end node added, and log entries get numeric results, followed by an entry for the
 * open step or for the end.
 */
import { auditResults, endNode, type AuditDetailDto, type AuditResult } from '@/api/workflow/auditFlow'
import { currentStep, openTasks, type Approval } from '@server/core/approvalFlow'
import type { Task } from '@server/core/approvers'
import type { Stored } from '@server/core/database'

/**
 * Countersigned tasks share the code of passed ones, so the log does not tell them apart.
 */
const results: Record<Task['act'], AuditResult> = { ...auditResults, countersigned: auditResults.passed }

const namesOf = (tasks: Task[]) => tasks.map(task => task.name).join('、')

/** An approval as its steps and its log. While it waits, the last entry of the log is the open step. */
export function auditDetailOf(approval: Stored<Approval>): AuditDetailDto {
  const { id, steps, log, state } = approval
  const creatorName = log[0].name
  // The first step gets nodeType 0, later steps 1, and the added last node endNode.
  const nodes = [...steps.map(({ tasks }) => namesOf(tasks)), '结束'].map((defaultAuditorName, index) => ({
    sort: index + 1,
    idStr: `${id}-${index + 1}`,
    creatorName,
    defaultAuditorName,
    nodeType: index === steps.length ? endNode : Math.min(index, 1),
  }))

  const entries = log.map(({ act, name, time, comment }) => ({ result: results[act], name, time, comment }))
  if (state === 'waiting')
    entries.push({ result: results.waiting, name: namesOf(openTasks(approval)), time: '', comment: '' })
  if (state === 'passed')
    entries.push({ result: auditResults.ended, name: '', time: log.at(-1)!.time, comment: '' })

  // Once no step is current, indexOf gives -1, and nodes.at(-1) picks the end node.
  return {
    idStr: String(id),
    nodes,
    currentNodeIdStr: nodes.at(steps.indexOf(currentStep(approval)!))!.idStr,
    logs: entries.map(({ result, name, time, comment }, index) => ({
      id: index + 1,
      sort: index + 1,
      auditResult: result,
      auditorName: name,
      creatorName,
      createTime: time,
      modifyTime: time,
      auditAdvise: comment,
      remark: '',
    })),
  }
}
