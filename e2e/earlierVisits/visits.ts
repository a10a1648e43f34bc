import type { VisitOperations } from '@/api/visits'
import type { Ask } from '@e2e/support'

/** The demo's offline visit of this version and status. The oldest visits have no version. */
export const earlierVisit = (api: VisitOperations, status: number, version?: number) => async (ask: Ask) => {
  const { data } = await ask(api.visitList, { pageNum: 1, pageSize: 200 })
  const rows = data.list.filter(one => one.version === version && one.visitType === 1)
  const visits = await Promise.all(rows.map(({ id }) => ask(api.getVisitDetails, { id })))
  return { id: rows[visits.findIndex(one => one.status === status)].id }
}
