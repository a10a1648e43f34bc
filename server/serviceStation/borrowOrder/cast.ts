import { at, cast, orgs } from '@server/core/cast'
import { loanDays } from './kinds'

// Seeds, tests and stories name demo orders by this table, so it loads nothing of the back-end.

export const demoBorrowers = [
  cast.serviceAdvisor,
  cast.engineer,
  cast.socialEngineer,
  cast.stationManager,
  at(cast.stationManager, orgs.socialStation),
]

/** The demo orders, each with its status, its age in days, and its quantities by part. */
export const demoBorrowings = {
  settled: ['settled', 60, { 9: 2 }],
  overdue: ['lent', loanDays + 10, { 4: 3, 6: 2 }],
  lent: ['lent', 4, { 2: 4, 3: 6, 7: 5 }],
  withdrawn: ['withdrawn', 3, { 11: 2 }],
  waiting: ['inApproval', 1, { 10: 1, 12: 1 }],
  draft: ['draft', 0, { 1: 2, 5: 1 }],
} as const
export type DemoBorrowing = keyof typeof demoBorrowings

export const demoBorrowId = (name: DemoBorrowing, { memberId } = cast.serviceAdvisor) =>
  10 * (1 + demoBorrowers.findIndex(one => one.memberId === memberId)) +
  Object.keys(demoBorrowings).indexOf(name)
