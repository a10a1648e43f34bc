import type { IntentionOrder } from '@/api/serviceStation/intention'
import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import type { Tone } from '@/runtime/pages'
import { usePage } from '@/runtime/usePage'
import { isMobileNumber } from '@/utils/phoneNumbers'

const tones: Record<number, Tone> = { 0: 'grey', 7: 'teal', 3: 'red' }
export const statusTag = ({ status, statusName }: IntentionOrder) => ({
  text: statusName,
  tone: tones[status] ?? 'amber',
})

export function callCustomer(number?: string) {
  if (!number) return toast('暂无电话号码')
  if (!isMobileNumber(number)) return toast('手机号不正确！')
  try {
    dial(number)
  } catch {
    toast('拨打失败')
  }
}

/** The ways from an order to the pages of its terminal sale. */
export function useSalePages() {
  const { open } = usePage()
  const channel = 'partOnline'
  return {
    convert: ({ id }: IntentionOrder) =>
      open('/serviceStation/terminalSales/create', { intentionOrderId: id || undefined, channel }),
    collect: ({ terminalSellOrderId: id, terminalSellOrderStatus }: IntentionOrder) =>
      terminalSellOrderStatus === 200
        ? open('/serviceStation/terminalSales/sureBuy', { id, channel })
        : open('/serviceStation/terminalSales/comfimPayWay', { orderId: id, channel }),
    show: ({ terminalSellOrderId: id }: IntentionOrder) =>
      open('/serviceStation/terminalSales/detail', { id, channel }),
    showInvoice: ({ terminalSellOrderId: id }: IntentionOrder) =>
      open('/serviceStation/terminalSales/showInvoice', { id, channel }),
  }
}
