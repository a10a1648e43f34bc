import { expect, test } from 'vitest'
import { formatNum, getMonthList, getQuery } from './reportHandler'

test('a missing figure is a dash, and 0 a figure', () => {
  expect([0, '', null, undefined, '12'].map(formatNum)).toEqual([0, '-', '-', '-', '12'])
})

test('only filled fields are sent', () => {
  expect(getQuery({ level: 0, keyword: '', month: null, own: false, type: 'A' })).toEqual({
    level: 0,
    type: 'A',
  })
})

test.each([
  ['2024-12-01', ['2024年12月', '2025年01月', '2025年02月'], [12, 1, 2]],
  ['2024-12-31 10:00:00', ['2024年12月', '2025年01月', '2025年02月'], [12, 1, 2]],
])('the months from %s on', (date, names, codes) => {
  const [all, ...months] = getMonthList(date)
  expect(all).toEqual({ name: '全部', code: '' })
  expect(months.map(({ name }) => name)).toEqual(names)
  expect(months.map(({ code }) => code)).toEqual(codes)
})
