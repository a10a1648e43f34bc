import { defineStore } from 'pinia'
import { saveLostOrder, saveLostOrder2, type LostOrderReport } from '@/api/marketing/lostOrders'
import { EventBus } from '@/runtime/emitter'

/**
 * A lost-order report on its way. A page that needs one before its own save sets `isModalRoute` and `callback`,
 * and opens the form. The form sends nothing then: it leaves the report here, and calls back. The next page that
 * saves sends the report first. All this stands ready, but no page needs one yet.
 */
export const useLostOrderStore = defineStore('lostOrder', {
  state: () => ({
    isModalRoute: false,
    params: {} as Partial<LostOrderReport>,
    /** `params` waits to be sent. */
    isSetModalParams: false,
    callback: undefined as (() => void) | undefined,
  }),
  actions: {
    /** Afterwards no report waits, whether or not the server took this one. */
    send(operation: typeof saveLostOrder, report: LostOrderReport) {
      this.isSetModalParams = false
      this.params = {}
      return operation(report)
    },
    saveLostOrder(report: LostOrderReport) {
      return this.send(saveLostOrder, report)
    },
    /** Asks for a change of a report that has passed. */
    saveLostOrder2(report: LostOrderReport) {
      return this.send(saveLostOrder2, report)
    },
  },
})

EventBus.on('memberLeft', () => useLostOrderStore().$reset())
