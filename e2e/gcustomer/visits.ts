import { internationalVisitApi } from '@/api/gcustomer/visits'
import { visitStatuses, type VisitListRow, type VisitQuery } from '@/api/visits'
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

/** A visit that has begun: the list also has those whose user is on his way, and those of earlier versions. */
export async function underWay(ask: Ask, visitType = 1) {
  const { data } = await ask(internationalVisitApi.visitList, { status: 2, pageNum: 1, pageSize: 50 })
  const visits = await Promise.all(
    data.list.map(({ id }) => ask(internationalVisitApi.newVisitDetail, { id })),
  )
  const begun = visits.filter(one => one.version === 3 && one.status === visitStatuses.started)
  return { id: begun.find(one => one.visitType === visitType)!.id! }
}

export const returning = (ask: Ask) => aVisit(ask, {}, one => one.hasEndTrip === 0)
