import { expect, test, vi } from 'vitest'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { signInAs } from '@server/testing'
import PlanList from './index.vue'

test.each([
  [20, true],
  [26, false],
])('on the %ith the list says when a plan can be added: %s', async (day, isSaid) => {
  setClock(`2026-12-${day} 10:00`)
  await signInAs(cast.salesperson)
  const page = await mountPage(PlanList)
  await expect.poll(() => page.text().includes('25号起可新增次月计划')).toBe(isSaid)
  expect(page.findAll('button').some(one => one.text() === '新增')).toBe(!isSaid)
})

test('whoever plans January in December finds the new plan in the list that he comes back to', async () => {
  vi.setSystemTime('2026-12-26 10:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(PlanList)
  await page.shows('2026年')
  await page.tap('新增')
  const { visitMonth } = testRouter.currentRoute.value.query
  expect(visitMonth).toContain('2027-01')
  expect(page.texts('button')).toContain('2027年')
})
