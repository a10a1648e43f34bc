import { expect, test } from 'vitest'
import { talkQueryOf } from './talkQuery'

test.each([
  [{ followStatus: 10 }, 20],
  [{ followStatus: 75 }, 70],
  [{ followStatus: 80, visitType: 1 }, 100],
  [{ followStatus: 80, visitType: 2 }, 110],
])('%o gets the scripts of %i', (lead, followStatus) => {
  expect(talkQueryOf({ id: '7', name: '马建国', ...lead }, false)).toEqual({
    followStatus,
    clueId: '7',
    customerName: '马建国',
  })
})
