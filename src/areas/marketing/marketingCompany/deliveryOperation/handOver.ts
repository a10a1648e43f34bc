import type { ReleaseRow } from '@/api/marketing/deliveryOperation'
import { handOver } from '@/kit/page/handOver'

/** The trucks that are to get new sign-off sheets. */
export const selectList = handOver<ReleaseRow[]>('selectList')
