import { expect, test, vi } from 'vitest'
import { tidyPastedNumbers } from '@/utils/pastedNumbers'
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
  ['+86 138-0013-8000', '13800138000'],
  ['\u202a138 0013 8000\u202c', '13800138000'],
  ['13800138000 ', '13800138000'],
  ['13800138000', undefined],
  ['王伟 138 0013 8000', undefined],
  ['13800.138000', undefined],
  ['0571 8800 1234', undefined],
])('a pasted "%s" becomes %s', (pasted, number) => {
  tidyPastedNumbers()
  const input = document.body.appendChild(document.createElement('input'))
  const heard = vi.fn()
  input.addEventListener('input', heard)
  const event = new InputEvent('beforeinput', { data: pasted, bubbles: true, cancelable: true })
  input.dispatchEvent(event)
  expect([event.defaultPrevented, input.value, heard.mock.calls.length]).toEqual(
    number ? [true, number, 1] : [false, '', 0],
  )
  input.remove()
})
