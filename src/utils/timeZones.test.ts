/*
 * Checks conversions between zones, the reading of instants on the local clock, the errors for bad
 * input and the name of the phone's zone.
 */
import { expect, test, vi } from 'vitest'
import { convertZoneTime, getTimezone } from './timeZones'

// In the first row, the clock goes back by 480 + 330 minutes, which is 13:30 hours, to the day
// before. In the last, 1500 loses a whole day and means UTC+1.
test.each([
  ['UTC+8', 'UTC-5:30', '2025-02-28 20:00:00'],
  [480, ' utc +8 ', '2025-03-01 09:30:00'],
  ['8', 'GMT+14', '2025-03-01 15:30:00'],
  [1500, '+05:45', '2025-03-01 14:15:00'],
])('converts half past nine from %s to %s', (from, to, text) => {
  expect(convertZoneTime('2025-03-01 09:30:00', from, to)).toBe(text)
})

test('reads an instant on the local clock, and writes any pattern', () => {
  // Months count from 0, so this is 1 March.
  const instant = new Date(2025, 2, 1, 9, 30)
  for (const time of [instant, instant.getTime(), instant.toISOString()])
    expect(convertZoneTime(time, 'UTC+8', 'UTC+7', 'YYYY年MM月DD日 HH:mm A')).toBe('2025年03月01日 08:30 A')
})

test('shifts the written time across a clock change of the phone', () => {
  const change = Date.UTC(2025, 2, 30, 1)
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockImplementation(function (this: Date) {
    return this.getTime() < change ? -60 : -120
  })
  expect(convertZoneTime(change - 30 * 60_000, 'UTC+1', 'UTC+8')).toBe('2025-03-30 08:30:00')
  // The phone's own clock skips 02:30 that night, but the result may still show it, as the
  // calculation runs in UTC.
  expect(convertZoneTime('2025-03-30 09:30:00', 'UTC+8', 'UTC+1')).toBe('2025-03-30 02:30:00')
})

test.each([
  ['明天', 'UTC+8', '输入时间格式无效'],
  ['2025-03-01', 'UTC+8:5', '请传入如 "UTC+8"'],
  ['2025-03-01', '', '请传入如 "UTC+8"'],
  ['2025-03-01', 'UTC+15', '时区偏移超出范围'],
  ['2025-03-01', 'UTC-12:30', '时区偏移超出范围'],
  ['2025-03-01', undefined, '请传入字符串'],
])('refuses %s in %s', (time, zone, message) => {
  expect(() => convertZoneTime(time, 'UTC+8', zone)).toThrow(message)
})

test.each([
  [-480, 'UTC+8'],
  [-345, 'UTC+5:45'],
  [210, 'UTC-3:30'],
  [0, 'UTC+0'],
])('names the zone of a phone %i minutes behind UTC', (offset, text) => {
  // `getTimezoneOffset` is positive west of UTC, hence the opposite sign in the name.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(offset)
  expect(getTimezone(0)).toBe(text)
})
