import { post } from './operation'

/** For the statistics of how the app is used. */
export interface UsageEvent {
  accountId: number
  eventTime: string
  version: string
  platform: string
  eventType: string
  eventId?: string
  pageUrl: string
}

export const uploadUsageEvents = post<UsageEvent[]>('api/customer/mgmt/v1/frontend/track/upload', {
  neverAsks: true,
})
