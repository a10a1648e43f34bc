import type { CustomerAuditRecord } from '@/api/customerBook'
import { stored } from '@/device/storage'

/** The request that the list hands to its details. */
export const shownRequest = stored<CustomerAuditRecord['busiData']>('busiData', { until: 'switchOrg' })
