import { defineStore } from 'pinia'
import type { CallCriteria, Expert } from '@/api/serviceStation/remoteSupport'
import { stored, type Stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { onShow } from '@/runtime/lifecycle'
import { keptByPage } from '@/utils/results'

type CallOrder = Partial<
  Record<'orderNo' | 'type' | 'extCode3' | 'productGroupCode' | 'faultDescription' | 'truckVin', string>
>

/** The service order that a call concerns. */
export const calledOrder = stored<CallOrder>('remoteSupportOrder', { until: 'switchOrg' })

/** Why an expert is called. A call to another expert has the same reason. */
export const callCriteria = stored<CallCriteria>('remoteSupportCriteria', { until: 'switchOrg' })

/** What a page was opened with. It keeps that while the user looks at other orders. */
const openedWith = <Value>(name: string, handed: Stored<Value>) =>
  keptByPage<Value>(name) ?? keptByPage(name, handed.get())

export function useCalledOrder() {
  const order = openedWith('calledOrder', calledOrder)
  onShow(() => calledOrder.set(order))
  return order
}
export const useCallCriteria = () => openedWith('callCriteria', callCriteria)

/** What the pages of the remote support share. */
export const useSupper = defineStore('supper', {
  state: () => ({
    /** The experts of the chosen department, and the names from the top down to it. */
    enpextList: [] as Expert[],
    enpextOrganization: [] as string[],
    /** When the current call began, or 0. */
    callSince: 0,
  }),
})

EventBus.on('memberLeft', () => useSupper().$reset())
