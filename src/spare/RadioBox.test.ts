/*
 * Taps the second radio and compares the events raised, in their order, with those expected for
 * the given properties.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import RadioBox from './RadioBox.vue'

test.each([
  ['the other option', { checkValue: 1 }, ['change 0', 'update 0']],
  ['the chosen option', { checkValue: 0 }, []],
  ['an option whose value came as text', { checkValue: '0' }, ['change 0', 'update 0']],
  ['a disabled option', { checkValue: 1, disabled: true }, []],
])('a tap on %s', async (_, props, expected) => {
  const raised: string[] = []
  const wrapper = mount(RadioBox, {
    props: {
      ...props,
      onChange: value => void raised.push(`change ${value}`),
      'onUpdate:checkValue': value => void raised.push(`update ${value}`),
    },
  })
  // Index 1 is the option with the value 0. The text '0' doesn't count as that number, so the tap
  // still raises both events.
  await wrapper.findAll('[role=radio]')[1].trigger('click')
  expect(raised).toEqual(expected)
})
