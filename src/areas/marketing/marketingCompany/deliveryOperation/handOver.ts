import type { ReleaseRow } from '@/api/marketing/deliveryOperation'
import { stored } from '@/device/storage'

/** The trucks that are to get new sign-off sheets. */
export const selectList = stored<ReleaseRow[]>('selectList', { until: 'signOut' })
