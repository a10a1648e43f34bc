import type { AuditFlow } from '@/api/marketing/lostOrders'
import type { AuditResult, FlowLog } from '@/api/workflow/auditFlow'
import type { auditMarks } from '@/kit/display/timelineMarks'

export const auditResults: Record<AuditResult, [word: string, mark: keyof typeof auditMarks]> = {
  0: ['创建', 'pass'],
  1: ['通过', 'pass'],
  2: ['驳回', 'reject'],
  3: ['转办', 'cancel'],
  4: ['撤回', 'cancel'],
  10: ['提交', 'pass'],
  20: ['结束', 'pass'],
  99: ['取消', 'cancel'],
  AUDIT_DROP: ['拒绝', 'reject'],
  1001: ['待审批', 'waiting'],
  1002: ['待审批', 'not-audit'],
}

type Step = Partial<FlowLog> & Pick<FlowLog, 'auditResult' | 'auditorName'>

const bySort = <Entry extends { sort: number }>(entries: Entry[]) =>
  entries.toSorted((a, b) => a.sort - b.sort)

/** What has been decided, and the steps that are still to come. */
function stepsOf(
  { nodes, logs, currentNodeIdStr }: NonNullable<AuditFlow['auditDetailDto']>,
  isBeidou: boolean,
): Step[] {
  const sorted = bySort(logs)
  const end = sorted.findIndex(one => [2, 4, 99].includes(Number(one.auditResult)))
  if (end >= 0) return sorted.slice(0, end + 1)
  if (!logs.length || logs.length >= nodes.length) return sorted

  const last = sorted.at(-1)!
  const hasPassed = !isBeidou && last.auditResult === 1
  const current = nodes.find(one => one.idStr === currentNodeIdStr)
  const later = bySort(nodes).filter(one => current && one.sort > current.sort)
  return [
    ...sorted.slice(0, -1),
    { ...last, createTime: '', modifyTime: '', auditResult: hasPassed ? 1 : 1001 },
    ...later.map(({ nodeType, defaultAuditorName }, index): Step => ({
      auditorName: nodeType === 2 ? '结束' : defaultAuditorName,
      auditResult: hasPassed && !index ? (nodeType === 2 && later.length === 1 ? 1 : 1001) : 1002,
    })),
  ]
}

/** The timelines of some approvals, the latest first. */
export function auditSections(flows: AuditFlow[], isBeidou: boolean) {
  const shown = flows.toReversed().filter(one => one.auditDetailDto)
  const initiator = bySort(shown.at(-1)?.auditDetailDto!.nodes ?? [])[0]?.creatorName

  function entryOf({ auditResult, auditorName, ...step }: Step) {
    const [word, mark] = auditResults[auditResult]
    const name =
      auditResult === 20 ? '结束' : auditResult === 10 && !isBeidou ? step.creatorName : auditorName
    const isInitiator = name === initiator && auditResult !== 20 && (!isBeidou || step.sort === 1)
    return {
      mark,
      name: isInitiator ? `${name}(起草人节点)` : name,
      time: auditResult === 20 ? '' : step.modifyTime || step.createTime,
      word: name === '结束' ? '' : word,
      remark: name === '结束' ? '' : step.auditAdvise || step.remark || word,
    }
  }

  return shown.map(({ auditDetailDto, busiData }) => ({
    heading: !isBeidou && (busiData?.changeStatus ?? 0) > 0 ? '报备信息变更审批' : '',
    entries: stepsOf(auditDetailDto!, isBeidou).map(entryOf),
  }))
}
