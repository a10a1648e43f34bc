import { defineStore } from 'pinia'
import type { CallCriteria, Expert } from '@/api/serviceStation/remoteSupport'
import { stored, type Stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { onShow } from '@/runtime/lifecycle'
import { keptByPage } from '@/utils/results'

type CallOrder = Partial<
  Record<'orderNo' | 'type' | 'extCode3' | 'productGroupCode' | 'faultDescription' | 'truckVin', string>
>

/**
 * The service order that a call concerns. A video call takes memory, for which the phone may end the app: the next call
 * is about the same order.
 */
export const calledOrder = stored<CallOrder>('remoteSupportOrder', { until: 'switchOrg' })

/** Why an expert is called, for the pages that lead to another one. */
export const callCriteria = stored<CallCriteria>('remoteSupportCriteria', { until: 'switchOrg' })

// The pages that offer calls stay about their order, though their user has looked at another one since.

const own = <Value>(name: string, handed: Stored<Value>) =>
  keptByPage<Value>(name) ?? keptByPage(name, handed.get())

export function useCalledOrder() {
  const order = own('calledOrder', calledOrder)
  onShow(() => calledOrder.set(order))
  return order
}
export const useCallCriteria = () => own('callCriteria', callCriteria)

/** What else the pages of the remote support hand to each other. */
export const useSupper = defineStore('supper', {
  state: () => ({
    /** The experts of the chosen department, and the names from the top down to it. */
    enpextList: [] as Expert[],
    enpextOrganization: [] as string[],
    /** When the call that is under way began. */
    callSince: 0,
  }),
})

EventBus.on('memberLeft', () => useSupper().$reset())
