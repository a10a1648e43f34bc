import { ok200, post, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'

/** Five stars, or a satisfied and a dissatisfied face. */
export const raiseTypes = { stars: 1, faces: 2 } as const
export type RaiseType = CodeOf<typeof raiseTypes>
/** The values of the faces. Those of the stars are 1 to 5. */
export const faces = { dissatisfied: 6, satisfied: 7 }

export interface RaiseSubItem {
  id: number
  name: string
  type: RaiseType
  sort: number
  weight: number
}

/** What a customer is asked to evaluate. */
export interface RaiseConfig {
  id: number
  name: string
  code: string
  type: RaiseType
  weight: number
  /** Above 0: with labels. */
  enableGroup: number
  groupId: number
  /** Above 0: with sub-items. */
  enableSubItem: number
  subItemList: RaiseSubItem[]
}

export interface RaiseLabel {
  id: number
  name: string
  code: string
  sort: number
}

export interface RaiseLabelGroup {
  name: string
  code: string
  positiveLabelList: RaiseLabel[]
  negativeLabelList: RaiseLabel[]
}

export interface RaiseRecord {
  busiNo?: string
  busiType: string
  vin: string
  vinList: (string | undefined)[]
  userId: ''
  customerName?: string
  phone?: string
  personInChargeName?: string
  personInChargePhone?: string | number
  itemName?: string
  itemCode?: string
  type?: RaiseType
  weight?: number
  evaluationSource: string
  /** One of `faces`, or 1 to 5 stars. */
  evaluationValue: string
  labelList: object[]
  itemList: object[]
}

export const getRaiseConfig = post<{ code: string }, { data?: RaiseConfig }>(
  'api/svcdesk/app/v1/getRaiseConfig',
)
export const labelByGroup = post<{ groupId: number }, { data?: RaiseLabelGroup }>(
  'api/svcdesk/app/v1/labelByGroup',
)
export const submitRaise = post<RaiseRecord>('api/svcdesk/app/v1/submitRaise', ok200)

/** A solved one waits for its reporter's word. */
export const feedbackStates = { open: 1, solved: 2, closed: 3, evaluated: 4 } as const
export type FeedbackStatus = CodeOf<typeof feedbackStates>

/** What a user has told the customer service centre. */
export interface FeedbackOrder {
  id: number
  code: string
  status: FeedbackStatus
  content: string
  commitTime: string
}

export interface IssueType {
  id: number
  /** Missing on the first of two levels. */
  parentId?: number
  name: string
}

export interface Attachment {
  imageUrlList: string[]
  videoUrlList: string[]
}

export interface FeedbackText {
  customerName: string
  customerPhone: string
  content: string
  attachment: Attachment
}

export interface Feedback extends FeedbackText {
  issueTypeId: number
  /** Where it comes from: this app. */
  terminalId: 1
  systemCode: 'zedmo'
}

export const feedbackChecks = (text: Omit<FeedbackText, 'attachment'>): [boolean, string][] => [
  [!text.customerName.trim(), '联系人不能为空'],
  [!text.customerPhone.trim(), '联系电话不能为空'],
  [!text.content.trim(), '内容不能为空'],
]

export const longestEvaluation = 100

export interface Evaluation {
  issueId: number
  content: string
  /** From 0 to 5. */
  value: { attitude: number; technique: number; timeliness: number }
  attachment: Attachment
}

export type Pictures = { imageList: { id: number; url: string }[] }

export interface FeedbackSolutionRecord {
  id: number
  content: string
  replierName: string
  replyTime: string
  attachment?: Pictures
}

export interface DelayCloseRecord {
  delayCloseTime: string
  content: string
  accountName: string
  createTime: string
  statusDes: string
  approvalAccountName?: string
  approvalContent?: string
  attachment?: Pictures
}

export interface FeedbackDetail extends FeedbackOrder, FeedbackText {
  issueTypeId: number
  solutions: FeedbackSolutionRecord[]
  /** What else has been written, by either side. */
  messages: FeedbackSolutionRecord[]
  delays: DelayCloseRecord[]
  evaluation?: Omit<Evaluation, 'issueId'>
}

/** `status` "" or 0: all. */
export const getFeedBackList = post<{ status: FeedbackStatus | 0 | '' } & Paging, { list?: FeedbackOrder[] }>(
  'api/svcdesk/app/v1/getFeedBackList',
)
export const getIssueTypeList = post<
  { systemCode: 'zedmo'; status: 'N02501' } & Paging,
  { list: IssueType[] }
>('api/svcdesk/app/v1/getIssueTypeList')
export const feedbackAdd = post<Feedback>('api/svcdesk/app/v1/feedbackAdd')
export const getOrderDetail = post<{ id: number }, FeedbackDetail>('api/svcdesk/app/v1/getOrderDetail')
export const feedbackReply = post<FeedbackText & { issueId: number }>('api/svcdesk/app/v1/feedbackReply')
export const feedbackConfirm = post<{ id: number }>('api/svcdesk/app/v1/feedbackConfirm')
export const feedbackEvaluate = post<Evaluation>('api/svcdesk/app/v1/feedbackEvaluate')

/** How a member of the exclusive service stands with the trucks in their care. */
export interface ExclusiveStatistics {
  /** Return visits: due today, not yet made, made, and all. */
  todayToVisitNum: number
  noVisitNum: number
  alreadyVisitNum: number
  totalVisitNum: number
  serviceTruckNum: number
  /** Customers' requests that wait. */
  pendingNum: number
}

export const statisticsInfo = post<void, Partial<ExclusiveStatistics> | undefined>(
  'api/svcdesk/app/v1/statisticsInfo',
)
