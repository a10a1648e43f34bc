/*
 * Describes an application as the server stores it: the content a salesperson fills in, together
 * with its owner, status, approval, cost and feedback.
 */
import type {
  BasicInfo,
  InspectionFeedback,
  InspectionLists,
  inspectionStatuses,
} from '@/api/marketing/returnToCompanyInspection'
import type { CodeOf } from '@/utils/codes'

export interface Application extends InspectionLists {
  inspectionNo: string
  ownerId: number
  status: CodeOf<typeof inspectionStatuses>
  createTime: string
  basicInfo: BasicInfo
  approvalId?: number
  actualCost?: number
  feedback?: InspectionFeedback
  /** The time at which the feedback was given. */
  toldAt?: string
}
