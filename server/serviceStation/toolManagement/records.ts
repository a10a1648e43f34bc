/*
 * Keeps the collections of tool management, which start from the demo data, and the lookups the
 * other modules build on. Records hold only ids; names, prices and expiry dates are worked out
 * from the catalogue, the configurations and the stations whenever they are shown. Reading goes
 * through visibleRecords, which limits a caller to what he may see. An order takes its tool
 * through freeTool, and changes to a tool go through changeTool, so that the history keeps pace
 * with the record.
 */
import dayjs from 'dayjs'
import { factoryService } from '@/api/audience'
import { serviceLifeOf, type MaterialOption } from '@/api/toolManagement/configs'
import type { ListQuery } from '@/api/toolManagement/service'
import { orderChecks } from '@/api/toolManagement/tools'
import { collection, type Collection } from '@server/core/database'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { operationLog } from '@server/core/operationLog'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, type Call } from '@server/core/serve'
import { materials } from '@server/serviceStation/catalogue'
import { directStations, engineersOf, stations } from '@server/stations/stations'
import { demo } from './demo'
import {
  categoryName,
  type Compensation,
  type Config,
  type Handover,
  type MainTask,
  type Numbered,
  type Owned,
  type Requisition,
  type Scrap,
  type SubTask,
  type Tool,
} from './kinds'
import { toYuan } from '@server/serviceStation/cents'

export const configs = collection<Config>('toolConfigs', () => demo().configs)
export const requisitions = collection<Requisition>('toolRequisitions', () => demo().requisitions)
export const tools = collection<Tool>('tools', () => demo().tools)
export const handovers = collection<Handover>('toolHandovers', () => demo().handovers)
export const scraps = collection<Scrap>('toolScraps', () => demo().scraps)
export const compensations = collection<Compensation>('toolCompensations', () => demo().compensations)
export const mainTasks = collection<MainTask>('toolMainTasks', () => demo().mainTasks)
export const subTasks = collection<SubTask>('toolSubTasks', () => demo().subTasks)

/** Whether the caller may see a record: headquarters sees all, an engineer his own. */
export const maySee = ({ keeperId }: Owned, call: Call) =>
  isIn(factoryService, call) || keeperId === call.member.id

/**
 * The approval is passed beside the ownership test, so that an approver can be let in to a record
 * that isn't his. Tools carry no approvalId, so for them ownership alone decides.
 */
export const visibleRecords = <T extends Owned & Partial<Numbered>>(records: Collection<T>, name: string) =>
  visible(records, name, maySee, record => record.approvalId)

export const seenTools = visibleRecords(tools, '工具')
/**
 * An engineer gets his own station, or an empty list if it isn't among the direct ones.
 */
export const seenStations = (call: Call) =>
  directStations().filter(({ id }) => isIn(factoryService, call) || id === call.org.id)

/**
 * Gives undefined for a number that belongs to no engineer of a direct station, even if it is
 * somebody else's valid number.
 */
export const keeperWith = (workNo: string) =>
  directStations()
    .flatMap(({ id }) => engineersOf(id))
    .find(one => one.workNo === workNo)

/**
 * Pads to four digits, so 11 becomes ZF0011. A longer id is not cut: 12345 becomes ZF12345.
 */
export const stationCodeOf = (stationId: number) => `ZF${String(stationId).padStart(4, '0')}`

export function stationOf({ stationId }: Owned) {
  const { name } = stations.get(stationId)!
  return { stationId, stationName: name, franchiseeName: name }
}

/**
 * The price comes from the catalogue at the time of the call and is turned from cents into yuan.
 * An order stores no price of its own, so a changed catalogue shows in old orders too.
 */
export function materialOf(materialId: number): MaterialOption {
  const { materialNo, materialName, cents } = materials.get(materialId)!
  return { materialCode: materialNo, toolName: materialName, unitPrice: toYuan(cents) }
}

/** The fields with which orders and counts name a tool. */
export function toolNamed(toolId: number) {
  // Follows the chain from tool to configuration to material. All three must still exist, so a
  // configuration in use can be disabled but not removed.
  const { instanceNo, configId } = tools.get(toolId)!
  return { instanceNo, ...materialOf(configs.get(configId)!.materialId) }
}

/**
 * The service life belongs to the category, not to the tool. One taken in on 2030-03-10 under a
 * category of one year ends on 2031-03-10, and moving its configuration to a category of three
 * years shifts that to 2033-03-10.
 */
export const expireDateOf = ({ configId, createTime }: Tool) =>
  dayjs(createTime)
    .add(serviceLifeOf(categoryName(configs.get(configId)!.category)), 'year')
    .format('YYYY-MM-DD')

/**
 * A page of a list of records. `searched` returns the texts in which the keyword is looked for, and `states` the values
 * for which the list can be filtered.
 */
export function listed<T extends Owned & { id: number }, Row extends object>(
  records: T[],
  { keyword, status, stationId, ...page }: ListQuery,
  shown: (record: T) => Row,
  searched: (row: Row) => string[],
  states = (row: Row): unknown[] => ['status' in row && row.status],
) {
  const found = records.filter(one => {
    if (stationId && one.stationId !== stationId) return false
    // Without a status or a keyword the row isn't needed, so the lookups behind it are spared for
    // records that are only being filtered.
    if (!status && !keyword) return true
    const row = shown(one)
    // Both filters must match. The status is compared with what the row shows, which can differ
    // from what is stored when a list passes its own states.
    return (!status || states(row).includes(status)) && finds(keyword, ...searched(row))
  })
  // The filter has made a new array, so sorting in place doesn't reorder the caller's list.
  return pageOf(found.sort(latestFirst), page, shown)
}

export const scrapInReview = (toolId: number) =>
  scraps.where('toolId', toolId).find(one => one.status === 'IN_REVIEW')

/** The caller's tool, which must be free for an order. */
export function freeTool(instanceNo: string, { member }: Call) {
  // A tool of another keeper is treated like an unknown number, so the refusal doesn't reveal that
  // it exists.
  const tool = tools.where('instanceNo', instanceNo).find(one => one.keeperId === member.id)
  refuseUnless(tool, `您名下没有工具 ${instanceNo}`)
  // A pair refuses when its first part holds. Scrap orders need their own check because a tool
  // keeps its status while one is in review, unlike with a hand-over.
  refuseWrong([...orderChecks(tool), [scrapInReview(tool.id), `工具 ${instanceNo} 已有审核中的报废单`]])
  return tool
}

function demoLog() {
  const entry = (
    busiId: number,
    { keeperId, createTime }: Owned,
    operateContent: string,
    remark: string,
  ) => ({
    busiId,
    operatorName: nameOf(keeperId),
    operateTime: createTime,
    operateContent,
    remark,
  })
  // A status that isn't listed, such as CREATED or REJECTED, has no name here, and the flatMap
  // calls below then add no entry for the order.
  const actionNames = { IN_REVIEW: '申请', COMPLETED: '完成', WRITTEN_OFF: '完成' } as Record<string, string>
  return [
    ...demo().tools.map(({ id, requisitionId }) => {
      // Person and time come from the requisition and not from the tool, whose keeper may have
      // changed since.
      const requisition = requisitions.get(requisitionId)!
      return entry(id, requisition, '领用工具', requisition.outboundOrderNo)
    }),
    ...demo().handovers.flatMap(one =>
      actionNames[one.status]
        ? entry(one.toolIds[0], one, `${actionNames[one.status]}交接给${nameOf(one.receiverId)}`, one.orderNo)
        : [],
    ),
    ...demo().scraps.flatMap(one =>
      actionNames[one.status] ? entry(one.toolId, one, `${actionNames[one.status]}报废`, one.orderNo) : [],
    ),
    ...demo().compensations.map(one =>
      entry(one.toolId, one, one.confirmTime ? '确认赔偿' : '发起赔偿', one.orderNo),
    ),
  ].sort((a, b) => a.operateTime.localeCompare(b.operateTime))
}

/**
 * Reading a history needs the right to see the tool, so a former keeper loses it together with the
 * tool.
 */
const write = operationLog('TOOL_INSTANCE', (id, call) => seenTools(call).need(id), demoLog)

/** Changes a tool, and logs the action. Without a member, the system has taken it. */
export function changeTool(
  toolId: number,
  memberId: number | undefined,
  action: string,
  remark: string,
  changes: Partial<Tool> = {},
) {
  // An undefined member has an empty name, which falls back to the system. With no changes given,
  // the call only adds to the history.
  write(toolId, { name: nameOf(memberId) || '系统' }, action, { remark })
  tools.update(toolId, changes)
}
