import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { useDistribution } from './useDistribution'

const planFor = (leads: number) =>
  useDistribution(
    () => range(leads).map(String),
    () => [1, 2, 3],
  )

test.each([
  [7, [3, 2, 2]],
  [2, [1, 1, 0]],
  [375, [125, 125, 125]],
])('%i leads are split evenly', (leads, counts) => {
  const plan = planFor(leads)
  plan.selectAll(true)
  plan.average()
  expect([1, 2, 3].map(plan.countOf)).toEqual(counts)
  expect(plan.complaint()).toBeUndefined()
})

test('leads go out in the order of both lists, and an unticked person keeps none', () => {
  const plan = planFor(3)
  ;[3, 2, 2].forEach(plan.add)
  plan.selectRadio(2, false)
  expect(plan.complaint()).toBe('线索还未分配完，请分配完线索')
  ;[1, 1, 1].forEach(plan.add)
  expect(shownToast.value?.message).toBe('已无更多线索分配')
  expect(plan.shares()).toEqual([
    { salesmanId: 1, ids: ['0', '1'] },
    { salesmanId: 3, ids: ['2'] },
  ])
})

test('a single lead goes to the first who is ticked, and nobody gets more than 99 by hand', () => {
  const single = planFor(1)
  single.selectRadio(2, true)
  single.selectRadio(1, true)
  expect(single.shares()).toEqual([{ salesmanId: 2, ids: ['0'] }])
  const many = planFor(120)
  range(100).forEach(() => many.add(1))
  expect([many.countOf(1), shownToast.value?.message]).toEqual([99, '最多分配99条'])
})
