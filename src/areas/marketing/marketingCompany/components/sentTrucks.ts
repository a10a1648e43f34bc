import { stored } from '@/device/storage'

/** Trucks that have just been sent: the list takes their ticks away. */
export const sentTrucks = stored<string[]>('sentTrucks', { until: 'restart' })
