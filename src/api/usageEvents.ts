import type { UsageEvent } from '@/utils/usageEvent'
import { post } from './operation'

export const uploadUsageEvents = post<UsageEvent[]>('api/customer/mgmt/v1/frontend/track/upload')
