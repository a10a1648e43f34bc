import type { RentalRecord } from '@/api/marketing/rentHouse'
import { stored } from '@/device/storage'

/** The record that was last opened from the list. */
export const rentHouseDetail = stored<RentalRecord>('rentHouseDetail', { until: 'switchOrg' })
