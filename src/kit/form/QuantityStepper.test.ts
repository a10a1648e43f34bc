import { flushPromises, mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import QuantityStepper from './QuantityStepper.vue'

it.each([
  ['0', {}, 1],
  ['abc', {}, 1],
  ['2.7', {}, 2],
  ['12000', {}, 9999],
  ['-3', { min: 0 }, 0],
  ['8', { correct: (wished: number) => Math.min(wished, 5) }, 5],
])('shows what counts of a typed %s', async (typed, settings, counts) => {
  const stepper = mount(QuantityStepper, { props: { modelValue: 1, ...settings } })
  await stepper.get('input').setValue(typed)
  await flushPromises()
  expect(stepper.get('input').element.value).toBe(String(counts))
  expect(stepper.emitted('update:modelValue')?.[0][0] ?? 1).toBe(counts)
})

it('keeps what is being typed when its page is drawn again', async () => {
  const stepper = mount(QuantityStepper, { props: { modelValue: 1 } })
  const input = stepper.get('input')
  input.element.value = '12'
  await input.trigger('input')
  await stepper.setProps({ alert: true, max: 50 })
  await input.trigger('change')
  expect(stepper.emitted('update:modelValue')).toEqual([[12]])
})

it('takes what is being typed when its user looks at another app, where the phone may end this one', async () => {
  const stepper = mount(QuantityStepper, { props: { modelValue: 1 } })
  const input = stepper.get('input')
  input.element.value = '12'
  await input.trigger('input')
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  expect(stepper.emitted('update:modelValue')).toEqual([[12]])
})

it.each([
  ['before', '3|0'],
  ['behind', '03|'],
])('a 0 gives way to a digit that is typed %s it', async (_, typed) => {
  const stepper = mount(QuantityStepper, { props: { modelValue: 0, min: 0 } })
  const input = stepper.get('input')
  input.element.value = typed.replace('|', '')
  const cursor = typed.indexOf('|')
  input.element.setSelectionRange(cursor, cursor)
  await input.trigger('input')
  expect(input.element.value).toBe('3')
  await input.trigger('change')
  expect(stepper.emitted('update:modelValue')).toEqual([[3]])
})
