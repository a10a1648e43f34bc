import { expect, test } from 'vitest'
import { clustersOf } from './clusters'

test.each([
  ['neighbours on both sides of a square’s edge are one', [39, 41], [[39, 41]]],
  ['so are those around zero', [1, -1], [[1, -1]]],
  [
    'a chain breaks where the first is out of reach',
    [0, 30, 60, 90],
    [
      [0, 30],
      [60, 90],
    ],
  ],
  ['what is far apart stays alone', [0, 40, 200], [[0], [40], [200]]],
])('%s', (_, xs, clusters) => {
  expect(clustersOf(xs, x => ({ x, y: 0 }), 40)).toEqual(clusters)
})
