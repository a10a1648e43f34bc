import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { isRefusal, messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { useLostOrderStore } from './store'

/**
 * For a page whose save is preceded by a lost-order report. One that hasn't reached the server goes out again with
 * the page's next save; one that it has refused doesn't.
 */
export function useLostOrderReports() {
  const store = useLostOrderStore()
  let unsent: LostOrderReport[] = []
  let failure = ''

  /** Sends what waits. A failure doesn't stop the page's own save. */
  async function sendLostOrders() {
    const waiting = store.isSetModalParams ? [...unsent, store.params as LostOrderReport] : unsent
    if (unsent.length) failure = '' // of what goes out again now
    unsent = []
    for (const report of waiting)
      try {
        await store.saveLostOrder(report)
      } catch (error) {
        if (!isRefusal(error)) unsent.push(report)
        failure = messageOf(error, '网络超时')
      }
  }

  /** Shows that failure, if any: once the page's own save has gone well, and after its word. */
  function tellLostOrders() {
    toast(failure)
    failure = ''
  }

  return { sendLostOrders, tellLostOrders }
}
