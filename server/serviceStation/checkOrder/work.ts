import { omit, pick } from 'es-toolkit'
import { anyOf, factory, homeStations, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/checkOrder'
import { checkListChecks, leavesRepair, needsStation, proofChecks } from '@/api/serviceStation/checkRules'
import { takeBack } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { steps } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { chosenStation } from '@server/stations/stations'
import type { Check } from './kinds'
import { askToCallOff, askToComplete, checkPlan, checks, log, seenChecks } from './records'
import { holdsFor, usageOf } from './usage'
import { isUnstarted, needCheck } from './views'

type Task = Stored<Check>
const { checkCodes: codes, checkStatus: status, proofStatuses } = api

const step = steps(checks, 'status', {
  complete: [proofStatuses, status.inApproval],
  handOn: [proofStatuses, status.repairToDispatch],
  callOff: [[status.dispatched, status.repairDispatched, status.abnormalRejected], status.abnormalInApproval],
})

/** Returns the check, which must be at the caller's organisation. */
export function needOurs(task: Task, { org }: Call) {
  refuseUnless(task.customerId === org.id, '该检查单不属于您所在的组织')
  return task
}
/** Returns the check, whose examiner must be the caller. */
function needMine(task: Task, { member }: Call) {
  refuseUnless(task.examinerId === member.id, '只有被派工的检查员可以操作')
  return task
}

/** The statuses that change when an examiner is named. */
const dispatchedStatus: Record<number, number> = {
  [status.toDispatch]: status.dispatched,
  [status.repairToDispatch]: status.repairDispatched,
}
export const statusOnceDispatched = (task: Check) => dispatchedStatus[task.status] ?? task.status

function start(task: Task, { member }: Call) {
  refuseUnless(isUnstarted(task), '该检查单当前不能开始检查')
  checks.update(task.id, {
    isStart: 1,
    status: statusOnceDispatched(task),
    examinerId: task.examinerId ?? member.id,
  })
  log(task.id, member, '开始检查')
}
serve(api.startInspection, api.checkStaff, ({ taskCode }, call) =>
  start(needMine(needCheck(taskCode, call), call), call),
)
serve(api.startCheck, homeStations, ({ taskCode }, call) =>
  start(needOurs(needCheck(taskCode, call), call), call),
)

const refuseUnlessStarted = (task: Task) =>
  refuseUnless(task.isStart && proofStatuses.includes(task.status), '该检查单不在检查中')

serve(api.cancelCheck, homeStations, ({ taskCode }, call) => {
  const task = needOurs(needCheck(taskCode, call), call)
  refuseUnlessStarted(task)
  // A check can't be started from "rejected", so it is dispatched again.
  const dispatched = status[task.handedOnById ? 'repairDispatched' : 'dispatched']
  checks.update(task.id, { isStart: 0, status: task.status === status.rejected ? dispatched : task.status })
  log(task.id, call.member, '取消检查')
})

/** The check's items with the results that were sent. Their other fields stay. */
const withResults = (items: api.IssueRecord[], sent: api.IssueRecord[]) =>
  items.map(item => {
    const found = sent.find(one => one.id === item.id)
    refuseUnless(found, '检查项有变动，请重新打开检查单')
    return {
      ...item,
      ...omit(found, [
        'checkItemId',
        'checkName',
        'problemPart',
        'exampleUrlList',
        'examplePhoto',
        'repairApprovalStatus',
        'repairRejectedReason',
      ]),
    }
  })

/** The result of an examiner for all items, each of which needs its photos. */
function proofOf(task: Task, sent: api.IssueRecord[], call: Call) {
  refuseUnlessStarted(task) // while a station repairs the truck, its check has no examiner
  needMine(task, call)
  const issueRecords = withResults(task.issueRecords, sent)
  const otherRecords = withResults(task.otherRecords, sent)
  refuseWrong(proofChecks([...issueRecords, ...otherRecords], task, !isIn(factory, call)))
  return { issueRecords, otherRecords }
}

/** The result of a quality check, which has only check items. */
function checkListOf(task: Task, sent: api.IssueRecord[], call: Call) {
  refuseUnless(isIn(homeStations, call), '您没有该操作的权限')
  refuseUnlessStarted(needOurs(task, call))
  const issueRecords = withResults(task.issueRecords, sent)
  refuseWrong(checkListChecks(issueRecords))
  return { issueRecords }
}

/**
 * Submits a result for approval, and reserves its parts until then. If it names no parts, those of the former result
 * stay.
 */
function complete(task: Task, result: Partial<Check>, { member }: Call) {
  const holds = holdsFor({ ...task, ...result })
  step.complete(task, {
    ...result,
    holds,
    rejectedReason: undefined,
    approvalId: askToComplete(task, member.id),
  })
  log(task.id, member, '提交检查记录')
}

serve(api.submitElectircProblems, api.checkStaff, (note, call) => {
  const task = seenChecks(call).need(note.id)
  const proof = proofOf(task, note.issueRecords, call)
  const isLeftToStation = api.isOutbound(task.busiCategory) && needsStation({ ...task, ...proof })
  refuseUnless(task.handedOnById || !isLeftToStation, '请选择服务站')
  complete(task, { ...proof, ...usageOf(task, note, call), remark: note.remark }, call)
})

// The result of a quality check, or of an outbound check that leaves the repair to a station.
serve(api.subMitCheck, api.checkStaff, (sent, call) => {
  const { serviceMethod, location } = sent
  const task = seenChecks(call).need(sent.id)
  const readResult = sent.checkOrderNo ? proofOf : checkListOf // outbound checks send their number
  const result = {
    ...readResult(task, sent.issueRecords, call),
    remark: sent.remark ?? task.remark,
    location,
  }
  if (serviceMethod === '') {
    refuseUnless(task.handedOnById || !leavesRepair({ ...task, ...result }), '请选择服务站')
    return complete(task, result, call)
  }
  refuseUnless(Object.values(api.serviceMethods).includes(serviceMethod), '请选择服务方式')
  const station = chosenStation(sent.serviceStationId)
  step.handOn(task, {
    ...result,
    ...pick(checkPlan(task.busiCategory), ['materials', 'borrowIds']), // the next station uses its own parts
    serviceMethod,
    customerId: station.id,
    handedOnById: call.org.id,
    handedOn: nowText(),
    examinerId: undefined,
    isStart: 0,
    rejectedReason: undefined,
  })
  log(task.id, call.member, '转服务站维修', { remark: station.name })
})

serve(
  api.abnormalCompletion,
  anyOf(withCode(codes.factoryAbnormal), withCode(codes.stationAbnormal)),
  ({ id, abnormalType, suggestRemark }, call) => {
    const task = needOurs(seenChecks(call).need(id), call)
    refuseWrong(api.abnormalChecks({ abnormalType, suggestRemark }))
    step.callOff(task, {
      abnormalType,
      suggestRemark,
      rejectedReason: undefined,
      approvalId: askToCallOff(task, call.member.id),
    })
    log(id, call.member, '异常完工', { remark: suggestRemark })
  },
)

serve(api.withdrawCheck, withCode(codes.withdraw), ({ checkId }, call) => {
  const task = needOurs(seenChecks(call).need(checkId), call)
  refuseUnless(api.approvalStatuses.includes(task.status), '该检查单当前不能撤回')
  takeBack(task.approvalId, call.member)
  log(task.id, call.member, '撤回')
})
