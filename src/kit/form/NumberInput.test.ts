import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { tidyNumbers } from '@/utils/tidyNumbers'
import NumberInput from './NumberInput.vue'

/** The field, in a page that takes every number. */
function mountInput(modelValue: number | null, settings = {}) {
  const wrapper = mount(NumberInput, {
    attachTo: document.body,
    props: {
      ...settings,
      modelValue,
      'onUpdate:modelValue': (number: number | null) => void wrapper.setProps({ modelValue: number }),
    },
  })
  onTestFinished(() => wrapper.unmount()) // other test files use the same document
  const input = wrapper.get('input')
  return { wrapper, input, shown: () => input.element.value }
}

test('what is typed is tidied at once, and the number goes to the page', async () => {
  const { wrapper, input, shown } = mountInput(null)
  for (const [typed, text, number] of [
    ['1234', '1,234', 1234],
    ['1,234x', '1,234', 1234],
    ['1,234.', '1,234.', 1234],
    ['1,234.567', '1,234.56', 1234.56],
    ['1,2', '12', 12],
    ['12,', '12.', 12],
    ['', '', null],
  ] as const) {
    await input.setValue(typed)
    expect([shown(), wrapper.props('modelValue')]).toEqual([text, number])
  }
})

test.each([
  ['-1234.56', { signed: true, decimals: 1 }, '-1,234.5', -1234.5],
  ['-', { signed: true }, '-', null],
  ['-7', {}, '7', 7],
  ['0.00268', { decimals: Infinity }, '0.00268', 0.00268],
  ['12.5.9', { decimals: Infinity }, '12.5', 12.5],
  ['99999999999999999', {}, '999,999,999,999,999', 999999999999999],
])('what shows is what is sent: %s', async (typed, settings, text, number) => {
  const { wrapper, input, shown } = mountInput(null, settings)
  await input.setValue(typed)
  expect([shown(), wrapper.props('modelValue')]).toEqual([text, number])
})

test('the cursor stays before the same digits', async () => {
  const { input } = mountInput(1234567)
  input.element.value = '1,2934,567'
  input.element.setSelectionRange(4, 4)
  await input.trigger('input')
  const { value, selectionStart } = input.element
  expect([value.slice(0, selectionStart!), value.slice(selectionStart!)]).toEqual(['12,9', '34,567'])
})

/** Types key by key from this place on. "<" deletes. */
async function typeAt(place: number, keys: string, input: ReturnType<typeof mountInput>['input']) {
  const { element } = input
  element.setSelectionRange(place, place)
  for (const key of keys) {
    const end = element.selectionEnd!
    const before = key === '<' ? element.value.slice(0, end - 1) : element.value.slice(0, end) + key
    element.value = before + element.value.slice(end)
    element.setSelectionRange(before.length, before.length)
    await input.trigger('input')
  }
}

test.each([
  ['before a 0 that the page has set', 0, 0, '25', 25],
  ['behind it', 0, 1, '25', 25],
  ['a fraction of it', 0, 1, '.5', 0.5],
  ['in place of what stood before a 0', 20, 1, '<3', 30],
  ['where the cursor stands behind a comma', 1234, 2, '<<5', 5234],
])('a number is typed %s', async (_, given, place, keys, number) => {
  const { wrapper, input, shown } = mountInput(given)
  await typeAt(place, keys, input)
  expect([shown(), wrapper.props('modelValue')]).toEqual([number.toLocaleString('en'), number])
})

test('a keyboard that completes words may put a number together first', async () => {
  const { wrapper, input, shown } = mountInput(null, { signed: true })
  await input.trigger('compositionstart')
  for (const typed of ['-', '-1', '-12']) {
    input.element.value = typed
    await input.trigger('input', { isComposing: true })
    expect(shown()).toBe(typed)
  }
  await input.trigger('compositionend')
  expect([shown(), wrapper.props('modelValue')]).toEqual(['-12', -12])
})

test('the page may set a number, 0 or none', async () => {
  const { wrapper, shown } = mountInput(5)
  for (const [modelValue, text] of [
    [0, '0'],
    [3.14159, '3.14159'],
    [3.14, '3.14'],
    [1e-7, '0.0000001'],
    [null, ''],
  ] as const) {
    await wrapper.setProps({ modelValue })
    expect(shown()).toBe(text)
  }
})

test('a clear is reported as a number and, a little later, as leaving the field', async () => {
  vi.useFakeTimers()
  const { wrapper } = mountInput(5)
  await wrapper.get('button').trigger('click')
  expect(wrapper.props('modelValue')).toBe(null)
  expect(wrapper.emitted('blur')).toBeUndefined()
  vi.advanceTimersByTime(100)
  expect(wrapper.emitted('blur')).toHaveLength(1)
  vi.useRealTimers()
})

test('wide digits count also where an input method puts them in, and the next one follows there', async () => {
  onTestFinished(tidyNumbers())
  const { wrapper, input, shown } = mountInput(13)
  await input.trigger('compositionstart')
  input.element.value = '1２3'
  input.element.setSelectionRange(2, 2)
  await input.trigger('compositionend')
  expect([shown(), wrapper.props('modelValue'), input.element.selectionEnd]).toEqual(['123', 123, 2])
})
