import { expect, it, vi } from 'vitest'
import { getCalculation, getConfig } from '@/api/marketing/calculator'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { blankDeal, choose, deductPolicyAmount, preselected, requestOf } from './deal'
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

it('has the deal again after a restart, and still offers every choice', async () => {
  await signInAs(cast.salesperson)
  async function open() {
    const page = await mountPage(Calculator)
    const amount = await vi.waitFor(() => page.get<HTMLInputElement>('#reward-amount'))
    const modes = page.getComponent({ name: 'OptionSheet' })
    return { page, amount, modes, names: modes.props('options').map((one: any) => one.configName) }
  }
  const { amount, modes } = await open()
  await amount.setValue('520000')
  modes.vm.$emit('confirm', [modes.props('options')[1]])
  await endApp()
  const again = await open()
  expect(again.amount.element.value).toBe('520,000')
  expect(again.page.text()).toContain('经销')
  expect(again.names).toEqual(['直销', '经销'])
})

it('calculates for a model that a search has found in another category', async () => {
  await signInAs(cast.salesperson)
  const config = await getConfig()
  const form = { ...blankDeal(), chosen: preselected(config), netPrice: '700,000' }
  const tipper = config.carType!.at(-1)!
  expect(tipper.linkConfigId).not.toBe(form.chosen.minimumCommission!.configId)
  choose(form, 'carType', tipper, config)
  expect(await getCalculation(requestOf(form))).toHaveProperty('policyAmount')
})

it('suggests a rent by the month', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Calculator)
  await vi.waitFor(() => page.get('#reward-amount'))
  await page.row('产品大类').trigger('click')
  const products = page.getComponent({ name: 'OptionSheet' })
  products.vm.$emit('confirm', [products.props('options').at(-1)])
  await vi.waitFor(() => expect(page.text()).toContain('单台租金'))
  await page.get('#reward-amount').setValue('9000')
  await page.tap('计算提奖')
  await vi.waitFor(() => expect(page.text()).toMatch(/建议单台不低于 [\d,.]+ 元\/月/))
})
