/*
 * Sends input events to a text box that holds five characters, and reads the toast that follows,
 * if any.
 */
import { expect, onTestFinished, test } from 'vitest'
import { warnOfCutPastes } from './cutOff'
import { shownToast } from './feedback'

warnOfCutPastes()

const told = '最多5字，超出的部分未粘贴'
// After "12" there is room for 5 - 2 = 3 characters: "3456" is too long, while "345\n" loses its
// line break and fits.
test.each([
  ['a longer text', '12', '3456', {}, told],
  ['one that fits with its line break', '12', '345\n', {}, undefined],
  ['one more letter', '12345', '6', {}, undefined],
  ['letters that a keyboard puts together', '1234', 'nihao', { cancelable: false }, undefined],
])('of %s, a box tells what it leaves out', (_, value, data, more, toast) => {
  const box = document.body.appendChild(document.createElement('textarea'))
  onTestFinished(() => box.remove())
  Object.assign(box, { value, maxLength: 5 })
  box.setSelectionRange(value.length, value.length)
  box.dispatchEvent(new InputEvent('beforeinput', { data, bubbles: true, cancelable: true, ...more }))
  expect(shownToast.value?.message).toBe(toast)
})
