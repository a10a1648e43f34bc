/*
 * Checks the grading at the edges of the cut points, where a score equal to a cut already has the
 * better grade. Missing scores and unknown indicators must give an empty grade, not the worst one.
 */
import { expect, test } from 'vitest'
import { itemScoreColor, scoreToColor, scoreToLevel, scoreToObj, type Indicator } from './grades'

// An example: 19.6 for `processV4` misses 25.5, 24 and 19.8 but reaches 13.5. Three misses lead to
// the fourth grade, 合格.
test.each([
  [85, 'total', 0, '卓越'],
  [84.99, 'total', 0, '优秀'],
  ['45', 'total', 0, '合格'],
  [44.9, 'total', 0, '不合格'],
  [14, 'diligence', 0, '优秀'],
  [14, 'diligence', 2, '卓越'],
  [13.5, 'diligence', 2, '良好'],
  [9.9, 'targetCustomerEnergyRateScore', 0, '良好'],
  [3.9, 'workTagCountScore', 0, '合格'],
  [0.01, 'orderCountScore', 0, '合格'],
  [0, 'orderCountScore', 0, '不合格'],
  [19.6, 'processV4', 0, '合格'],
  ['', 'plan', 0, '不合格'],
  [null, 'total', 0, ''],
  [50, 'unknown', 0, ''],
])('%j as %s, with %i holidays, is graded "%s"', (score, key, holidays, text) => {
  expect(scoreToObj(score, key as Indicator, holidays).text).toBe(text)
})

// Unreadable text such as "many" counts as 0 for the level, while an empty score has no level but
// still gets a colour.
test.each([
  ['', '', '#D8218C', '#333333'],
  [null, '', '#D8218C', '#333333'],
  ['many', '不合格', '#fe0000', '#fe0000'],
  [44.99, '不合格', '#fe0000', '#fe0000'],
  [45, '合格', '#ffc000', '#ffc000'],
  ['80', '优秀', '#0000fe', '#00e500'],
  [85, '卓越', '#D8218C', '#00e500'],
])('%j has the level "%s" in %s, and as an item %s', (score, level, color, itemColor) => {
  expect([scoreToLevel(score).text, scoreToColor(score), itemScoreColor(score)]).toEqual([
    level,
    color,
    itemColor,
  ])
})
