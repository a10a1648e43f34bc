import { internationalVisitApi } from '@/api/gcustomer/visits'
import type { VisitListRow, VisitQuery } from '@/api/visits'
import type { Ask } from '@e2e/support'

/** The first listed visit that fits. */
export async function aVisit(
  ask: Ask,
  query: Partial<VisitQuery>,
  fits: (row: VisitListRow) => boolean = () => true,
) {
  const { data } = await ask(internationalVisitApi.visitList, { ...query, pageNum: 1, pageSize: 50 })
  return { id: data.list.find(fits)!.id }
}

export const underWay = (ask: Ask, visitType = 1) =>
  aVisit(ask, { status: 2 }, one => one.visitType === visitType)
export const returning = (ask: Ask) => aVisit(ask, {}, one => one.hasEndTrip === 0)
