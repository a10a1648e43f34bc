/*
 * Checks the marker list and the small rules around it: how sites at one point are spread, which
 * markers the map shows, which scale fits an outline, and how a text of contacts is cut into
 * pieces. The cases are plain points and names, so each expected value can be worked out by hand.
 */
import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { handleSpecialist } from './entries'
import { addOffsetToDuplicates, markerOf, scaleOf, shownMarkers } from './markers'

const at = (longitude: number, latitude = 30) => ({ longitude, latitude })

test('sites at one point are spread', () =>
  expect(addOffsetToDuplicates([at(120), at(120), at(121), at(120)]).map(one => one.longitude)).toEqual([
    120, 120.0002, 121, 120.0004,
  ]))

// The far customers come first in the list, so taking the first 50 before testing the distance
// would show none of the near ones. The station lies outside the view and still shows.
test('fifty customers of a kind show, those near the view; other markers all', () => {
  const all = [
    ...range(60).map(id => markerOf('benchmark', id, '远', at(110))),
    ...range(60).map(id => markerOf('benchmark', id, '近', at(120))),
    markerOf('station', 1, '站', at(110)),
  ]
  const view = { center: at(120), southWest: at(119, 29), northEast: at(121, 31), zoom: 8 }
  expect(
    shownMarkers(all, '', view)
      .map(one => one.name)
      .join(''),
  ).toBe(`站${'近'.repeat(50)}`)
  expect(shownMarkers(all, 'station', view)).toHaveLength(1)
})

// One degree of latitude is about 111 km: 5° is 556 km and gives 6, and 0.3° is 33 km and gives
// 10. The last point is 11 m away, below the smallest reach, and gives 17.
test.each([
  [[], 3.5],
  [[at(120, 35)], 6],
  [[at(120, 30.1), at(120, 30.3)], 10],
  [[at(120, 30.0003)], 19],
  [[at(120, 30.0001)], 17],
])('the outline %j has the scale %d', (points, scale) => expect(scaleOf(at(120), [points])).toBe(scale))

test.each([
  ['甲（13800138000）、乙13900139000', ['甲', '☎13800138000', '、乙', '☎13900139000']],
  ['138001380001', ['☎13800138000', '1']],
  ['12800138000', ['12800138000']],
  ['', []],
])('the contacts in "%s"', (text, pieces) =>
  expect(handleSpecialist(text).map(one => (one.tap ? '☎' : '') + one.text)).toEqual(pieces),
)
