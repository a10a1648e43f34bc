import type { LostOrderReport } from '@/api/marketing/lostOrders'
import { handOver } from '@/kit/page/handOver'

/** A lost-order report of a plan review. The review hands it to the form, and the form hands it back. */
export const planReviewDetails = handOver<LostOrderReport>('planReviewDetails')
export const lostOrdersDetails = handOver<LostOrderReport>('lostOrdersDetails')
