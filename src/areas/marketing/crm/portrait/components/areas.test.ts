import { expect, test } from 'vitest'
import { calculatePercentage, gradeRules, pieChartOption } from './areas'

test.each([
  [0, '#0000fe'],
  [1, '#ff00ff'],
])('with %i holidays at work the best diligence is painted %s', (holidayVisitDayCount, color) => {
  const [, ring] = pieChartOption({ diligenceScore: 14, resultScore: 0, holidayVisitDayCount }).series
  expect(ring.data.map(one => [one.value, one.itemStyle.color])).toEqual([
    [20, undefined],
    [15, undefined],
    [15, color],
    [50, '#fe0000'],
  ])
})

test('the rules name only the grades that can be reached', () => {
  expect(gradeRules('workTagCountScore')).toBe('卓越≥4分，合格≥3分，不合格<3分')
  expect(gradeRules('diligence')).toBe(
    '卓越≥14分且节假日有拜访，优秀≥14分，良好≥13分，合格≥11分，不合格<11分',
  )
})

test.each([
  [0, 5, 0],
  [5, 0, 0],
  [1, 3, 33.3],
  [1, 2, 50],
  [1, 16, 6.3],
])('%j of %j are %d percent', (part, whole, percent) => {
  expect(calculatePercentage(part, whole)).toBe(percent)
})
