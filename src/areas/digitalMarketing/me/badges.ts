import type { MarketingRole } from '@/api/login'

/** What a marketing role is called, the main name first. */
export const badges: Record<MarketingRole, string[]> = {
  NONE: [],
  SALER: ['销售顾问'],
  OWNER: ['店长'],
  OWNERPLUS: ['店长', '销售顾问'],
}
