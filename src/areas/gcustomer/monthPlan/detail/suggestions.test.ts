import { expect, test } from 'vitest'
import { suggestionsFor } from './suggestions'

const targets = (month: string, visits: number[]) =>
  visits.map(visitFrequencyNum => ({ buyMonth: `${month}-01 00:00:00`, visitFrequencyNum }))

test.each([
  [[3, 3], [4], []],
  [[0, 0, 0, 0, 0], [], []],
  [[1, 1], [], ['偏少']],
  [[1, 1, 1, 1, 1, 1], [], ['偏多']],
  [[2, 2], [3, 3], ['7月需求的目标客户拜访计划次数占比过少']],
  [[], [1, 1, 1], ['无7月需求', '占比过少']],
])('visits of %j in the month and %j later', (due, later, advice) => {
  expect(suggestionsFor([...targets('2026-07', due), ...targets('2026-08', later)], '2026-07')).toEqual(
    advice.map(text => expect.stringContaining(text)),
  )
})
