/*
 * Tests the time in the market, and the option that `pieOf` builds for the result family. Weights
 * and colours are joined into one text, so a wrong field, cut point or ring shows up at once.
 */
import { expect, test } from 'vitest'
import { timeInMarket } from './person'
import { benchmarkPie, pieOf, profilePie } from './pies'

// The time of day must not add a day, and a start that is in the future, unreadable or missing
// gives an empty text.
test.each([
  ['2023年01月15日', '2025-03-20', '2年2月5天'],
  ['2023-03-10', '2025-06-20 10:00', '2年3月10天'],
  ['2025-05-20', '2025-06-20 09:00', '1月'],
  ['2025-06-20', '2025-06-20 09:00', ''],
  ['2026-07-01', '2025-06-20', ''],
  ['soon', '2025-06-20', ''],
  [undefined, '2025-06-20', ''],
])('from %s to %s somebody has been in the market for "%s"', (start, end, text) => {
  expect(timeInMarket(start, end)).toBe(text)
})

/**
 * The two market positions differ, so the colour of the fourth segment tells which field was read.
 * Items left out test missing scores.
 */
const scores = {
  resultScore: 40,
  deliverCountScore: 80,
  marketPositionScore1: 66,
  marketPositionTargetScore: 50,
}

// For role models, 40 misses only the first `resultV4` cut of 42.5, hence the blue disc. The
// profile keeps five segments although its company name would call for key-account rings.
test.each([
  [
    'a profile',
    profilePie,
    '快递事业部',
    '#E8543C',
    '20 #0000fe,15 #D8218C,15 #D8218C,25 #ffc000,25 #D8218C',
  ],
  ['a role model', benchmarkPie, '华东', '#0000fe', '20 #ff00ff,15 #fe0000,15 #fe0000,25 #0000fe,25 #fe0000'],
  [
    'a role model for key accounts',
    benchmarkPie,
    '快递事业部',
    '#0000fe',
    '40 #ff00ff,30 #fe0000,30 #fe0000',
  ],
])('the result pie of %s', (_, kind, companyName, discColor, segments) => {
  const [disc, ring] = pieOf(kind, 'result', { ...scores, companyName }, 330).option.series
  expect(disc.data[0].itemStyle.color).toBe(discColor)
  expect(ring.data.map(one => `${one.value} ${one.itemStyle.color}`).join()).toBe(segments)
  expect(ring.data[1].seriesName).toBe('0分')
})

test("a role model's letters shrink with the pie, but not below three fifths", () => {
  expect([400, 165].map(benchmarkPie.fontSizes)).toEqual([
    [18, 30, 14, 16],
    [11, 18, 8, 10],
  ])
})
