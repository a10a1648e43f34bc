import { omit, pick, uniq } from 'es-toolkit'
import { anyOf, factory, homeStations, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/checkOrder'
import {
  checkListChecks,
  leavesRepair,
  needsStation,
  proofChecks,
  usageChecks,
} from '@/api/serviceStation/checkRules'
import { takeBack } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members, nameOf, users } from '@server/core/people'
import { steps } from '@server/core/records'
import { refuseIfHandedOn, refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { stations } from '@server/stations/stations'
import { truckMeant, truckWithVin } from '@server/trucks/trucks'
import { availableFrom, borrowOrders, sharesFrom, type BorrowOrder } from '../borrowOrder'
import { availableIn, storehouses, type Hold } from '../stock'
import {
  askToCallOff,
  askToComplete,
  checkPlan,
  checks,
  log,
  seenChecks,
  withExaminer,
  type Check,
} from './records'
import { isPending, withTaskCode } from './views'

type Task = Stored<Check>
const { checkCodes: codes, checkStatus: status, dispatchStatuses, proofStatuses } = api
const dispatched = [status.dispatched, status.repairDispatched]

const step = steps(checks, 'status', {
  allocate: [[status.toAllocate], status.toDispatch],
  takeBack: [dispatchStatuses, status.toAllocate, '该检查单当前不能取消分配'],
  complete: [proofStatuses, status.inApproval],
  handOver: [proofStatuses, status.repairToDispatch],
  callOff: [[...dispatched, status.abnormalRejected], status.abnormalInApproval],
})

const needCode = (code: string, call: Call) => refuseUnless(isIn(withCode(code), call), '您没有该操作的权限')

function ours(task: Task, { org }: Call) {
  refuseUnless(task.customerId === org.id, '该检查单不属于您所在的组织')
  return task
}
function mine(task: Task, { member }: Call) {
  refuseUnless(task.examinerId === member.id, '只有被派工的检查员可以操作')
  return task
}
export function stationFor(id: number) {
  const station = stations.get(id)
  refuseUnless(station, '请选择服务站')
  return station
}

// Giving out

export function allocate({ taskCode, customerId }: api.AllocationRequest, call: Call) {
  const { name } = stationFor(customerId)
  refuseUnless(taskCode.length, '请选择检查单')
  for (const code of new Set(taskCode)) {
    const task = withTaskCode(code, call)
    refuseUnless(step.allocate.isOpenTo(task), `检查单 ${code} 已分配`) // which of many that a colleague was faster with
    log(step.allocate(task, { customerId }).id, call.member, '分配服务站', { remark: name })
  }
}
serve(api.sureBatchCheckOrder, withCode(codes.allocate), allocate)

serve(api.cancelAllocation, withCode(codes.allocate), ({ taskCode }, call) => {
  const task = withTaskCode(taskCode, call)
  refuseUnless(!api.isOutbound(task.busiCategory), '该检查单不能取消分配')
  log(step.takeBack(task, { customerId: undefined, handedById: undefined }).id, call.member, '取消分配')
})

const afterDispatch = (task: Task) =>
  task.status === status.toDispatch
    ? status.dispatched
    : task.status === status.repairToDispatch
      ? status.repairDispatched
      : task.status

function dispatch(task: Task, { type, examinerTel, formerTel }: api.DispatchRequest, call: Call) {
  if (type) refuseUnless(dispatched.includes(task.status) && !task.isStart, '该检查单当前不能改派')
  else refuseUnless(api.awaitsExaminer(withExaminer(task)), '该检查单当前不能派工')
  const former = members.get(task.examinerId)
  if (type) refuseIfHandedOn(formerTel, users.get(former?.userId)?.phone, nameOf(former?.id))
  const examiner = members.find(
    one =>
      one.orgId === task.customerId &&
      one.valid &&
      one.workStatus &&
      users.get(one.userId)!.phone === examinerTel,
  )
  refuseUnless(examiner, '该人员不能派工')
  checks.update(task.id, { status: afterDispatch(task), examinerId: examiner.id })
  log(task.id, call.member, type ? '改派' : '派工', { remark: examiner.name })
}

serve(api.submitDispatch, api.checkStaff, (request, call) => {
  if (isIn(factory, call)) needCode(codes.factoryDispatch, call)
  else if (request.type) needCode(codes.reassign, call)
  dispatch(ours(seenChecks(call).need(request.id), call), request, call)
})
serve(api.submitFactoryDispatch, withCode(codes.dispatchToStation), (request, call) => {
  const task = seenChecks(call).need(request.id)
  refuseUnless(
    task.busiCategory === api.checkCategories.patrol && task.status === status.toDispatch,
    '该检查单当前不能派工',
  )
  dispatch(task, request, call)
})

serve(api.lastLetter, api.factoryCheckers, ({ lastLetter }) => {
  const truck = truckMeant(lastLetter)
  refuseUnless(truck, '未找到该车架号')
  return truck.vin
})

serve(api.addCheck, api.factoryCheckers, ({ vin, category }, { member, org }) => {
  const truck = truckWithVin(vin)
  refuseUnless(truck, '未找到该车架号')
  refuseUnless(api.isOutbound(category), '请选择检查类型')
  const isOpen = (task: Check) => ![status.done, status.abnormal].includes(task.status)
  refuseUnless(
    !checks.where('vin', truck.vin).find(task => task.busiCategory === category && isOpen(task)),
    '该车辆已有未完成的检查单',
  )
  const { id } = checks.insert({
    ...checkPlan(category),
    taskCode: orderNumber('JC'),
    status: status.toDispatch,
    vin: truck.vin,
    customerId: org.id,
    creatorId: member.id,
    createTime: nowText(),
  })
  log(id, member, '创建检查单')
})

// Checking

function start(task: Task, { member }: Call) {
  refuseUnless(isPending(task), '该检查单当前不能开始检查')
  checks.update(task.id, {
    isStart: 1,
    status: afterDispatch(task),
    examinerId: task.examinerId ?? member.id,
  })
  log(task.id, member, '开始检查')
}
serve(api.startInspection, api.checkStaff, ({ taskCode }, call) =>
  start(mine(withTaskCode(taskCode, call), call), call),
)
serve(api.startCheck, homeStations, ({ taskCode }, call) =>
  start(ours(withTaskCode(taskCode, call), call), call),
)

const needStart = (task: Task) =>
  refuseUnless(task.isStart && proofStatuses.includes(task.status), '该检查单不在检查中')

serve(api.cancelCheck, homeStations, ({ taskCode }, call) => {
  const task = ours(withTaskCode(taskCode, call), call)
  needStart(task)
  // A rejected result can't be started anew, so the task is a dispatched one again.
  checks.update(task.id, {
    isStart: 0,
    status: task.status === status.rejected ? status.dispatched : task.status,
  })
  log(task.id, call.member, '取消检查')
})

/** The task's items with what was found. What they are about stays the task's. */
const filled = (items: api.IssueRecord[], sent: api.IssueRecord[]) =>
  items.map(item => {
    const found = sent.find(one => one.id === item.id)
    refuseUnless(found, '检查项不完整，请刷新后重试')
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

function proofOf(task: Task, sent: api.IssueRecord[], call: Call) {
  needStart(mine(task, call))
  const [issueRecords, otherRecords] = [filled(task.issueRecords, sent), filled(task.otherRecords, sent)]
  refuseWrong(proofChecks([...issueRecords, ...otherRecords], task, !isIn(factory, call)))
  return { issueRecords, otherRecords }
}

function checkListOf(task: Task, sent: api.IssueRecord[], call: Call) {
  refuseUnless(isIn(homeStations, call), '您没有该操作的权限')
  needStart(ours(task, call))
  const issueRecords = filled(task.issueRecords, sent)
  refuseWrong(checkListChecks(issueRecords))
  return { issueRecords }
}

function counted(quantity = 0) {
  refuseUnless(Number.isInteger(quantity) && quantity >= 0, '数量请输入非负整数')
  return quantity
}

function holdInStore(storeId: number, materialId: number, quantity: number): Hold[] {
  refuseUnless(quantity <= availableIn(storeId, materialId), '配件库存不足')
  return [{ storeId, materialId, quantity }]
}

function holdBorrowed(borrowings: Stored<BorrowOrder>[], materialId: number, wanted: number): Hold[] {
  refuseUnless(wanted <= availableFrom(borrowings, materialId), '借件可用数量不足')
  return sharesFrom(borrowings, materialId, wanted).map(share => ({ ...share, materialId }))
}

/** The parts stay where they are until the result has been approved. */
function holdsFor({ materials, borrowIds }: Check) {
  const borrowings = borrowOrders.all(({ id }) => borrowIds.includes(id))
  return materials.flatMap(({ materialId, quantityReal = 0, toStorehouseId }) =>
    toStorehouseId
      ? holdInStore(toStorehouseId, materialId, quantityReal)
      : holdBorrowed(borrowings, materialId, quantityReal),
  )
}

const noUsage: api.CheckUsage = {
  materialFlag: false,
  personalBorrowFlag: false,
  checkTaskMaterialList: [],
  checkTaskCostList: [],
  borrowIds: [],
}

function usageOf(task: Task, note: api.ProblemNote, { member, org }: Call) {
  const usage = { ...noUsage, ...note }
  refuseWrong(usageChecks(usage))
  const { materialFlag, personalBorrowFlag, checkTaskMaterialList, checkTaskCostList, toStorehouseId } = usage
  const borrowIds = materialFlag && personalBorrowFlag ? uniq(usage.borrowIds) : []
  const borrowings = borrowOrders.all(one => borrowIds.includes(one.id) && one.memberId === member.id)
  refuseUnless(borrowings.length === borrowIds.length, '只能使用本人的借件单')
  const storeId = materialFlag && !personalBorrowFlag ? Number(toStorehouseId) : undefined
  refuseUnless(!storeId || storehouses.get(storeId)?.orgId === org.id, '请选择仓库')
  const materials = task.materials.map(({ materialId }) => ({
    materialId,
    quantityReal: materialFlag
      ? counted(checkTaskMaterialList.find(one => one.materialId === materialId)?.quantityReal)
      : 0,
    toStorehouseId: storeId,
    purpose: storeId ? api.purposes.stock : api.purposes.borrowed,
  }))
  return {
    borrowIds,
    costs: task.costs.map(cost => ({
      ...cost,
      quantity: counted(checkTaskCostList.find(one => one.id === cost.id)?.quantity),
    })),
    materials,
  }
}

/** A result that names no parts keeps those of the one before, which have been free since. */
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
  refuseUnless(!(api.isOutbound(task.busiCategory) && needsStation({ ...task, ...proof })), '请选择服务站')
  complete(task, { ...proof, ...usageOf(task, note, call), remark: note.remark }, call)
})

serve(api.subMitCheck, api.checkStaff, (sent, call) => {
  const { serviceMethod, location } = sent
  const task = seenChecks(call).need(sent.id)
  const result = {
    ...(sent.checkOrderNo ? proofOf : checkListOf)(task, sent.issueRecords, call),
    remark: sent.remark ?? task.remark,
    location,
  }
  if (serviceMethod === '') {
    refuseUnless(!leavesRepair({ ...task, ...result }), '请选择服务站')
    return complete(task, result, call)
  }
  refuseUnless(Object.values(api.serviceMethods).includes(serviceMethod), '请选择服务方式')
  const station = stationFor(sent.serviceStationId)
  step.handOver(task, {
    ...result,
    ...pick(checkPlan(task.busiCategory), ['materials', 'borrowIds']), // the next station uses its own parts
    serviceMethod,
    customerId: station.id,
    handedById: call.org.id,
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
    const task = ours(seenChecks(call).need(id), call)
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
  const task = ours(seenChecks(call).need(checkId), call)
  refuseUnless(api.approvalStatuses.includes(task.status), '该检查单当前不能撤回')
  takeBack(task.approvalId, call.member)
  log(task.id, call.member, '撤回')
})
