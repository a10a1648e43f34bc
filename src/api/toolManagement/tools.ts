import dayjs, { type ConfigType } from 'dayjs'
import { get, put, type Page } from '@/api/operation'
import type { Check } from '@/utils/checks'
import type { MaterialOption } from './configs'
import { paged, root, tool, type ById, type ListQuery } from './service'

export const toolStatuses = [
  'IN_USE',
  'PENDING_HANDOVER',
  'SCRAPPED',
  'WRITTEN_OFF',
  'COMPENSATING',
  'COMPENSATED',
] as const
export type ToolStatus = (typeof toolStatuses)[number]

/** One issued tool. */
export interface ToolInstance extends MaterialOption {
  id: number
  instanceNo: string
  /** A code or a name. */
  category: string
  status: ToolStatus
  currentKeeper: string
  stationId: number
  stationName: string
  franchiseeName: string
  receiveDate: string
  expireDate: string
  equipDate?: string
  purchaseDate?: string
  storageLocation: string
  /** Not in lists. */
  receiveInfo?: {
    receiveOrderNo: string
    receiveApplyTime: string
    receiveCompleteTime?: string
    receiveOutOperator?: string
    receiveOutWarehouse?: string
  }[]
}

/** Nobody keeps the tool any more. */
export const isRetired = ({ status = 'IN_USE' }: Partial<Pick<ToolInstance, 'status'>>) =>
  ['SCRAPPED', 'WRITTEN_OFF', 'COMPENSATED'].includes(status)

/** What keeps a tool out of a new hand-over or scrap order. */
export const orderChecks = ({
  instanceNo,
  status,
}: Partial<Pick<ToolInstance, 'instanceNo' | 'status'>>): Check[] => [
  [status !== 'IN_USE', `工具 ${instanceNo} 不是在用状态`],
]

/** So many days before its expiry, a tool is soon overdue. */
export const daysOfNotice = 30
export function expiryOf(one: Partial<Pick<ToolInstance, 'status' | 'expireDate'>>, today?: ConfigType) {
  if (isRetired(one) || !one.expireDate) return
  const daysLeft = dayjs(one.expireDate).diff(dayjs(today).startOf('day'), 'day')
  if (daysLeft <= daysOfNotice) return daysLeft < 0 ? 'OVERDUE' : 'SOON'
}

/** `instanceNo` also finds names. */
type ToolQuery = Omit<ListQuery, 'keyword'> & { instanceNo?: string }

// "Me": what the user keeps himself. "Factory": what all stations keep, for the maker's service staff.

const tools = `${root}/tool-instances`

export const getToolInstanceListMe = get<ToolQuery, Page<ToolInstance>>(`${tools}/me`, paged)
/** Here `status` may also be an expiry. @open the parameters except `page` and `size` */
export const getToolInstanceListFactory = get<ToolQuery, Page<ToolInstance>>(`${tools}/factory`, paged)
export const getToolInstanceDetail = get<ById, ToolInstance>(`${tools}/{id}`, tool)
/** @open the whole operation */
export const updateStorageLocation = put<ById & { storageLocation: string }>(
  'api/tool/app/v1/updateStorageLocation',
  tool,
)

/** A requisition that the warehouse system has pushed. */
export interface ReceiveRecord {
  id: number
  outboundOrderNo: string
  receiveType: string
  keeper: string
  /** @extra The keeper's account, beside his name. */
  keeperAccount?: string
  outboundDate: string
  /** The names of all its tools, joined by "、". */
  toolName: string
  stationId: number
  stationName: string
  franchiseeName: string
  accessStatus: 'SUCCESS' | 'PARTIAL' | 'FAILED'
  delayMinutes: number
  warehouse: string
  warehouseOutUser: string
  warehouseOutUserAccount: string
  outId: string
  lineId: string
  /** @extra How often the push was tried again, if it had failed. */
  retryCount?: number
  pushTime: string
  receiveTime: string
  processTime?: string
  /** @extra Its tools with their numbers. Only one that was taken in has an `instanceNo`. */
  lines?: { toolName: string; materialCode: string; instanceNo?: string }[]
}

const requisitions = `${root}/iwms/receive-records`

/** @open the parameters except `page` and `size`, and the codes of `accessStatus` except `SUCCESS` */
export const getIwmsReceiveRecordsMe = get<ListQuery, Page<ReceiveRecord>>(`${requisitions}/me`, paged)
/** @open the parameters except `page` and `size`, and the codes of `accessStatus` except `SUCCESS` */
export const getIwmsReceiveRecordsFactory = get<ListQuery, Page<ReceiveRecord>>(
  `${requisitions}/factory`,
  paged,
)
