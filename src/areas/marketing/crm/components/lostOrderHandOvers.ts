import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { stored } from '@/device/storage'

/** A report that a plan review keeps unsent: on its way to the form, and back. */
export const planReviewDetails = stored<LostOrderReport>('planReviewDetails', { until: 'switchOrg' })
export const lostOrdersDetails = stored<LostOrderReport>('lostOrdersDetails', { until: 'restart' })
