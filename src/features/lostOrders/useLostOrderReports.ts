import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { useLostOrderStore } from './store'

/** For a page that sends a waiting lost-order report before its own save. */
export function useLostOrderReports() {
  const store = useLostOrderStore()
  let failure = ''

  /** Sends the report. A failure doesn't stop the page's own save. */
  async function sendLostOrders() {
    if (!store.isSetModalParams) return
    try {
      await store.saveLostOrder(store.params as LostOrderReport)
    } catch (error) {
      failure = messageOf(error, '网络超时')
    }
  }

  /** Shows why the report failed, after the toast of the page's own save. */
  function tellLostOrders() {
    toast(failure)
    failure = ''
  }

  return { sendLostOrders, tellLostOrders }
}
