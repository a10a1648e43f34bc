import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { isRefusal, messageOf } from '@/api/operation'
import { keepAnswered } from '@/request/repeats'
import { useLostOrderStore } from '@/store/modules/lostOrder'

/**
 * For a page whose save is preceded by a lost-order report. One that hasn't reached the server goes out again with
 * the page's next save; one that it has refused doesn't.
 */
export function useLostOrderReports() {
  const store = useLostOrderStore()
  let unsent: LostOrderReport[] = []

  /** Sends what waits. A failure doesn't stop the page's own save: it is the answer, to be shown last. */
  async function sendLostOrders() {
    const waiting = store.isSetModalParams ? [...unsent, store.params as LostOrderReport] : unsent
    unsent = []
    let failure = ''
    for (const report of waiting)
      await store.saveLostOrder(report).then(keepAnswered, error => {
        if (!isRefusal(error)) unsent.push(report)
        failure = messageOf(error, '网络超时')
      })
    return failure
  }

  return { sendLostOrders }
}
