import { stored } from '@/device/storage'

/** What these ticked trucks were chosen for is done. */
export const sentTrucks = stored<string[]>('sentTrucks', { until: 'restart' })
