import type { CustomerAuditRecord } from '@/api/customerBook'
import { stored } from '@/device/storage'

/** What the list of requests leaves for the details of one. */
export const shownRequest = stored<CustomerAuditRecord['busiData']>('busiData', { until: 'switchOrg' })
