import type { RentalRecord } from '@/api/marketing/rentHouse'
import { handOver } from '@/kit/page/handOver'

/** The record that was last opened from the list. */
export const rentHouseDetail = handOver<RentalRecord>('rentHouseDetail')
