import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { isRefusal, messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { useLostOrderStore } from './store'

/**
 * For a page that sends a lost-order report before its own save. A report without an answer goes out again with the
 * next save, a refused one doesn't.
 */
export function useLostOrderReports() {
  const store = useLostOrderStore()
  let unsent: LostOrderReport[] = []
  let failure = ''

  /** Sends what waits. A failure doesn't stop the page's own save. */
  async function sendLostOrders() {
    const waiting = store.isSetModalParams ? [...unsent, store.params as LostOrderReport] : unsent
    if (unsent.length) failure = ''
    unsent = []
    for (const report of waiting)
      try {
        await store.saveLostOrder(report)
      } catch (error) {
        if (!isRefusal(error)) unsent.push(report)
        failure = messageOf(error, '网络超时')
      }
  }

  /** Shows why a report failed, after the toast of the page's own save. */
  function tellLostOrders() {
    toast(failure)
    failure = ''
  }

  return { sendLostOrders, tellLostOrders }
}
