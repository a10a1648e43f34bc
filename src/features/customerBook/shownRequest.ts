import type { CustomerAuditRecord } from '@/api/customerBook'
import { handOver } from '@/kit/page/handOver'

/** The request that the list hands to its details. */
export const shownRequest = handOver<CustomerAuditRecord['busiData']>('busiData')
