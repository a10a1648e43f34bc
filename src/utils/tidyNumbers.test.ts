/*
 * Plays the browser's part for a text box: it announces each piece of text with `beforeinput`,
 * appends it unless the event was cancelled, and ends with `change`. Both the box and the last
 * value heard by an `input` listener must then hold the corrected text.
 */
import { expect, onTestFinished, test } from 'vitest'
import { tidyNumbers } from './tidyNumbers'

// A spread string is typed character by character, a plain one is pasted whole. In the fourth row,
// 10 digits leave room for 10 more, so the pasted number is corrected to 11 digits and then loses
// its last.
test.each([
  ['tel', ['+86 138-0013-8000'], '13800138000'],
  ['tel', ['\u202a138 0013 8000\u202c'], '13800138000'],
  ['tel', [...'+86 138 0013 8000'], '13800138000'],
  ['tel', ['1380013800', '+86 138-0013-8000'], '13800138001380013800'],
  ['tel', ['＋８６１３８００１３８０００'], '13800138000'],
  ['numeric', ['138 0013 8000'], '13800138000'],
  ['tel', [...'01062345678'], '010-62345678'],
  ['tel', [...'05718800123'], '0571-8800123'],
  ['tel', ['0571 8800 1234'], '0571-88001234'],
  ['tel', [...'0571-88001234'], '0571-88001234'],
  ['tel', ['400-800-1234'], '400-800-1234'],
  ['tel', [...'+66 81-234 5678'], '+66 81-234 5678'],
  ['tel', [...'0812345678'], '0812345678'],
  ['text', ['138 0013 8000'], '138 0013 8000'],
  ['decimal', [...'１２．５'], '12.5'],
  ['decimal', ['1 200.50 '], '1200.50'],
  ['decimal', ['12,5'], '12,5'],
  ['numeric', ['-2.7'], '-2.7'],
  ['email', [...'cw＠fleet.cn '], 'cw@fleet.cn'],
  ['code', ['沪a·12345d'], '沪A12345D'],
  ['code', ['lkvt r6e4 0t10'], 'LKVTR6E40T10'],
])('a box for %s holds of %j "%s"', (mode, typed, held) => {
  onTestFinished(tidyNumbers())
  const input = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => input.remove())
  input.setAttribute('inputmode', mode)
  if (mode === 'code') input.setAttribute('autocapitalize', 'characters')
  input.maxLength = 20
  let heard = ''
  input.addEventListener('input', () => (heard = input.value))
  for (const data of typed) {
    const event = new InputEvent('beforeinput', { data, bubbles: true, cancelable: true })
    // A cancelled event means that `correctPasted` has inserted the text itself and reported it.
    if (input.dispatchEvent(event)) heard = input.value += data
  }
  input.dispatchEvent(new Event('change', { bubbles: true }))
  expect([input.value, heard]).toEqual([held, held])
})
