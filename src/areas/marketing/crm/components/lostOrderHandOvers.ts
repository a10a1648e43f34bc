import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { stored } from '@/device/storage'

/** A lost-order report of a plan review. The review hands it to the form, and the form hands it back. */
export const planReviewDetails = stored<LostOrderReport>('planReviewDetails', { until: 'switchOrg' })
export const lostOrdersDetails = stored<LostOrderReport>('lostOrdersDetails', { until: 'restart' })
