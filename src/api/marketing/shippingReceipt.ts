import { post, type Paging } from '@/api/operation'

const base = 'api/customer/app/v1'

/** "1" are shipments without a receipt, and "-1" looks for such a shipment. */
export type ReceiptStatus = '1' | '4' | '2' | '3' | '5' | '6' | '-1'
export const shortestLookUp = 7

interface Truck {
  truckVin: string
}
interface Signer {
  individualId: number
  individualName: string
}

export interface SignerParty {
  contractRole: number
  contractRoleName: string
  signPartyName: string
  /** 2: a person, who signs himself. */
  customerCategory: number
  signerCandidates: Signer[]
  /** 2: certified on the seal platform. */
  authenticationStatus: number
  authenticationStatusName: string
  signer?: Signer
  sendTime?: string
}

export const mustChooseSigner = ({ customerCategory, signerCandidates }: SignerParty) =>
  customerCategory !== 2 && signerCandidates.length > 1

export interface ServiceEngineer {
  id: number
  name: string
  domainAccount?: string
}

export interface NewReceipt {
  contractId: number
  /** 1: delivered, 2: fetched by the buyer. */
  deliveType: number
  receiptVinDTOS: Truck[]
  actualReceiptDate: string
  /** 1: electronic, 2: on paper. */
  sealType: number
  remark?: string
  serviceEngineer?: ServiceEngineer
  attachments?: { url: string; fileName?: string }[]
  contractSignatureRecordDTOList?: SignerParty[]
}

/** What the form and the server refuse alike. */
export function complaintAbout(receipt: NewReceipt) {
  const { sealType, contractSignatureRecordDTOList: parties = [] } = receipt
  if (!receipt.receiptVinDTOS.length) return '请选择车辆'
  if (!receipt.actualReceiptDate) return '请选择签收日期'
  if (![1, 2].includes(sealType)) return '请选择签收单类型'
  if (sealType === 2 && !receipt.attachments?.length) return '请上传附件'
  if (sealType === 1 && !parties.length) return '未获取到签署方信息，请重新加载'
  for (const party of sealType === 1 ? parties : []) {
    if (party.authenticationStatus !== 2) return `${party.contractRoleName}需要完成电子签平台客户认证`
    if (party.contractRole === 1 && mustChooseSigner(party) && !party.signer)
      return `请选择${party.contractRoleName}的签章员`
  }
  if (receipt.deliveType === 1 && !receipt.serviceEngineer) return '请选择预验收服务工程师'
}

/** What a shipment and its receipt both tell. */
export interface ReceiptFacts extends Partial<NewReceipt> {
  contractNumber?: string
  buyer?: string
  departureDate?: string
  deliveryNumber?: number | string
  createTime?: string
  signStatusName?: string
  contractStatusName?: string
}

export interface SignOffReceipt extends ReceiptFacts {
  id: number
  contractId: number
  creatorName?: string
  responsiblePerson?: string
  /** The user's own, not one that he only reads. */
  canChange: boolean
  auditStatus?: number | string
  auditFlowId?: number
  currentAuditUserName?: string
  /** In the approval tabs the facts stand here. */
  confirmTruckSignDTO?: ReceiptFacts & { dtos?: Truck[] }
}

export const queryReceiptList = post<
  { receiptStatus: ReceiptStatus; contractNumber?: string; vinOrContractNumber?: string } & Paging,
  { list: SignOffReceipt[]; total: number }
>(`${base}/queryReceiptList`)

type OfReceipt = { id: number | string }
export const queryReceiptDetail = post<OfReceipt, { data?: SignOffReceipt }>(`${base}/queryReceiptDetail`)
export const queryAuditReceiptDetail = post<OfReceipt, { data?: SignOffReceipt }>(
  `${base}/queryAuditReceiptDetail`,
)
export const getOperateLog = post<
  { busiId?: string; auditFlowId?: string; busiType: 'ORDER_TRUCK_SIGN_CONFIRM' } & Paging,
  { list: { operTypeDesc: string; userName: string; time: string; comment: string }[] }
>(`${base}/getOperateLog`)

export const getReceiptSignerParty = post<{ contractId: number }, { data?: SignerParty[] }>(
  `${base}/getReceiptSignerParty`,
)
export const queryServiceEngineerList = post<Paging, { data: { list: ServiceEngineer[] } }>(
  `${base}/queryServiceEngineerList`,
)
export const createReceipt = post<NewReceipt>(`${base}/createReceipt`)

export const remindReceipt = post<number[]>(`${base}/remindReceipt`)
export const revokeReceipt = post<number[]>(`${base}/revokeReceipt`)
export const getWithdrawNew = post<{ auditId: number }>(`${base}/getWithdrawNew`)
/** `downUrl` is the address in Base64. */
export const previewReceipt = post<OfReceipt, { data: { downUrl: string } }>(`${base}/previewReceipt`)

/** Positions are in GCJ-02. */
export interface ShippedTruck {
  id: number
  truckVin: string
  orderNo: string
  orderStatusName: string
  contractNumber: string
  buyer: string
  destination: string
  /** 3: it has arrived. */
  deliveryStatus: number
  deliveryStatusName: string
  deliveryWayName: string
  signTime?: string
  lastLocation?: string
  lastLocationTime?: string
  lastLatitude?: number
  lastLongitude?: number
  deliveryDuration: string
  actPlanDeliverDate: string
}

/** `list` names the trucks: their VINs, joined by commas. */
export const queryContractTransport = post<
  { list: string },
  {
    data?: {
      contractNumber: string
      buyer: string
      actPlanDeliverDateStr?: string
      num?: number
      list?: ShippedTruck[]
    }
  }
>(`${base}/queryContractTransport`)

export const queryTruckTrack = post<
  { id: number | string },
  ShippedTruck & { track: { longitude: number; latitude: number }[] }
>(`${base}/queryTruckTrack`)
