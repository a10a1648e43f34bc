import {
  deliveTypes,
  previewReceipt,
  receiptStatuses,
  sealTypes,
  type ReceiptFacts,
  type ReceiptStatus,
  type SignOffReceipt,
} from '@/api/marketing/shippingReceipt'
import { messageOf } from '@/api/operation'
import { previewAttachment } from '@/areas/marketing/crm/components/attachments'
import { decodeBase64 } from '@/device/base64'
import { useSubmit } from '@/kit/form/useSubmit'
import { handOver } from '@/kit/page/handOver'
import { usePage } from '@/runtime/usePage'
import { openDocument } from '@/services/preview'
import { codes } from '@/utils/codes'

/** The shipment whose receipt is to be signed. */
export const signedShipment = handOver<SignOffReceipt>('pass-data')

export const tabsList: { name: string; value: ReceiptStatus }[] = [
  { name: '待签收', value: receiptStatuses.waiting },
  { name: '待审核', value: receiptStatuses.inApproval },
  { name: '电子签章中', value: receiptStatuses.sealing },
  { name: '电子已签章', value: receiptStatuses.sealed },
  { name: '纸质已审核', value: receiptStatuses.approvedOnPaper },
  { name: '纸质已回司', value: receiptStatuses.returnedOnPaper },
]

export const auditStates = codes([
  [1, '审批中', 'amber'],
  [2, '审批中-同意', 'amber'],
  [-1, '驳回', 'red'],
  [-3, '驳回', 'red'],
  [-2, '通过', 'green'],
  [-4, '撤回', 'grey'],
  [-99, '取消', 'grey'],
])
export const deliveryWays = codes([
  [deliveTypes.delivered, '配送', 'blue'],
  [deliveTypes.fetched, '自提', 'teal'],
])

const approvalTabs: string[] = [
  receiptStatuses.inApproval,
  receiptStatuses.approvedOnPaper,
  receiptStatuses.returnedOnPaper,
]
export const isApprovalTab = (status = '') => approvalTabs.includes(status)
export const isSealTab = (status = '') =>
  status === receiptStatuses.sealing || status === receiptStatuses.sealed

/** The facts of a row, with its VINs. In the approval tabs, a row contains the receipt as it was submitted. */
export function factsOf(row: SignOffReceipt, status?: string): ReceiptFacts & { vins: string[] } {
  const { confirmTruckSignDTO: submitted = {} } = row
  const [facts, trucks = []] = isApprovalTab(status) ? [submitted, submitted.dtos] : [row, row.receiptVinDTOS]
  return { ...facts, vins: trucks.map(one => one.truckVin) }
}

export const typeName = ({ sealType }: ReceiptFacts) =>
  sealType === sealTypes.electronic ? '电子单' : '纸质单'

/** Returns the function that tells an outcome: on these pages, in a dialog. */
export function useTelling() {
  const { modal } = usePage()
  return (content: string) => modal({ content, confirmText: '我知道了', showCancel: false })
}

export function useReceiptPreview() {
  const { submit } = useSubmit()
  const tell = useTelling()
  return {
    previewPdf: ({ id, contractNumber }: SignOffReceipt) =>
      submit({
        loading: '加载中...',
        send: () => previewReceipt({ id }),
        failed: error => tell(messageOf(error, '获取预览地址失败')),
        next: ({ data }) =>
          openDocument(
            new TextDecoder().decode(decodeBase64(data.downUrl)),
            `车辆签收单${contractNumber}.pdf`,
          ),
      }),
    previewAttach({ attachments }: ReceiptFacts) {
      const url = attachments?.[0]?.url
      return url ? previewAttachment(url) : tell('暂无附件')
    },
  }
}
