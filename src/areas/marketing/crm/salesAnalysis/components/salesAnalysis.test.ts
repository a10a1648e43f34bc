import { expect, test } from 'vitest'
import { trendOption } from './charts'
import { labelOf, provincesOf, regionParams, wholeCountry, windowAround, withCompany } from './filters'

const rows = [
  { date: '2025-12', type: 'a', saleNum: 1 },
  { date: '2025-12', type: 'p', saleNum: 2 },
  { date: '2026-12', type: 'a', saleNum: 3 },
  { date: '2026-12', type: 'v', saleNum: 4 },
]

test('values keep to their whole dates, whichever are missing', () => {
  const { xAxis, yAxis, series } = trendOption(rows)
  expect(xAxis.data).toEqual(['12', '12'])
  expect(series.map(one => one.data)).toEqual([
    [1, 3],
    [0, 4],
    [2, 0],
    [3, 7],
  ])
  expect([yAxis[0].max, trendOption([]).yAxis[0].max]).toEqual([4, 1])
})

test.each([
  [{ v: false }, [3, 3]],
  [{ a: false, v: false, p: false }, []],
])('with the legend at %j the total is %j', (shown, total) => {
  expect(trendOption(rows, shown).series[3].data).toEqual(total)
})

test('a company brings its provinces, and the whole country leaves them on offer', () => {
  const tree = [
    {
      id: 1,
      name: '华东',
      children: [
        { id: 2, name: '浙江' },
        { id: 3, name: '江苏' },
      ],
    },
  ]
  const east = { ...withCompany(wholeCountry(), { deptId: 1, name: '华东' }), deptIds: ['3', '2'] }
  expect([labelOf(provincesOf(east, tree), east.deptIds), regionParams(east)]).toEqual([
    '江苏+1',
    { companyId: 1, deptId: '3,2' },
  ])

  const country = withCompany(east, { name: '全国' })
  expect([provincesOf(country, tree), regionParams(country)]).toEqual([provincesOf(east, tree), {}])
  // The branch was chosen before the list of branches has loaded.
  expect(provincesOf(east, [])).toEqual([{ id: '0', name: '省区' }])
})

test('a window has seven days or months', () => {
  expect(Object.values(windowAround('2025-03-10', 'day'))).toEqual(['2025-03-04', '2025-03-10'])
  expect(Object.values(windowAround('2025-03-10', 'month'))).toEqual(['2024-09', '2025-03'])
})
