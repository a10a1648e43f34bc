/*
 * Opens the field as a choice, a date and a region, taps an answer in its dialog, and checks the
 * value reported and the text then shown.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { mountPage } from '@/testing/page'
import FormField from './form-input.vue'

/**
 * Months count from 0, so 11 is December.
 */
const today = new Date(2026, 11, 24, 9, 5)
const dataSource = [{ dicCode: '7', dicValue: '试驾活动' }]

test.each([
  ['a choice', { inputType: 'select', dataSource }, '7', '试驾活动'],
  ['a date', { inputType: 'dateTime' }, '2026-12-24 00:00:00', '2026-12-24 00:00'],
  ['a region', { isCity: true, areaValue: '440305' }, ['44', '4403', '440305'], '广东省 深圳市 南山区'],
])('%s is reported and shown', async (_, props, reported, shown) => {
  vi.setSystemTime(today)
  const values: unknown[] = []
  const onInputNameValue = (value: unknown) => values.push(value)
  // The page doesn't pass the reported value back, so the text shown must come from what the field
  // itself keeps.
  const page = await mountPage(
    defineComponent(() => () => h(FormField, { ...props, onInputNameValue } as any)),
  )
  await page.get('.row').trigger('click')
  const answer = '[role=dialog] :is([role=option], .van-button)'
  await vi.waitUntil(() => page.find(answer).exists())
  await page.get(answer).trigger('click')
  await flushPromises()
  const [value] = values
  // A region is reported as a list with one entry for each level, of which only the codes are
  // compared.
  expect(Array.isArray(value) ? value.map(({ code }) => code) : value).toEqual(reported)
  expect(page.get('.row').text()).toBe(shown)
})
