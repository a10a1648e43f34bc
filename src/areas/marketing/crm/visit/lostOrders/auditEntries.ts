/*
 * Turns the approvals of a lost order into timelines for display. `auditSections` puts the
 * approvals in order and finds the initiator, `stepsOf` joins the logged steps with the nodes
 * still ahead, and `entryOf` gives each step its name, word, mark, time and remark. The flag
 * `isBeidou` changes how passed steps, submitters and the initiator are treated.
 */
import type { LostOrderApproval } from '@/api/marketing/lostOrders'
import { auditResults, endNode, type AuditResult, type FlowLog } from '@/api/workflow/auditFlow'
import type { auditMarks } from '@/kit/display/timelineMarks'

const { created, passed, rejected, transferred, withdrawn, submitted } = auditResults
const { ended, cancelled, dropped, waiting, later } = auditResults

/**
 * The record type demands an entry for each result, so a new result doesn't compile until it has a
 * word and a mark.
 */
const shownAs: Record<AuditResult, [word: string, mark: keyof typeof auditMarks]> = {
  [created]: ['创建', 'pass'],
  [passed]: ['通过', 'pass'],
  [rejected]: ['驳回', 'reject'],
  [transferred]: ['转办', 'cancel'],
  [withdrawn]: ['撤回', 'cancel'],
  [submitted]: ['提交', 'pass'],
  [ended]: ['结束', 'pass'],
  [cancelled]: ['取消', 'cancel'],
  [dropped]: ['拒绝', 'reject'],
  [waiting]: ['待审批', 'waiting'],
  [later]: ['待审批', 'not-audit'],
}

/** The results that end an approval. */
const lastResults: AuditResult[] = [rejected, withdrawn, cancelled]

/**
 * A node that is still ahead has no log, so only the result and the name are certain.
 */
type Step = Partial<FlowLog> & Pick<FlowLog, 'auditResult' | 'auditorName'>

/**
 * Sorts a copy, which leaves the server's answer as it was.
 */
const bySort = <Entry extends { sort: number }>(entries: Entry[]) =>
  entries.toSorted((a, b) => a.sort - b.sort)

/** The steps of an approval: those that are decided, and those that are still to come. */
function stepsOf(
  { nodes, logs, currentNodeIdStr }: NonNullable<LostOrderApproval['auditDetailDto']>,
  isBeidou: boolean,
): Step[] {
  const sorted = bySort(logs)
  const end = sorted.findIndex(one => lastResults.includes(one.auditResult))
  // Nothing follows a final result: if the second of four logs is a rejection, two steps remain.
  if (end >= 0) return sorted.slice(0, end + 1)
  // Without logs, or with at least one for each node, there is nothing to add.
  if (!logs.length || logs.length >= nodes.length) return sorted

  const last = sorted.at(-1)!
  // Decides whether the last log stays passed and the wait moves on to the next node, or whether
  // the last log itself is shown as waiting.
  const hasPassed = !isBeidou && last.auditResult === passed
  const current = nodes.find(one => one.idStr === currentNodeIdStr)
  // Empty if the current node isn't among the nodes. With nodes 1 to 4, the current one at 2 and a
  // last log that has passed, node 3 is waiting and node 4 comes later. If only the end node is
  // ahead, it counts as passed.
  const nodesAhead = bySort(nodes).filter(one => current && one.sort > current.sort)
  return [
    ...sorted.slice(0, -1),
    { ...last, createTime: '', modifyTime: '', auditResult: hasPassed ? passed : waiting },
    ...nodesAhead.map(({ nodeType, defaultAuditorName }, index): Step => ({
      auditorName: nodeType === endNode ? '结束' : defaultAuditorName,
      auditResult:
        hasPassed && !index ? (nodeType === endNode && nodesAhead.length === 1 ? passed : waiting) : later,
    })),
  ]
}

/** Whether the approval is about a change of a report that has passed. */
export const isOfChange = ({ busiData }: LostOrderApproval) => (busiData?.changeStatus ?? 0) > 0

/** The timelines of some approvals, the latest first. */
export function auditSections(flows: LostOrderApproval[], isBeidou: boolean) {
  const shown = flows.toReversed().filter(one => one.auditDetailDto)
  // After the reversal, the last entry is the earliest approval with details. The creator of its
  // first node is the initiator for all timelines, and undefined if there are no nodes.
  const initiator = bySort(shown.at(-1)?.auditDetailDto!.nodes ?? [])[0]?.creatorName

  function entryOf({ auditResult, auditorName, ...step }: Step) {
    const [word, mark] = shownAs[auditResult]
    const name =
      auditResult === ended ? '结束' : auditResult === submitted && !isBeidou ? step.creatorName : auditorName
    // With `isBeidou`, the name alone isn't enough, as the step must also be the first. Nodes
    // ahead carry no `sort` and so are not marked there.
    const isInitiator = name === initiator && auditResult !== ended && (!isBeidou || step.sort === 1)
    return {
      mark,
      name: isInitiator ? `${name}(起草人节点)` : name,
      time: auditResult === ended ? '' : step.modifyTime || step.createTime,
      word: name === '结束' ? '' : word,
      remark: name === '结束' ? '' : step.auditAdvise || step.remark || word,
    }
  }

  return shown.map(flow => ({
    attachments: flow.attachments ?? [],
    heading: !isBeidou && isOfChange(flow) ? '报备信息变更审批' : '',
    entries: stepsOf(flow.auditDetailDto!, isBeidou).map(entryOf),
  }))
}
