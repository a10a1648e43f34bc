import { expect, test, vi } from 'vitest'
import { tenantReplacementApi } from '@/api/tenantMarketing/crm'
import LocateRow from '@/kit/places/LocateRow.vue'
import { mountPage } from '@/testing/page'
import { setClock } from '@server/core/clock'
import { breakDown, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import ReplacementPage from './index.vue'

test('the place of a missed end is chosen from where the visit began', async () => {
  setClock('2030-03-15 10:00') // nobody applies for a visit of last month
  await signInAs(tenantCast.officer)
  const [{ id: visitId }] = await tenantReplacementApi.getVisitBukaList()
  breakDown(/bukaDetails/) // the visit's number could be that of another application
  const page = await mountPage(ReplacementPage, { visitId: String(visitId) })
  const row = await vi.waitUntil(() => page.findAllComponents(LocateRow)[0])
  const { area } = tenantVisits.visits.get(visitId)!.startAddress!
  expect([row.props('code'), row.props('names')]).toEqual([String(area), ''])
})
