import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { getTimezone } from '@/utils/timeZones'
import { internationalVisits as market } from './international'

test.each(['UTC-5', 'UTC+5:30'])(
  'the next visit’s time is sent on the clock of a visit in %s, and comes back as it was picked',
  timeZone => {
    const picked = dayjs('2027-03-01T12:00:00Z').format('YYYY-MM-DD HH:mm:ss')
    const visit = { ...market.defaults(), timeZone, nextVisitTime: picked }
    const { nextVisitTime } = market.saveFields!(visit)
    expect(nextVisitTime).toBe(timeZone === 'UTC-5' ? '2027-03-01 07:00:00' : '2027-03-01 17:30:00')

    const loaded = { ...visit, nextVisitTime: nextVisitTime! }
    market.afterLoad!(loaded)
    expect(loaded.nextVisitTime).toBe(picked)
  },
)

test('the first step names the zone of the phone, wherever it was planned, and the next one that of the visit', () => {
  const visit = { ...market.defaults(), visitType: 1, timeZone: 'UTC-5' }
  expect(getTimezone()).not.toBe(visit.timeZone)
  expect(market.saveFields!({ ...visit, status: 0 })).toMatchObject({
    departAddress: { timezone: getTimezone() },
  })
  expect(market.saveFields!({ ...visit, status: 1 })).toMatchObject({ startAddress: { timezone: 'UTC-5' } })
})

test('a plan keeps its instant when the phone comes to another zone before the next step, and takes a new time there', () => {
  const planVisitTime = '2027-03-01T02:00:00.000Z'
  const visit = { ...market.defaults(), planVisitTime }
  const sent = () => new Date(market.saveFields!(visit).planVisitTime!).toISOString()
  market.afterLoad!(visit)
  const zone = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-600)
  onTestFinished(() => zone.mockRestore())
  expect(sent()).toBe(planVisitTime)
  visit.planAddress.actTime = '2027-03-02 12:00:00'
  expect(sent()).toBe('2027-03-02T02:00:00.000Z')
})
