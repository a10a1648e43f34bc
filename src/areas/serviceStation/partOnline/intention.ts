/*
 * Holds what the pages around intention orders share: the status tag, the call to a customer, and
 * the ways into an order's terminal sale. `useSalePages` registers lifecycle hooks, so it has to
 * be called during a component's setup. A shared flag remembers that a sale page was opened, and
 * coming back then runs the caller's `returned`.
 */
import { onUnmounted } from 'vue'
import { intentionStatusNames, type IntentionOrder } from '@/api/serviceStation/intention'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import { onReturn } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { isMobileNumber } from '@/utils/phoneNumbers'

export const statusTag = ({ status, statusName }: IntentionOrder) => ({
  text: statusName,
  tone: intentionStatusNames.tone(status),
})

export function callCustomer(number?: string) {
  if (!number) return toast('暂无电话号码')
  if (!isMobileNumber(number)) return toast('手机号不正确！')
  // `dial` may throw, and the user then reads a message instead of meeting an uncaught error.
  try {
    dial(number)
  } catch {
    toast('拨打失败')
  }
}

/** Opens the pages of an order's terminal sale. These change the order, so `returned` runs when the user leaves them. */
export function useSalePages(returned: () => unknown) {
  const { open } = usePage()
  let isAtSale = false
  const moving = (go: (order: IntentionOrder) => unknown) => (order: IntentionOrder) => {
    isAtSale = true
    return go(order)
  }
  // Runs for a return as well as for an unmount. Clearing the flag keeps `returned` to one run per
  // visit, even when both happen.
  function comeBack() {
    if (isAtSale) returned()
    isAtSale = false
  }
  onReturn(comeBack)
  onUnmounted(comeBack)

  const channel = 'partOnline'
  return {
    convert: moving(({ id }) =>
      open('/serviceStation/terminalSales/create', { intentionOrderId: id || undefined, channel }),
    ),
    collect: moving(({ terminalSellOrderId: id, terminalSellOrderStatus }) =>
      terminalSellOrderStatus === saleStatus.saved
        ? open('/serviceStation/terminalSales/sureBuy', { id, channel })
        : open('/serviceStation/terminalSales/comfimPayWay', { orderId: id, channel }),
    ),
    show: moving(({ terminalSellOrderId: id }) =>
      open('/serviceStation/terminalSales/detail', { id, channel }),
    ),
    // Not wrapped in `moving`, so coming back from the invoice doesn't run `returned`.
    showInvoice: ({ terminalSellOrderId: id }: IntentionOrder) =>
      open('/serviceStation/terminalSales/showInvoice', { id, channel }),
  }
}
