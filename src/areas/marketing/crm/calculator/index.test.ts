import { expect, it, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { deductPolicyAmount } from './deal'
import Calculator from './index.vue'

it.each([
  [10_000, 8000, '2000'],
  [10_000.5, 8000.25, '2000.25'],
  [1, 0.3333, '0.67'],
  [1, undefined, '--'],
])('deducts from %d to %s', (feePolicyAmount, policyAmount, shown) =>
  expect(deductPolicyAmount({ feePolicyAmount, policyAmount })).toBe(shown),
)

it('drops the answer for a deal that has changed since', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Calculator)
  await (await vi.waitFor(() => page.get('#reward-amount'))).setValue('520000')
  intercept(() => page.get('#reward-count').setValue('3'))
  await page.get('.action-bar button').trigger('click')
  await vi.waitFor(() => expect(page.get<HTMLInputElement>('#reward-count').element.value).toBe('3'))
  await vi.waitFor(() => expect(page.find('.van-button--loading').exists()).toBe(false))
  expect(page.text()).not.toContain('8000')
})
