import { expect, test } from 'vitest'
import { scoreTrend } from './charts'
import { typesOfCell, typesText } from './filters'
import { largeAmount } from './reportHandler'

test.each([
  [2, 1, '7', 'A银'],
  [1, 4, '4,5,6', 'A金+2'],
  [5, 2, '2,5,8,11,14', 'V钻+4'],
  [5, 4, '', '全部'],
])('the cell in row %i and column %i stands for the types "%s"', (row, column, codes, text) => {
  expect([typesOfCell(row, column), typesText(codes)]).toEqual([codes, text])
})

test.each([
  [100_000_000, '1.00亿元'],
  [99_999_999, '10000.00万元'],
  [56_789, '5.68万元'],
  [0, '0.00万元'],
  [undefined, '-'],
])('%s yuan are %s', (yuan, text) => expect(largeAmount(yuan)).toBe(text))

test("a region's scores stand at their own dates, hidden, after the average", () => {
  const entries = [
    { deptName: '华东', date: '2024-03-15', score: 70 },
    { deptName: '全国平均', date: '2024-03-15', score: 90 },
    { deptName: '全国平均', date: '2024-03-09', score: 80 },
  ]
  expect(scoreTrend(entries, { hasRegions: true })).toMatchObject({
    xAxis: { data: ['3.9', '3.15'] },
    legend: { selected: { 全国平均: true, 华东: false } },
    series: [{ data: [80, 90] }, { data: [null, 70] }],
  })
  expect(scoreTrend(entries, {}).series).toHaveLength(1)
})

test('months stand in the order of their numbers', () => {
  const entries = ['10月', '9月'].map(date => ({ deptName: '全国平均', date, score: 1 }))
  expect(scoreTrend(entries, { byDay: false }).xAxis.data).toEqual(['9月', '10月'])
})
