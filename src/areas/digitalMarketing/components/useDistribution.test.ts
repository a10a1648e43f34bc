import { range } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { getEmployee } from '@/api/digitalMarketing/leads'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leads } from '@server/digitalMarketing/records'
import { intercept, signInAs } from '@server/testing'
import Distribution from './distribution.vue'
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

test('when not all can be handed out, a message that stays says how many went', async () => {
  await signInAs(cast.provinceManager)
  const [first, second] = (await getEmployee({ phoneOrName: '' })).employeeList
  const allClueId = leads
    .all()
    .slice(0, 3)
    .map(one => String(one.id))
  const closed = vi.fn()
  const page = await mountPage(
    defineComponent(() => () => h(Distribution, { allClueId, show: true, 'onUpdate:show': closed })),
  )
  intercept((url, { body }) =>
    url.includes('assign/clue') && String(body).includes(String(second.accountId))
      ? Response.json({ code: 400, message: '线索已被分配' }, { status: 400 })
      : undefined,
  )
  for (const { name } of [first, second])
    await page
      .findAll('[role=checkbox]')
      .find(one => one.text().includes(name))!
      .trigger('click')
  await page.tap('平均分配')
  await page.tap('确认')
  await vi.waitFor(() => expect(page.text()).toContain('已分配2条，其余1条未分配：线索已被分配'))
  expect(closed).toHaveBeenCalledWith(false)
})
