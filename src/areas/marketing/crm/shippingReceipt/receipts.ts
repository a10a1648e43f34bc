import {
  previewReceipt,
  type ReceiptFacts,
  type ReceiptStatus,
  type SignOffReceipt,
} from '@/api/marketing/shippingReceipt'
import { messageOf } from '@/api/operation'
import { previewAttachment } from '@/areas/marketing/crm/components/attachments'
import { decodeBase64 } from '@/device/base64'
import { useSubmit } from '@/kit/form/useSubmit'
import { usePage } from '@/runtime/usePage'
import { openDocument } from '@/services/preview'
import { codes } from '@/utils/codes'

export const tabsList: { name: string; value: ReceiptStatus }[] = [
  { name: '待签收', value: '1' },
  { name: '待审核', value: '4' },
  { name: '电子签章中', value: '2' },
  { name: '电子已签章', value: '3' },
  { name: '纸质已审核', value: '5' },
  { name: '纸质已回司', value: '6' },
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
  [1, '配送', 'blue'],
  [2, '自提', 'teal'],
])

export const isApprovalTab = (status = '') => ['4', '5', '6'].includes(status)
export const isSealTab = (status = '') => ['2', '3'].includes(status)

/** What a row tells, with its VINs. The approval tabs wrap the receipt as it was submitted. */
export function factsOf(row: SignOffReceipt, status?: string): ReceiptFacts & { vins: string[] } {
  const { confirmTruckSignDTO: submitted = {} } = row
  const [facts, trucks = []] = isApprovalTab(status) ? [submitted, submitted.dtos] : [row, row.receiptVinDTOS]
  return { ...facts, vins: trucks.map(one => one.truckVin) }
}

export const typeName = ({ sealType }: ReceiptFacts) => (sealType === 1 ? '电子单' : '纸质单')

/** These pages tell outcomes in a dialog. */
export function useTelling() {
  const { modal } = usePage()
  return (content: string) => modal({ content, confirmText: '我知道了', showCancel: false })
}

export function useReceiptPreview() {
  const { submit } = useSubmit()
  const tell = useTelling()
  return {
    previewPdf: (id: number | string) =>
      submit({
        loading: '加载中...',
        send: () => previewReceipt({ id }),
        failed: error => tell(messageOf(error, '获取预览地址失败')),
        next: ({ data }) =>
          openDocument(new TextDecoder().decode(decodeBase64(data.downUrl)), '车辆签收单.pdf'),
      }),
    previewAttach({ attachments }: ReceiptFacts) {
      const url = attachments?.[0]?.url
      return url ? previewAttachment(url) : tell('暂无附件')
    },
  }
}
