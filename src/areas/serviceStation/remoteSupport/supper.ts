import { defineStore } from 'pinia'
import type { CallCriteria, Expert } from '@/api/serviceStation/remoteSupport'
import { stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'

type CallOrder = Partial<
  Record<'orderNo' | 'type' | 'extCode3' | 'productGroupCode' | 'faultDescription' | 'truckVin', string>
>

/** The service order that a call concerns. */
export const calledOrder = stored<CallOrder>('remoteSupportOrder', { until: 'switchOrg' })

/** Why an expert is called. A call to another expert has the same reason. */
export const callCriteria = stored<CallCriteria>('remoteSupportCriteria', { until: 'switchOrg' })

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
