import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { daysBetween, slotOf, ticketIn } from './tickets'

test.each([
  [
    '{"channel":"travel","info":{"id":7,"currentVisitCode":"a","manual":"true"}}',
    { id: '7', currentVisitCode: 'a' },
  ],
  ['{"channel":"shop","info":{"id":"travel"}}', undefined],
  ['{"channel":"travel","info":{"id":".."}}', undefined],
  ['{"channel":"travel"}', undefined],
  ['travel agency', undefined],
])('the code %s is the ticket %o', (text, ticket) => expect(ticketIn(text)).toEqual(ticket))

test('a slot runs past midnight', () =>
  expect(slotOf({ visitTime: '2026-05-01 23:30', session: 60 })).toBe('2026-05-01 23:30-00:30'))

test('near days have words, others their weekday', () => {
  const days = daysBetween('2026-04-28', '2026-05-04', dayjs('2026-05-01 15:00'))
  expect(days.map(one => one.day).join()).toBe('周二,前天,昨天,今天,明天,后天,周一')
})
