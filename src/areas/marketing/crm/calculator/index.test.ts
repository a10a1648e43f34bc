/*
 * Tests the calculator on its mounted page against the test server, and the rules of `deal.ts`
 * directly where no page is needed. Each test that talks to the server signs in first. The page
 * tests wait for the price field before they type, because it appears only some time after
 * mounting.
 */
import { expect, it, vi } from 'vitest'
import { getCalculation, getConfig } from '@/api/marketing/calculator'
import { endApp, mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { blankDeal, choose, deductPolicyAmount, preselected, requestOf } from './deal'
import Calculator from './index.vue'

/**
 * Looks the field up anew at each call. Its label starts the same for a net price and a rent, so
 * it serves both.
 */
const price = (page: Page) => page.row('单台').get('input')
const count = (page: Page) => page.row('销售台数').get('input')

// The third row shows rounding to two decimals, the last one a missing amount.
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
  await (await vi.waitFor(() => price(page))).setValue('520000')
  // Changes the number of trucks while the calculation is under way, so that its answer belongs to
  // a deal the form no longer shows.
  intercept(() => count(page).setValue('3'))
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => count(page).element.value).toBe('3')
  // Waits for the end of loading; before that, the missing amount would prove nothing.
  await expect.poll(() => page.find('.van-button--loading').exists()).toBe(false)
  expect(page.text()).not.toContain('8000')
})

it('has the deal again after a restart, and still offers every choice', async () => {
  await signInAs(cast.salesperson)
  async function open() {
    const page = await mountPage(Calculator)
    const amount = await vi.waitFor(() => price(page))
    const modes = page.getComponent({ name: 'OptionSheet' })
    return { page, amount, modes, names: modes.props('options').map((one: any) => one.configName) }
  }
  const { amount, modes } = await open()
  await amount.setValue('520000')
  // Confirms the second mode through the component's event, without going through the sheet's own
  // controls.
  modes.vm.$emit('confirm', [modes.props('options')[1]])
  await endApp()
  const again = await open()
  expect(again.amount.element.value).toBe('520,000')
  expect(again.page.text()).toContain('经销')
  // The options are compared in full, as a restored choice must not narrow or alter the list.
  expect(again.names).toEqual(['直销', '经销'])
})

it('calculates for a model that a search has found in another category', async () => {
  await signInAs(cast.salesperson)
  const config = await getConfig()
  const form = { ...blankDeal(), chosen: preselected(config), netPrice: 700_000 }
  const tipper = config.carType!.at(-1)!
  // Secures the premise: if the model were in the preselected category, `choose` would have no
  // category to change and the test would show nothing.
  expect(tipper.linkConfigId).not.toBe(form.chosen.minimumCommission!.configId)
  choose(form, 'carType', tipper, config)
  expect(await getCalculation(requestOf(form))).toHaveProperty('policyAmount')
})

it('suggests a rent by the month', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Calculator)
  await vi.waitFor(() => price(page))
  await page.row('产品大类').trigger('click')
  const products = page.getComponent({ name: 'OptionSheet' })
  // The last product is the rental one, after which the form asks for a rent in place of a net
  // price.
  products.vm.$emit('confirm', [products.props('options').at(-1)])
  await page.shows('单台租金')
  await price(page).setValue('9000')
  await page.tap('计算提奖')
  await page.shows(/建议单台不低于 [\d,.]+ 元\/月/)
})

it('takes digits in the middle of a price in the order in which they are typed', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Calculator)
  const amount = await vi.waitFor(() => price(page))
  const { element } = amount
  await amount.trigger('focus')
  await amount.setValue('1234567')
  // The field groups digits while they are typed, so it reads "1,234,567" here and offset 3 lies
  // behind the 2.
  element.setSelectionRange(3, 3)
  for (const key of '89') {
    // The caret is read again for each key, since regrouping moves it. After the 8 the text is
    // "12,834,567", and the 9 has to follow that 8.
    const place = element.selectionEnd!
    element.value = element.value.slice(0, place) + key + element.value.slice(place)
    element.setSelectionRange(place + 1, place + 1)
    await amount.trigger('input')
  }
  expect(element.value).toBe('128,934,567')
})

it('keeps an opinion while its sheet is closed', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Calculator)
  await page.tap('意见反馈')
  await page.get('textarea').setValue('基准价偏高')
  await page.get('[aria-label=关闭]').trigger('click')
  await page.tap('意见反馈')
  expect(page.get('textarea').element.value).toBe('基准价偏高')
})
