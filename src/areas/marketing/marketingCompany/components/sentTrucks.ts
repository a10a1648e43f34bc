import { stored } from '@/device/storage'

/** What the ticked trucks were chosen for is done. */
export const sentTrucks = stored<object>('sentTrucks', { until: 'restart' })
