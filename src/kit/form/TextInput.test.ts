import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import TextInput from './TextInput.vue'

test.each([
  ['before a 0 that the page has set', 0, '2|0', '2'],
  ['behind it', 0, '02|', '2'],
  ['a fraction', 0, '0.|', '0.'],
  ['a number in its place', 0, '20|', '20'],
  ['a code that begins with 0', '0', '01|', '01'],
  ['before a 0 that the user has typed', '0', '2|0', '20'],
])('%s', async (_, given, typed, held) => {
  const field = mount(TextInput, { props: { modelValue: given as string | number } })
  const { element } = field.get('input')
  element.value = typed.replace('|', '')
  const cursor = typed.indexOf('|')
  element.setSelectionRange(cursor, cursor)
  await field.get('input').trigger('input')
  expect(field.emitted('update:modelValue')).toEqual([[held]])
})

test.each([
  ['code', '91330100 ma2k0o4100 ', '91330100MA2K0O4100'],
  ['vin', 'lkvtr6e4o tioooi01 ', 'LKVTR6E40T1000101'],
])(
  'a %s has capitals and no blanks, and a VIN no letters that look like digits',
  async (type, typed, held) => {
    const field = mount(TextInput, { props: { modelValue: '', type } })
    await field.get('input').setValue(typed)
    expect(field.emitted('update:modelValue')).toEqual([[held]])
  },
)

test('a code can be corrected in its middle, in small letters', async () => {
  const field = mount(TextInput, {
    props: {
      modelValue: 'LKV7114',
      type: 'code',
      'onUpdate:modelValue': (modelValue: any) => field.setProps({ modelValue }),
    },
  })
  const input = field.get('input').element
  input.setSelectionRange(3, 3)
  for (const letter of 'tr') {
    const place = input.selectionEnd!
    input.value = input.value.slice(0, place) + letter + input.value.slice(place)
    input.setSelectionRange(place + 1, place + 1)
    await field.get('input').trigger('input')
    await nextTick()
  }
  expect(input.value).toBe('LKVTR7114')
})

test('what its formatter leaves out never shows, and the cursor stays', async () => {
  const formatter = (typed: string) => typed.replace(/\D/g, '')
  const input = mount(TextInput, { props: { modelValue: '1234', formatter } }).get('input')
  const { element } = input
  element.value = '12x34'
  element.setSelectionRange(3, 3)
  await input.trigger('input')
  expect([element.value, element.selectionEnd]).toEqual(['1234', 2])
})
