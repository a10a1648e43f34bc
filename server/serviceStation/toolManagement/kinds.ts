import type { ToolConfig, ToolSettings } from '@/api/toolManagement/configs'
import type { InventoryLine, InventoryPlan, InventorySubTask } from '@/api/toolManagement/inventory'
import type { CompensationOrder, HandoverOrder, ScrapOrder } from '@/api/toolManagement/orders'
import type { ReceiveRecord, ToolStatus } from '@/api/toolManagement/tools'
import type { ApprovalRequest } from '@server/core/approvalFlow'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { reviewerId } from '@server/stations/headquarters'

export const categories = [
  { categoryCode: 'DETECTION', categoryName: '检测类' },
  { categoryCode: 'METAL', categoryName: '金属类' },
  { categoryCode: 'FUNCTION', categoryName: '功能类' },
  { categoryCode: 'PROTECTION', categoryName: '防护类' },
]

export const categoryName = (category: string) =>
  categories.find(one => one.categoryCode === category)?.categoryName ?? category

export interface Config extends ToolSettings, Pick<ToolConfig, 'status' | 'createTime'> {
  materialId: number
}

/** The keeper and the station of a record, and its time. */
export interface Owned {
  keeperId: number
  stationId: number
  createTime: string
}

export interface Tool extends Owned {
  instanceNo: string
  configId: number
  requisitionId: number
  status: ToolStatus
  /** The time since which nobody keeps the tool any more. */
  retireTime?: string
  storageLocation: string
}

export const isToBeCounted = ({ status }: Tool, { participateInventory }: Config) =>
  (status === 'IN_USE' || status === 'PENDING_HANDOVER') && participateInventory === '是'

export interface Requisition
  extends Owned, Pick<ReceiveRecord, 'outboundOrderNo' | 'receiveType' | 'delayMinutes' | 'retryCount'> {
  /** Only a line that became a tool has an `instanceNo`. */
  lines: { materialId: number; instanceNo?: string }[]
}

export interface Numbered extends Owned {
  orderNo: string
  /** The latest approval. */
  approvalId?: number
}

export interface Handover
  extends
    Numbered,
    Pick<
      HandoverOrder,
      'status' | 'handoverType' | 'planHandoverDate' | 'actualCompleteDate' | 'reason' | 'remark'
    > {
  receiverId?: number
  toolIds: number[]
}

export interface Scrap extends Numbered, Pick<ScrapOrder, 'status' | 'scrapType' | 'scrapReason'> {
  toolId: number
  photos: string[]
}

export interface Compensation
  extends
    Numbered,
    Pick<
      CompensationOrder,
      'status' | 'diffNo' | 'abnormalDesc' | 'approver' | 'approveTime' | 'confirmTime'
    > {
  toolId: number
}

export interface MainTask extends Omit<InventoryPlan, 'keeperList'> {
  taskNo: string
  creatorId: number
  keeperIds: number[]
  /** The stage of the count. How far a dispatched one has come follows from its sub tasks. */
  stage: 'CREATED' | 'DISPATCHED' | 'ABANDONED'
}

export type Line = Omit<InventoryLine, 'instanceNo' | 'toolName' | 'materialCode'> & { toolId: number }

export interface SubTask extends Numbered, Pick<InventorySubTask, 'status' | 'submitTime'> {
  mainTaskId: number
  lines: Line[]
}

/** What headquarters approves. */
export const reviews = { handover: '工具交接单', scrap: '工具报废单', count: '工具盘点表' } as const
export type Review = (typeof reviews)[keyof typeof reviews]

export const pages = '/serviceStation/toolManagement'
/** Values as the pages of tools take them in the query of their address. */
export const inAddress = (handed: object) => encodeURIComponent(JSON.stringify(handed))

/** The pages on which approvers see the record. */
const addresses: Record<Review, (order: Stored<Numbered>) => string> = {
  工具交接单: ({ id }) => `${pages}/common/handover/detail?type=me&id=${id}`,
  工具报废单: ({ orderNo }) => `${pages}/common/scrap/detail?data=${inAddress({ orderNo })}`,
  工具盘点表: ({ id }) => `${pages}/myTool/inventory/detail?data=${inAddress({ id })}`,
}

/** The request for a record's approval by headquarters. A hand-over needs the receiver's first. */
export function requestFor(
  kind: Review,
  order: Stored<Numbered> & { receiverId?: number },
): ApprovalRequest<{ id: number }> {
  const { id, orderNo, keeperId, receiverId } = order
  const applicant = members.get(keeperId)!
  return {
    title: `${applicant.name}的${kind} ${orderNo}`,
    applicant,
    steps: { ...(receiverId ? { 被交接人确认: [receiverId] } : {}), 总部审批: [reviewerId()] },
    data: { id },
    appUrl: addresses[kind](order),
  }
}
