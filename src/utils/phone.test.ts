import { expect, onTestFinished, test } from 'vitest'
import { tidyNumbers } from '@/utils/tidyNumbers'
import { isMobileNumber, isPhoneNumber } from '@/utils/phoneNumbers'

test.each([
  ['13800138000', true, true],
  ['+8613800138000', true, true],
  ['008613800138000', true, true],
  ['8613800138000', false, false],
  ['12800138000', false, false],
  ['1380013800', false, false],
  ['138 0013 8000', false, false],
  ['010-1234567', false, true],
  ['0755-12345678', false, true],
  ['0755 12345678', false, false],
  ['075512345678', false, false],
  ['10-1234567', false, false],
  [undefined, false, false],
])('%s: mobile %s, any phone %s', (number, mobile, phone) => {
  expect([isMobileNumber(number), isPhoneNumber(number)]).toEqual([mobile, phone])
})

test.each([
  ['tel', ['+86 138-0013-8000'], '13800138000'],
  ['search', ['\u202a138 0013 8000\u202c'], '13800138000'],
  ['tel', ['13800138000 '], '13800138000'],
  ['tel', ['138', '+86 138-0013-8000'], '138138001380'],
  ['text', ['王伟 138 0013 8000'], '王伟 138 0013 8000'],
  ['text', ['13800.138000'], '13800.138000'],
  ['tel', ['0571 8800 1234'], '0571 8800 1234'],
  ['text', ['1,200'], '1,200'],
  ['decimal', ['¥1,200.50 元'], '1200.50'],
  ['decimal', [...'1,234,567.5'], '1234567.5'],
  ['decimal', [...'12,5'], '12,5'],
  ['numeric', ['-2.7'], '-2.7'],
  ['numeric', [...'1 0'], '10'],
])('a box for %s holds of %j "%s"', (mode, typed, held) => {
  tidyNumbers()
  const input = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => input.remove())
  input.setAttribute('inputmode', mode)
  input.maxLength = 12
  let heard = ''
  input.addEventListener('input', () => (heard = input.value))
  for (const data of typed) {
    const event = new InputEvent('beforeinput', { data, bubbles: true, cancelable: true })
    if (input.dispatchEvent(event)) heard = input.value += data
  }
  expect([input.value, heard]).toEqual([held, held])
})
