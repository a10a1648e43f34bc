/*
 * Supplies the queries with which the tour opens the trip pages; both management pages share one
 * that reads its ids from the calendar of a fixed day.
 */
import type { Ask } from '@e2e/support/backend'
import { tour } from '@e2e/tour/examples'
import { initTripCalendar } from '@/api/office/trip'
import { cast } from '@server/core/cast'

async function aMatter(ask: Ask) {
  const { id: calendarId, workMattersDTOList } = await ask(initTripCalendar, { submitDate: '2026-12-15' })
  // Takes the day's first matter, so that day must hold at least one or this line throws.
  const [{ id, matterTypeId }] = workMattersDTOList
  return { id, calendarId, matterTypeId }
}

export default tour('/office/trip', cast.salesperson, {
  'management/create': { query: aMatter },
  'management/detail': { query: aMatter },
  'plan/customerList': { query: { type: 'CUSTOMER_VISIT' } },
})
