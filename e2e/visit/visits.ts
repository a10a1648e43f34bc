/*
 * Finds a visit by query and test for the stories and the tour.
 */
import { salesVisitApi } from '@/api/marketing/visits'
import type { VisitListRow, VisitQuery } from '@/api/visits'
import type { Ask } from '@e2e/support'

/** The first of somebody's listed visits that fits. */
export async function aVisit(
  ask: Ask,
  query: Partial<VisitQuery>,
  fits: (row: VisitListRow) => boolean = () => true,
) {
  // The query is spread last, so it can replace the paging too. If none of the rows fits, the
  // result is undefined despite the type.
  const { data } = await ask(salesVisitApi.visitList, { pageNum: 1, pageSize: 100, ...query })
  return data.list.find(fits)!
}
