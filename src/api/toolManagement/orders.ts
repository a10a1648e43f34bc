import { get, post, put, type Page } from '@/api/operation'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import type { MaterialOption } from './configs'
import { paged, root, tool, type ById, type ListQuery } from './service'

// `…Me` lists an engineer's own orders, `…Factory` those of all stations.

/** The states that hand-overs and scrap orders share. Each has one more: passed. */
export type OrderStatus = 'CREATED' | 'IN_REVIEW' | 'REJECTED' | 'ABANDONED'

export const handoverTypes = ['调岗', '离职', '临时移交']

export interface HandoverForm {
  stationId?: number
  fromKeeper: string
  fromEmployeeNo: string
  toKeeper: string
  toEmployeeNo: string
  toPhone: string
  handoverType: string
  planHandoverDate: string
  reason: string
  remark: string
  items: { instanceNo: string; photoUrls: string[] }[]
}

export interface HandoverLine extends MaterialOption {
  id: number
  instanceNo: string
  checkStatus?: string
  lineResult?: string
  abnormalDesc?: string
}

export interface HandoverOrder extends Omit<HandoverForm, 'items'> {
  id: number
  orderNo: string
  stationName: string
  franchiseeName: string
  status: OrderStatus | 'COMPLETED'
  actualCompleteDate?: string
  totalAmount: number
  createTime: string
  /** The approval's id. */
  wfxOrderNo?: string
  items: HandoverLine[]
}

/** What keeps a hand-over from being submitted. */
export const handoverChecks = (form: {
  toKeeper: string
  handoverType: string
  items: readonly unknown[]
}): Check[] => [
  [!form.toKeeper, '请选择被交接人'],
  [!handoverTypes.includes(form.handoverType), '请选择交接类型', '交接原因'],
  [!form.items.length, '请选择交接工具'],
]

const handovers = `${root}/handover/orders`

/**
 * The hand-overs from the engineer, and those to him.
 * @open the parameters except `page` and `size`, and the codes of `status`
 */
export const getHandoverOrdersMe = get<ListQuery, Page<HandoverOrder>>(`${handovers}/me`, paged)
/** @open the parameters except `page` and `size`, and the codes of `status` */
export const getHandoverOrdersFactory = get<ListQuery, Page<HandoverOrder>>(`${handovers}/factory`, paged)
/** @open the codes of `status`, and the field with the tools */
export const getHandoverOrderDetail = get<ById, HandoverOrder>(`${handovers}/{id}`, tool)
export const saveHandoverOrderDraft = post<HandoverForm, number>(`${handovers}/create`, tool)
export const createAndSubmitHandoverOrder = post<HandoverForm, number>(`${handovers}/submit`, tool)
export const submitHandoverOrder = put<ById>(`${handovers}/{id}/submit`, tool)
export const abandonHandoverOrder = put<ById>(`${handovers}/{id}/abandon`, tool)

export type ScrapType = 'EXPIRE_SCRAP' | 'DAMAGE_SCRAP'

export interface ScrapForm extends Partial<MaterialOption> {
  stationId: string
  instanceNo: string
  scrapType?: ScrapType
  /** "1年3月" */
  usedDuration: string
  scrapReason: string
  attachments?: { attachUrlList: string[] }[]
}

export interface ScrapOrder
  extends MaterialOption, Pick<ScrapForm, 'instanceNo' | 'scrapReason' | 'attachments'> {
  id: number
  orderNo: string
  stationId: number
  scrapType: ScrapType
  status: OrderStatus | 'WRITTEN_OFF'
  quantity: number
  totalAmount: number
  usedMonths: number
  applicant: string
  responsiblePerson: string
  createTime: string
  /** The number that people read. */
  wfxOrderNo?: string
  auditFlowId?: number
}

type Checked = Pick<ScrapForm, 'instanceNo' | 'scrapType' | 'scrapReason' | 'attachments'>

export const needsScenePhoto = (scrapType?: ScrapType) => scrapType === 'DAMAGE_SCRAP'

/** What keeps a scrap order from being saved. */
export const scrapDraftChecks = ({ instanceNo, scrapType }: Checked): Check[] => [
  [isEmpty(instanceNo), '请输入工具实例编码'],
  [!scrapType, '请选择报废类型'],
]

/** What keeps it from being submitted. */
export function scrapChecks(form: Checked): Check[] {
  const hasPhoto = form.attachments?.some(one => one.attachUrlList.length)
  return [
    ...scrapDraftChecks(form),
    [isEmpty(form.scrapReason), '请输入报废原因'],
    [needsScenePhoto(form.scrapType) && !hasPhoto, '损坏报废需上传现场照片'],
  ]
}

const scraps = `${root}/scrap/orders`

/** @open the parameters except `page` and `size` */
export const getScrapOrdersMe = get<ListQuery, Page<ScrapOrder>>(`${scraps}/me`, paged)
/** @open the parameters except `page` and `size` */
export const getScrapOrdersFactory = get<ListQuery, Page<ScrapOrder>>(`${scraps}/factory`, paged)
/** Answers with the new order's id. */
export const createScrapOrder = post<ScrapForm, number>(scraps, tool)
export const submitScrapOrder = put<ById>(`${scraps}/{id}/submit`, tool)
export const abandonScrapOrder = put<ById>(`${scraps}/{id}/abandon`, tool)

/** What an engineer pays for a tool that he has lost or damaged. The factory approves it, then he confirms it. */
export interface CompensationOrder {
  id: number
  /** @extra Its number, among the facts. */
  orderNo?: string
  status: 'PENDING_APPROVAL' | 'PENDING_CONFIRM' | 'COMPLETED' | 'ENDED'
  toolName: string
  instanceNo: string
  triggerScene: string
  diffNo: string
  abnormalDesc: string
  responsiblePerson: string
  stationId: number
  stationName: string
  franchiseeName: string
  compensationAmount: number
  createTime: string
  approver?: string
  approveTime?: string
  confirmTime?: string
}

const compensations = `${root}/compensation/orders`

/** @open the parameters except `page` and `size`, the codes of `status`, and the fields with the approval */
export const getCompensationOrdersMe = get<ListQuery, Page<CompensationOrder>>(`${compensations}/me`, paged)
/** @open the parameters except `page` and `size`, the codes of `status`, and the fields with the approval */
export const getCompensationOrdersFactory = get<ListQuery, Page<CompensationOrder>>(
  `${compensations}/factory`,
  paged,
)
/** @open the parameters */
export const approveCompensationOrder = put<ById>(`${compensations}/{id}/approve`, tool)
/** @open the parameters */
export const confirmCompensationOrder = put<ById>(`${compensations}/{id}/responsible-confirm`, tool)
