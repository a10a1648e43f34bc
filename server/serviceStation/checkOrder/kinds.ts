import type { CheckCost, CheckMaterial, CheckTaskDetail } from '@/api/serviceStation/checkOrder'
import type { Hold } from '../stock'

export interface Check extends Pick<
  CheckTaskDetail,
  | 'taskCode'
  | 'status'
  | 'busiCategory'
  | 'vin'
  | 'customerId'
  | 'createTime'
  | 'isStart'
  | 'deliveryCheckFlag'
  | 'issueRecords'
  | 'otherRecords'
  | 'remark'
  | 'rejectedReason'
  | 'abnormalType'
  | 'suggestRemark'
  | 'accountManager'
  | 'accountManagerTel'
  | 'truckAddress'
  | 'deliveryAddress'
  | 'plannedDeliveryDate'
> {
  /** Members' ids. */
  creatorId: number
  examinerId?: number
  /** The organisation that has handed the repair on to this station, and may still read the check. */
  handedOnById?: number
  /** The time at which the check last came to another person, if not at its creation. */
  handedOn?: string
  serviceMethod?: number
  location?: string
  approvalId?: number
  materials: Omit<CheckMaterial, 'materialNo' | 'materialName'>[]
  costs: CheckCost[]
  borrowIds: number[]
  /** The stores and borrow orders of the used parts, which are kept for the check while its result is in approval. */
  holds?: Hold[]
}
