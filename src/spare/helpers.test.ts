/*
 * Checks the helpers for dates, dictionaries, forms, brackets and coordinates one by one. The
 * cases sit mostly at the edges: equal times, blanks, zeros and nested brackets.
 */
import { expect, it, vi } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import {
  createDefaultForm,
  extractBracketContent,
  filterDict,
  GdTransBMapMap,
  getCommonDate,
  getCommonTomorrowDate,
  getCommonTomorrowTime,
  getJudgmentTime,
  requiredValid,
} from './helpers'

it('tells today and the time a day later, over the end of a year', () => {
  // The clock stands at 23:05:09 on 31 December, so one day more changes the day, the month and
  // the year at once.
  vi.useFakeTimers({ now: new Date(2024, 11, 31, 23, 5, 9) })
  expect([getCommonDate(), getCommonTomorrowDate(), getCommonTomorrowTime()]).toEqual([
    '2024-12-31',
    '2025-01-01',
    '2025-01-01 23:05:09',
  ])
})

// The kind only picks whom the toast blames: the first two rows have the same times. Equal times
// are in order, even when written with different separators, and an empty start gives no answer.
it.each([
  ['greater', '2024-05-02 10:00', '2024-05-01 10:00', false, '开始时间不能大于结束时间'],
  ['less', '2024-05-02 10:00', '2024-05-01 10:00', false, '结束时间不能小于开始时间'],
  ['greater', '2024-05-02 10:00', '2024/05/02 10:00', true, undefined],
  ['less', '2024-05-02 09:59', '2024-05-02 10:00', true, undefined],
  ['greater', '', '2024-05-01 10:00', undefined, undefined],
])('judges "%s" from %s to %s as %s', (kind, start, end, answer, message) => {
  expect(getJudgmentTime(kind, start, end)).toBe(answer)
  // The rows share this toast, so a row that expects undefined needs the one before it to be gone.
  expect(shownToast.value?.message).toBe(message)
})

it('finds the text of a code', () => {
  const entries = [
    { dicCode: '1', dicValue: '新车' },
    { dicCode: '2', dicValue: '二手车' },
  ]
  expect(filterDict('2', entries)).toBe('二手车')
  expect(filterDict(2, entries)).toBeUndefined()
})

it('fills a form with the given values, else the defaults, else nothing', () => {
  const fields = [
    { key: 'type', showKey: 'typeName', defaultValue: 1 },
    { key: 'count', defaultValue: 5 },
    { key: 'remark' },
  ]
  expect(createDefaultForm(fields, {})).toEqual({ type: 1, typeName: '', count: 5, remark: '' })
  // The blank type falls back to its default 1, but the count 0 is a real value and beats the
  // default 5. The key other is dropped, since only the fields' keys are kept.
  expect(createDefaultForm(fields, { type: ' ', typeName: '新车', count: 0, other: 'x' })).toEqual({
    type: 1,
    typeName: '新车',
    count: 0,
    remark: '',
  })
})

it('finds what stands in brackets', () => {
  expect(extractBracketContent('a(1) b(2)')).toEqual(['1', '2'])
  expect(extractBracketContent('a(1) b(2)', 'round', true)).toEqual(['(1)', '(2)'])
  // The pattern allows no bracket inside a match, so none can begin at the outer one.
  expect(extractBracketContent('(outer (inner))')).toEqual(['inner'])
  expect(extractBracketContent('[x] {y} (z)', 'square')).toEqual(['x'])
  expect(extractBracketContent('[x] {y} (z)', 'curly')).toEqual(['y'])
  expect(extractBracketContent('none')).toEqual([])
})

it('requires more than blanks', () => {
  expect(['a', 1, true].every(requiredValid)).toBe(true)
  // An empty list is truthy, but its text is "", so it fails at the trim like the blanks.
  expect([0, '', '  ', null, undefined, []].some(requiredValid)).toBe(false)
})

it('turns a point of a Chinese map into one of the server, and leaves a missing one alone', () => {
  const { lng, lat } = GdTransBMapMap(116.404, 39.915)
  // With 5 digits, closeTo accepts a difference below 0.000005 degrees.
  expect([lng, lat]).toEqual([expect.closeTo(116.41037, 5), expect.closeTo(39.921337, 5)])
  // Zero stands for a missing coordinate. Converted like the others, it would become a small
  // offset that looks like a real place.
  expect(GdTransBMapMap(0, 0)).toEqual({ lat: 0, lng: 0 })
})
