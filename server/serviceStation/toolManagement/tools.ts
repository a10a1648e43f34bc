/*
 * Serves the tool pages: requisitions, tool lists, one tool's detail and the change of its storage
 * location. Stored records carry ids only, so shownRequisition and answerOf turn them into rows by
 * looking up the station, keeper, material and configuration on each request. What a caller gets
 * is narrowed first by seenRequisitions or seenTools, and listed then applies the query to those
 * rows. The single write goes through changeTool.
 */
import dayjs from 'dayjs'
import { factoryService } from '@/api/audience'
import { getFranchiseeEngineers, toolKeepers, toolUsers, type ListQuery } from '@/api/toolManagement/service'
import * as api from '@/api/toolManagement/tools'
import { now, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { members, nameOf } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { centralStoreId, storehouses } from '@server/serviceStation/stock'
import { engineersOf } from '@server/stations/stations'
import { categoryName, type Requisition, type Tool } from './kinds'
import {
  configs,
  expireDateOf,
  listed,
  materialOf,
  changeTool,
  visibleRecords,
  requisitions,
  seenStations,
  seenTools,
  stationOf,
  toolNamed,
} from './records'

serve(getFranchiseeEngineers, toolUsers, (_, call) =>
  seenStations(call).map(({ id, name }) => ({
    franchiseeId: id,
    franchiseeName: name,
    engineers: engineersOf(id).map(({ workNo, name: engineerName }) => ({ workNo, engineerName })),
  })),
)

/**
 * Derives the whole row from the stored requisition. Its keeper has to exist in members, as the
 * lookup is not guarded.
 */
function shownRequisition(requisition: Stored<Requisition>): api.ReceiveRecord {
  const { id, outboundOrderNo, receiveType, delayMinutes, retryCount, createTime } = requisition
  const { name, domainAccount } = members.get(requisition.keeperId)!
  const lines = requisition.lines.map(({ materialId, instanceNo }) => ({
    ...materialOf(materialId),
    instanceNo,
  }))
  // A line counts as taken in once it has an instance number. With three lines, three numbers give
  // SUCCESS, two give PARTIAL and none gives FAILED.
  const takenIn = lines.filter(line => line.instanceNo).length
  // The delay is added to the creation time: 10:00 with 15 minutes is received at 10:15.
  // processTime repeats this moment, but stays undefined if no line was taken in.
  const receiveTime = timeText(dayjs(createTime).add(delayMinutes, 'minute'))
  return {
    ...stationOf(requisition),
    id,
    outboundOrderNo,
    receiveType,
    keeper: name,
    keeperAccount: domainAccount,
    outboundDate: createTime.slice(0, 10),
    toolName: lines.map(line => line.toolName).join('、'),
    accessStatus: takenIn === lines.length ? 'SUCCESS' : takenIn ? 'PARTIAL' : 'FAILED',
    delayMinutes,
    warehouse: storehouses.get(centralStoreId)!.name,
    warehouseOutUser: '秦守仓',
    warehouseOutUserAccount: 'wms01',
    outId: outboundOrderNo.replace('LL', 'CK'),
    lineId: String(id),
    retryCount,
    pushTime: createTime,
    receiveTime,
    processTime: takenIn ? receiveTime : undefined,
    lines,
  }
}

/**
 * Both audiences share one handler, so their lists differ only by what seenRequisitions lets the
 * caller see. The row's toolName joins the names of all its lines, so each of them is there to be
 * searched.
 */
const seenRequisitions = visibleRecords(requisitions, '领料单')
const listRequisitions = (query: ListQuery, call: Call) =>
  listed(
    seenRequisitions(call).all(),
    query,
    shownRequisition,
    row => [row.outboundOrderNo, row.toolName],
    row => [row.accessStatus],
  )

serve(api.getIwmsReceiveRecordsMe, toolKeepers, listRequisitions)
serve(api.getIwmsReceiveRecordsFactory, factoryService, listRequisitions)

/**
 * The explicit id comes after both spreads, so it wins over an id they may bring. Both dates are
 * the day part of createTime.
 */
const answerOf = (tool: Stored<Tool>): api.ToolInstance => ({
  ...toolNamed(tool.id),
  ...stationOf(tool),
  id: tool.id,
  category: categoryName(configs.get(tool.configId)!.category),
  status: tool.status,
  currentKeeper: nameOf(tool.keeperId),
  receiveDate: tool.createTime.slice(0, 10),
  equipDate: tool.createTime.slice(0, 10),
  expireDate: expireDateOf(tool),
  storageLocation: tool.storageLocation,
})

/**
 * Builds a list handler. The instance number typed by the user is passed on as the keyword,
 * replacing one already in the query, and is compared with the tool's name too. Without states,
 * the rows offer no state to filter by.
 */
const list =
  (states?: (row: api.ToolInstance) => unknown[]) =>
  ({ instanceNo, ...query }: ListQuery & { instanceNo?: string }, call: Call) =>
    listed(
      seenTools(call).all(),
      { ...query, keyword: instanceNo },
      answerOf,
      row => [row.instanceNo, row.toolName],
      states,
    )

serve(api.getToolInstanceListMe, toolKeepers, list())
serve(
  api.getToolInstanceListFactory,
  factoryService,
  list(row => [row.status, api.expiryOf(row, now())]),
)

// Visibility is decided on the tool; its requisition is then fetched directly by id. Every tool
// must therefore keep a requisitionId that exists.
serve(api.getToolInstanceDetail, toolUsers, ({ id }, call) => {
  const tool = seenTools(call).need(id)
  const { outboundOrderNo, pushTime, processTime, warehouseOutUser, warehouse } = shownRequisition(
    requisitions.get(tool.requisitionId)!,
  )
  const receiveInfo = {
    receiveOrderNo: outboundOrderNo,
    receiveApplyTime: pushTime,
    receiveCompleteTime: processTime,
    receiveOutOperator: warehouseOutUser,
    receiveOutWarehouse: warehouse,
  }
  return { ...answerOf(tool), receiveInfo: [receiveInfo] }
})

// Trimming comes before the check, so a location of blanks only is refused like an empty one.
serve(api.updateStorageLocation, toolKeepers, ({ id, storageLocation: typed }, call) => {
  const storageLocation = typed.trim()
  refuseUnless(storageLocation, '请输入存放位置')
  changeTool(seenTools(call).need(id).id, call.member.id, '更新存放位置', storageLocation, {
    storageLocation,
  })
})
