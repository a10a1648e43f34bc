/*
 * Answers the queries for lists and details of checks. `rowOf` builds the fields of a list row and
 * `detailOf` adds items, parts and costs to them. The service pages show the stored status, while
 * the quality pages replace it with `notStarted` for a check that nobody has begun. Each query
 * goes through `seenChecks` first, so its filters narrow only what the caller may see.
 */
import { pick } from 'es-toolkit'
import { serviceReaders } from '@/api/audience'
import * as api from '@/api/serviceStation/checkOrder'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { members, organisations, users } from '@server/core/people'
import { serve, type Call } from '@server/core/serve'
import { isInRegion, stations } from '@server/stations/stations'
import { truckWithVin } from '@server/trucks/trucks'
import { borrowOrders } from '../borrowOrder'
import { materials } from '../catalogue'
import type { Check } from './kinds'
import { seenChecks } from './records'

const { abnormalInApproval, abnormalRejected, abnormal } = api.checkStatus
/** Whether a check has ended as abnormal, or somebody has asked for that. */
const isAbnormal = ({ status }: Check) => [abnormalInApproval, abnormalRejected, abnormal].includes(status)

/**
 * Joins the check with its truck, examiner and organisation at reading time. The truck must exist,
 * or the destructuring throws; an unnamed examiner merely leaves name and phone undefined.
 * `withdrawFlag` uses the same statuses that the withdrawal itself demands.
 */
export function rowOf(task: Stored<Check>): api.CheckTask {
  const { modelName, modelCode, fuelType } = truckWithVin(task.vin)!
  const examiner = members.get(task.examinerId)
  return {
    ...pick(task, [
      'id',
      'taskCode',
      'status',
      'busiCategory',
      'vin',
      'customerId',
      'createTime',
      'isStart',
      'accountManager',
      'accountManagerTel',
      'truckAddress',
      'deliveryAddress',
      'plannedDeliveryDate',
    ]),
    busiType: fuelType === '电动' ? api.powerTypes.electric : api.powerTypes.hydrogen,
    vehicleModel: modelName,
    hostCode: modelCode,
    customerName: organisations.get(task.customerId)?.name,
    examiner: examiner?.name,
    examinerTel: users.get(examiner?.userId)?.phone,
    withdrawFlag: api.approvalStatuses.includes(task.status),
  }
}

function detailOf(task: Stored<Check>): api.CheckTaskDetail {
  // The field for the example photo differs by list: outbound checks use `exampleUrlList` for
  // their main items and others `examplePhoto`, while the other records use `exampleUrlList` in
  // both cases.
  const withExamples = (items: api.IssueRecord[], field: 'exampleUrlList' | 'examplePhoto') =>
    items.map(item => ({ ...item, [field]: [demoPhoto(`${item.problemPart}示例`)] }))
  // The abnormal fields are sent only while the status calls for them. Withdrawing a request
  // restores the status but leaves `abnormalType` and `suggestRemark` on the record, so without
  // this condition they would still show up.
  return {
    ...rowOf(task),
    ...pick(task, ['deliveryCheckFlag', 'remark', 'rejectedReason']),
    ...(isAbnormal(task) && pick(task, ['abnormalType', 'suggestRemark'])),
    issueRecords: withExamples(
      task.issueRecords,
      api.isOutbound(task.busiCategory) ? 'exampleUrlList' : 'examplePhoto',
    ),
    otherRecords: withExamples(task.otherRecords, 'exampleUrlList'),
    materialFlag: task.materials.some(one => one.quantityReal),
    checkTaskMaterialList: task.materials.map(one => ({
      ...one,
      ...pick(materials.get(one.materialId)!, ['materialNo', 'materialName']),
    })),
    checkTaskCostList: task.costs,
    borrowInfos: task.borrowIds.map(id => {
      // The order must still exist, or this throws. The ids were matched against existing orders
      // when the usage was saved.
      const { orderNo, storeId } = borrowOrders.get(id)!
      return { id, borrowNo: orderNo, supplierStorehouseId: storeId }
    }),
  }
}

/**
 * Finds a check by its code and not its id, among those that the caller can see. Whether the
 * caller may also change it is left to `needOurs` and `needMine`.
 */
export const needCheck = (taskCode: string, call: Call) =>
  seenChecks(call).need(task => task.taskCode === taskCode)

serve(api.getTaskOrderList, api.checkStaff, (query, call) => {
  const {
    type,
    busiCategory,
    statusList,
    taskOrVin,
    creator,
    regionIdList = [],
    franchiseeId,
    onlyMe,
  } = query
  // An empty filter lets every check through. Outside the factory list, only checks now at the
  // caller's organisation count, so a station that has handed one on no longer finds it here,
  // although it can still see it.
  const found = seenChecks(call).all(
    task =>
      (type === api.checkLists.factory || task.customerId === call.org.id) &&
      (!busiCategory || task.busiCategory === busiCategory) &&
      (!statusList.length || statusList.includes(task.status)) &&
      finds(taskOrVin, task.taskCode, task.vin) &&
      (!creator || task.creatorId === call.member.id) &&
      (!regionIdList.length || regionIdList.some(id => isInRegion(stations.get(task.customerId), id))) &&
      (!franchiseeId || task.customerId === franchiseeId) &&
      (!onlyMe || task.examinerId === call.member.id),
  )
  return pageOf(found.sort(latestFirst), query, rowOf)
})
// Admits `serviceReaders` and looks the check up through `readableBy`, as the operation log does,
// and not through the narrower call that the lists use.
serve(api.getTaskOrderDetail, serviceReaders, ({ taskCode }, call) => ({
  data: detailOf(seenChecks.readableBy(call).need(task => task.taskCode === taskCode)),
}))

/** Whether nobody has started the check yet, be its examiner named or not. */
export const isUnstarted = ({ status, isStart }: Check) =>
  !isStart && [...api.dispatchStatuses, ...api.proofStatuses].includes(status)
/** The status on the pages of the quality department, where all checks that nobody has started have the same. */
const qualityStatus = (task: Check) => (isUnstarted(task) ? api.notStarted : task.status)

// The status must come after `...rowOf(task)` to replace the stored one. A dispatched check with
// `isStart` 0 shows as `notStarted`, and with `isStart` 1 as dispatched.
serve(api.getCheckList, api.checkStaff, (page, call) =>
  pageOf(seenChecks(call).all().sort(latestFirst), page, task => ({
    ...rowOf(task),
    status: qualityStatus(task),
  })),
)
// Only the shown status is replaced; `withdrawFlag` and the abnormal fields still follow the
// stored one.
serve(api.getCheckDetail, api.checkStaff, ({ taskCode }, call) => {
  const task = needCheck(taskCode, call)
  return { data: { ...detailOf(task), status: qualityStatus(task) } }
})
