import type { MarketingRole } from '@/api/login'

/** The names of each marketing role, the main one first. */
export const badges: Record<MarketingRole, string[]> = {
  NONE: [],
  SALER: ['销售顾问'],
  OWNER: ['店长'],
  OWNERPLUS: ['店长', '销售顾问'],
}
