import { handOver } from '@/kit/page/handOver'

/** Trucks that have just been sent: the list takes their ticks away. */
export const sentTrucks = handOver<string[]>('sentTrucks')
