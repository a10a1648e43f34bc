/*
 * Takes checks from their creation to the naming of an examiner: the factory adds them or
 * allocates them to a station, can take them back, and either side dispatches somebody. The
 * handlers look up the check or truck first, refuse what its state doesn't allow, then change the
 * record and log who did it. The examination itself begins only after these steps.
 */
import { factory, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/checkOrder'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members, users } from '@server/core/people'
import { steps } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { worksAs } from '@server/core/standing'
import { chosenStation } from '@server/stations/stations'
import { truckMeant, truckWithVin } from '@server/trucks/trucks'
import type { Check } from './kinds'
import { checkPlan, checks, log, seenChecks } from './records'
import { needCheck } from './views'
import { needOurs, statusOnceDispatched } from './work'

const { checkCodes: codes, checkStatus: status, dispatchStatuses } = api

/**
 * Each step lists the statuses it may start from, the one it leads to and, for `takeBack`, the
 * refusal. `allocate` has none, as its caller asks `isPossible` first to name the code.
 */
const step = steps(checks, 'status', {
  allocate: [[status.toAllocate], status.toDispatch],
  takeBack: [dispatchStatuses, status.toAllocate, '该检查单当前不能取消分配'],
})

export function allocate({ taskCode, customerId }: api.Allocation, call: Call) {
  const { name } = chosenStation(customerId)
  refuseUnless(taskCode.length, '请选择检查单')
  // The set drops repeated codes. Otherwise the second pass over the same code would find it
  // allocated by the first and refuse.
  for (const code of new Set(taskCode)) {
    const task = needCheck(code, call)
    refuseUnless(step.allocate.isPossible(task), `检查单 ${code} 已分配`)
    log(step.allocate(task, { customerId, handedOn: nowText() }).id, call.member, '分配服务站', {
      remark: name,
    })
  }
}
serve(api.sureBatchCheckOrder, withCode(codes.allocate), allocate)

serve(api.cancelAllocation, withCode(codes.allocate), ({ taskCode }, call) => {
  const task = needCheck(taskCode, call)
  // Outbound checks stay with the factory, so there is no station to take them from.
  refuseUnless(!api.isOutbound(task.busiCategory), '该检查单不能取消分配')
  step.takeBack(task, { customerId: undefined, handedOnById: undefined, handedOn: undefined })
  log(task.id, call.member, '取消分配')
})

const refuseWithoutCode = (code: string, call: Call) =>
  refuseUnless(isIn(withCode(code), call), '您没有该操作的权限')

/**
 * Type 0 names the first examiner, any other type replaces him, which is possible only before he
 * has started.
 */
function dispatch(task: Stored<Check>, { type, examinerTel }: api.DispatchRequest, call: Call) {
  const isDispatched = [status.dispatched, status.repairDispatched].includes(task.status)
  if (type) refuseUnless(isDispatched && !task.isStart, '该检查单当前不能改派')
  else refuseUnless(dispatchStatuses.includes(task.status), '该检查单当前不能派工')
  // Only staff of the organisation that has the check can match, by phone number. The name in the
  // request isn't read.
  const examiner = members.find(
    one =>
      one.orgId === task.customerId &&
      worksAs(api.checkStaff, one) &&
      users.get(one.userId)!.phone === examinerTel,
  )
  refuseUnless(examiner, '该人员不能派工')
  checks.update(task.id, { status: statusOnceDispatched(task), examinerId: examiner.id, handedOn: nowText() })
  log(task.id, call.member, type ? '改派' : '派工', { remark: examiner.name })
}

serve(api.submitDispatch, api.checkStaff, (request, call) => {
  // The factory needs its code for either type, a station only for replacing an examiner.
  if (isIn(factory, call)) refuseWithoutCode(codes.factoryDispatch, call)
  else if (request.type) refuseWithoutCode(codes.reassign, call)
  dispatch(needOurs(seenChecks(call).need(request.id), call), request, call)
})
// Here the factory picks somebody of the station, so `needOurs` isn't asked.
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
  // A rejected check still counts as open and blocks a new one.
  const isOpen = (task: Check) => ![status.done, status.abnormal].includes(task.status)
  refuseUnless(
    !checks.where('vin', truck.vin).find(task => task.busiCategory === category && isOpen(task)),
    '该车辆已有未完成的检查单',
  )
  // The factory itself is the place, so the check skips allocation.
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
