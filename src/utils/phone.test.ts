import { expect, onTestFinished, test, vi } from 'vitest'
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
  ['tel', '+86 138-0013-8000', '13800138000'],
  ['search', '\u202a138 0013 8000\u202c', '13800138000'],
  ['tel', '13800138000 ', '13800138000'],
  ['text', '王伟 138 0013 8000', undefined],
  ['text', '13800.138000', undefined],
  ['tel', '0571 8800 1234', undefined],
  ['text', '1,200', undefined],
  ['decimal', '¥1,200.50', '1200.50'],
  ['numeric', '-2.7', undefined],
  ['numeric', ',', ''],
])('a box for %s takes "%s" as %s', (mode, typed, taken) => {
  tidyNumbers()
  const input = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => input.remove())
  input.setAttribute('inputmode', mode)
  const heard = vi.fn()
  input.addEventListener('input', heard)
  const event = new InputEvent('beforeinput', { data: typed, bubbles: true, cancelable: true })
  input.dispatchEvent(event)
  expect([event.defaultPrevented, input.value]).toEqual([taken !== undefined, taken ?? ''])
  expect(heard).toHaveBeenCalledTimes(taken ? 1 : 0)
})
