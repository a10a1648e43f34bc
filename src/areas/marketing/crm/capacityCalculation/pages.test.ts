import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { costCalcPageList } from '@/api/marketing/capacityCalculation'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { formatterPositiveInteger, formatterPositiveInteger2, formatterPositiveNumbers } from './planForm'
import PlansComparison from './plansComparison.vue'
import Setting from './setting.vue'

it.each([
  [formatterPositiveNumbers, '12a.5b6', '12.56'],
  [formatterPositiveNumbers, '.1.2.34', '1.23'],
  [formatterPositiveInteger, '0', ''],
  [formatterPositiveInteger2, '0.5', '0'],
])('formats what is typed (%#)', (formatter, typed, shown) => {
  expect(formatter(typed)).toBe(shown)
})

it('brings hidden rows back after a plan was dropped', async () => {
  await signInAs(cast.salesperson)
  const { list } = await costCalcPageList({ pageNum: 1, pageSize: 3 })
  const page = await mountPage(PlansComparison, { ids: list.map(({ id }) => id).join(',') })
  await vi.waitFor(() => expect(page.text()).toContain('挂车单价'))
  await page.get('[role=checkbox]').trigger('click')
  await page.get('[aria-label^=移除]').trigger('click')
  expect(page.text()).not.toContain('挂车单价')
  await page.get('[role=checkbox]').trigger('click')
  expect(page.text()).toContain('挂车单价')
  await page.get('[aria-label^=移除]').trigger('click')
  expect(page.text()).toContain('最少保留两个对比项')
})

it('offers no saving of settings that failed to load', async () => {
  await signInAs(cast.salesperson)
  intercept(() => new Response('{}', { status: 500 }))
  const page = await mountPage(Setting)
  await flushPromises()
  await vi.waitFor(() => expect(page.text()).toContain('网络超时'))
  expect(page.text()).not.toContain('保存')
})
