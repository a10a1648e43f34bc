/*
 * Runs tool counts from the plan to the settling of differences. Headquarters creates a main task,
 * and dispatching it makes one sub-task for each keeper. The keeper submits a line for each tool,
 * which starts an approval; when that passes, abnormal lines get a difference number, and those
 * caused by a person lead to a compensation. Progress and closure aren't stored but worked out on
 * reading, from sub-tasks, compensations, tools and scrap orders. While a sub-task is open its
 * lines follow the keeper's present tools, and afterwards the stored lines hold.
 */
import { sumBy, uniq, uniqBy } from 'es-toolkit'
import { factoryService, serviceReaders } from '@/api/audience'
import * as api from '@/api/toolManagement/inventory'
import { toolKeepers, toolUsers } from '@/api/toolManagement/service'
import { isRetired } from '@/api/toolManagement/tools'
import { approvalKind } from '@server/core/approvals'
import { isDay, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { directStations, stations } from '@server/stations/stations'
import { askForCompensation, compensationFor } from './compensations'
import { isToBeCounted, requestFor, reviews, type Line, type MainTask, type SubTask } from './kinds'
import {
  configs,
  keeperWith,
  listed,
  mainTasks,
  changeTool,
  visibleRecords,
  scrapInReview,
  stationCodeOf,
  stationOf,
  subTasks,
  toolNamed,
  tools,
} from './records'

/**
 * How far a difference is settled: by a compensation if a person has caused it, and otherwise by scrapping the tool.
 */
function closureOf({ toolId, responsibilityType }: Line): api.DiffClosure {
  // If a person is to blame but no compensation is found, the tool's own state decides below, as
  // for other causes.
  const compensation = responsibilityType === '人为' && compensationFor(toolId)
  if (compensation) {
    const closures = {
      PENDING_APPROVAL: 'PENDING',
      PENDING_CONFIRM: 'PROCESSING',
      COMPLETED: 'CLOSED',
      ENDED: 'CLOSED',
    } as const
    return closures[compensation.status]
  }
  // A retired tool closes the difference. Until then, a scrap order in review shows as PROCESSING,
  // and without one the difference is PENDING.
  if (isRetired(tools.get(toolId)!)) return 'CLOSED'
  return scrapInReview(toolId) ? 'PROCESSING' : 'PENDING'
}

/** The differences of a count that has passed. */
function differencesOf({ lines }: SubTask) {
  // Lines get their diffNo when the count passes, so a count still under way has no differences
  // and shows NO_DIFF.
  const closures = lines.filter(line => line.diffNo).map(closureOf)
  // The states are listed from least to most settled, and the first one present stands for the
  // whole count. One CLOSED and one PROCESSING give PROCESSING, with 2 differences of which 1 is
  // unclosed.
  const slowest = (['PENDING', 'PROCESSING', 'CLOSED'] as const).find(one => closures.includes(one))
  return {
    diffCount: closures.length,
    unclosedDiffCount: closures.filter(one => one !== 'CLOSED').length,
    diffClosureStatus: slowest ?? ('NO_DIFF' as const),
  }
}

const stateTexts: Record<SubTask['status'], [statusDesc: string, approvalStatus?: string]> = {
  PENDING: ['待执行'],
  IN_REVIEW: ['审批中', '审批中'],
  REJECTED: ['已驳回', '已驳回'],
  COMPLETED: ['已完成', '已通过'],
  ABANDONED: ['已废弃'],
}

/** The lines of a count. Until it is submitted, they follow the keeper's tools, which may change meanwhile. */
function linesOf(subTask: SubTask): Line[] {
  if (!api.isOpenForCounting(subTask)) return subTask.lines
  // Lines already stored, as after a rejection, are kept for tools the keeper still has. If lines
  // for tools 5 and 6 are stored and he now has 6 and 9, the result is the stored line of 6 and an
  // empty one for 9.
  return tools
    .where('keeperId', subTask.keeperId)
    .filter(one => isToBeCounted(one, configs.get(one.configId)!))
    .map(({ id }) => subTask.lines.find(({ toolId }) => toolId === id) ?? { toolId: id })
}

function shownSubTask(subTask: Stored<SubTask>): api.InventorySubTask {
  const { id, status, createTime, submitTime } = subTask
  const lines = linesOf(subTask)
  const { taskNo, inventoryType, planEndDate } = mainTasks.get(subTask.mainTaskId)!
  const { name, workNo } = members.get(subTask.keeperId)!
  const [statusDesc, approvalStatus] = stateTexts[status]
  return {
    id,
    subTaskNo: subTask.orderNo,
    mainTaskNo: taskNo,
    inventoryType,
    planEndDate,
    keeperName: name,
    employeeNo: workNo,
    stationCode: stationCodeOf(subTask.stationId),
    stationName: stationOf(subTask).stationName,
    status,
    statusDesc,
    approvalStatus,
    auditFlowId: subTask.approvalId,
    createTime,
    submitTime,
    checkedCount: lines.filter(line => line.physicalStatus).length,
    totalToolCount: lines.length,
    ...differencesOf(subTask),
  }
}

function shownTask({
  stage,
  stationIds,
  keeperIds: _keepers,
  creatorId: _creator,
  ...task
}: Stored<MainTask>): api.InventoryMainTask {
  const itsSubTasks = subTasks.where('mainTaskId', task.id)
  const completedSubTasks = itsSubTasks.filter(one => one.status === 'COMPLETED').length
  // Of three sub-tasks, all PENDING gives PENDING, one of them in review gives RUNNING, and all
  // COMPLETED gives COMPLETED.
  const unfinished = itsSubTasks.every(one => one.status === 'PENDING') ? 'PENDING' : 'RUNNING'
  // With no sub-tasks 0 equals 0 and this gives COMPLETED, but a task that isn't dispatched has
  // its stage shown instead.
  const countStatus = completedSubTasks === itsSubTasks.length ? 'COMPLETED' : unfinished
  return {
    ...task,
    stationNames: stationIds.map(id => stations.get(id)!.name),
    completedSubTasks,
    totalSubTasks: itsSubTasks.length,
    unclosedDiffCount: sumBy(itsSubTasks, one => differencesOf(one).unclosedDiffCount),
    status: stage === 'DISPATCHED' ? countStatus : stage,
  }
}

serve(api.getInventoryMainTasks, factoryService, ({ keyword, status, stationId, ...page }) => {
  const found = mainTasks.all(
    one =>
      finds(keyword, one.taskNo, one.mainKeeperName) && (!stationId || one.stationIds.includes(stationId)),
  )
  // The shown status depends on the sub-tasks, so it can only be filtered after shownTask, apart
  // from the conditions above. Highest task numbers come first.
  const rows = found.sort((a, b) => b.taskNo.localeCompare(a.taskNo)).map(shownTask)
  return pageOf(
    rows.filter(one => !status || one.status === status),
    page,
  )
})

serve(api.createInventoryMainTask, factoryService, ({ keeperList, ...plan }, { member }) => {
  const keepers = keeperList.map(({ employeeNo, stationId }) => {
    const keeper = keeperWith(employeeNo)
    refuseUnless(keeper?.orgId === stationId, `工号 ${employeeNo} 不是该直服站的工程师`)
    return keeper
  })
  // The keepers' own stations are added, so the range can't leave out a station whose keeper has
  // to count.
  const stationIds = uniq([...plan.stationIds, ...keepers.map(one => one.orgId)])
  const direct = directStations().map(one => one.id)
  refuseUnless(
    stationIds.every(id => direct.includes(id)),
    '请选择盘点范围及子任务负责人',
  )
  refuseWrong(api.planChecks({ ...plan, stationIds }))
  refuseUnless(api.inventoryTypes.includes(plan.inventoryType), '请选择盘点类型')
  refuseUnless(api.dispatchModes.includes(plan.dispatchMode), '请选择分发方式')
  refuseUnless(isDay(plan.planStartDate) && isDay(plan.planEndDate), '请选择盘点日期')
  // Comparing lengths is enough for allStationFlag, because stationIds has no duplicates and has
  // just been checked to hold direct stations only. A keeper named twice is kept once and so gets
  // one sub-task.
  const task = mainTasks.insert({
    ...plan,
    stationIds,
    allStationFlag: stationIds.length === direct.length,
    keeperIds: uniq(keepers.map(one => one.id)),
    taskNo: orderNumber('PD'),
    creatorId: member.id,
    stage: 'CREATED',
  })
  return shownTask(task)
})

const seenTasks = visible(mainTasks, '盘点任务', () => true)

serve(api.dispatchInventoryTask, factoryService, ({ id }, call) => {
  const task = seenTasks(call).need(id)
  refuseUnless(task.stage !== 'ABANDONED', '该盘点任务已废弃')
  // Dispatching again does nothing, so a repeated request doesn't make a second set of sub-tasks.
  if (task.stage === 'DISPATCHED') return
  mainTasks.update(task.id, { stage: 'DISPATCHED' })
  // Lines start empty because linesOf draws them from the keeper's tools while the count is open.
  // The station is the keeper's at dispatch, which may no longer be the one in the plan.
  for (const keeperId of task.keeperIds)
    subTasks.insert({
      orderNo: orderNumber('PZ'),
      mainTaskId: task.id,
      keeperId,
      stationId: members.get(keeperId)!.orgId,
      createTime: nowText(),
      status: 'PENDING',
      lines: [],
    })
})

const seen = visibleRecords(subTasks, '盘点子任务')
/**
 * Accepts either the numeric id or the order number. Number() of text that starts with PZ is NaN,
 * which equals no id.
 */
const hasIdOrNo = (id: number | string) => (one: Stored<SubTask>) =>
  one.id === Number(id) || one.orderNo === id

serve(api.getInventorySubTasks, toolUsers, ({ mainTaskId, subTaskNo, diffClosureStatus, ...query }, call) => {
  const found = seen(call).all(
    one =>
      (!mainTaskId || one.mainTaskId === mainTaskId) &&
      finds(subTaskNo, one.orderNo) &&
      (!diffClosureStatus || differencesOf(one).diffClosureStatus === diffClosureStatus),
  )
  return listed(found, query, shownSubTask, row => [row.keeperName, row.employeeNo, row.stationName])
})

serve(api.getInventorySubTaskDetail, serviceReaders, ({ id }, call) => {
  const subTask = seen.readableBy(call).need(hasIdOrNo(id))
  // The bare toolId is taken out of the line, and the tool's details from toolNamed stand in its
  // place.
  const items = linesOf(subTask).map(({ toolId, ...line }) => ({
    ...line,
    ...toolNamed(toolId),
  }))
  return { ...shownSubTask(subTask), items }
})

const review = approvalKind<{ id: number }>(reviews.count, {
  passed({ data }) {
    // Abnormal lines get their number only now that the count has passed. The numbered lines are
    // both stored and used below, so a compensation is asked for with the same diffNo.
    const lines = subTasks
      .get(data.id)!
      .lines.map(line => (line.physicalStatus === '异常' ? { ...line, diffNo: orderNumber('CY') } : line))
    const subTask = subTasks.update(data.id, { status: 'COMPLETED', lines })
    for (const line of lines) {
      changeTool(line.toolId, subTask.keeperId, `盘点${line.physicalStatus}`, subTask.orderNo)
      // Other causes start nothing here. Their difference stays open in closureOf until the tool
      // is retired.
      if (line.responsibilityType === '人为') askForCompensation(subTask, line)
    }
  },
  // The stored lines are left in place, so that the keeper can correct the count instead of
  // starting afresh.
  rejected: ({ data }) => void subTasks.update(data.id, { status: 'REJECTED' }),
  withdrawn: ({ data }) => void subTasks.update(data.id, { status: 'PENDING' }),
})

const step = steps(subTasks, 'status', {
  submit: [['PENDING', 'REJECTED'], 'IN_REVIEW', '该盘点任务已提交或已结束'],
})

serve(api.submitInventorySubTask, toolKeepers, ({ id, items }, call) => {
  const subTask = seen(call).need(hasIdOrNo(id))
  // Refuses a count that is in review or finished before the form is looked at.
  step.submit(subTask, { submitTime: nowText() })
  const incomplete = '盘点明细须包含每件工具，且不能重复'
  const itemFor = ({ toolId }: Line) => items.find(one => one.instanceNo === tools.get(toolId)!.instanceNo)
  // Needed because itemFor takes the first match and would silently ignore a second entry for the
  // same tool.
  refuseUnless(uniqBy(items, one => one.instanceNo).length === items.length, incomplete)
  // A form may name tools that the keeper no longer has. Only his present ones are stored.
  const counted = linesOf(subTask).map(line => {
    const item = itemFor(line)
    // A tool that came to the keeper after the form was filled in has no item, so the count is
    // refused rather than stored without it.
    refuseUnless(item, incomplete)
    return { ...item, toolId: line.toolId, photoUrls: item.photoUrls.map(requireFile) }
  })
  // All complaints go into one message, one to a line, so that the keeper sees them together.
  const complaints = api.countComplaints(counted)
  refuseUnless(!complaints.length, complaints.join('\n'))
  // Only the fields named here are stored. A cause sent for a tool that isn't 异常 is dropped,
  // because 人为 left on such a line would start a compensation when the count passes.
  subTasks.update(subTask.id, {
    approvalId: review.start(requestFor(reviews.count, subTask)).id,
    lines: counted.map(({ toolId, physicalStatus, photoUrls, responsibilityType, abnormalDesc }) => ({
      toolId,
      physicalStatus,
      photoUrls,
      ...(physicalStatus === '异常' && { responsibilityType, abnormalDesc }),
    })),
  })
})
