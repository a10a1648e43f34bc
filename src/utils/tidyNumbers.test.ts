import { expect, onTestFinished, test } from 'vitest'
import { tidyNumbers } from './tidyNumbers'

test.each([
  ['tel', ['+86 138-0013-8000'], '13800138000'],
  ['search', ['\u202a138 0013 8000\u202c'], '13800138000'],
  ['tel', ['13800138000 '], '13800138000'],
  ['tel', ['1380013800', '+86 138-0013-8000'], '13800138001380013800'],
  ['text', [...'+8613800138000'], '13800138000'],
  ['text', [...'+66 81-234 5678'], '+66 81-234 5678'],
  ['text', ['王伟 138 0013 8000'], '王伟 138 0013 8000'],
  ['text', ['13800.138000'], '13800.138000'],
  ['tel', ['0571 8800 1234'], '0571-88001234'],
  ['tel', [...'01062345678'], '010-62345678'],
  ['tel', [...'05718800123'], '0571-8800123'],
  ['tel', ['（0571）8800 1234'], '0571-88001234'],
  ['tel', ['+86-10-62345678'], '010-62345678'],
  ['tel', ['+86 (0)571 8800 1234'], '0571-88001234'],
  ['tel', ['86-571-88001234'], '0571-88001234'],
  ['tel', ['（＋86）10 62345678'], '010-62345678'],
  ['tel', ['86 138 0013 8000'], '13800138000'],
  ['text', ['8613800138000'], '8613800138000'],
  ['tel', ['+86 400 800 1234'], '+86 400 800 1234'],
  ['tel', ['010–6234567'], '010-6234567'],
  ['tel', ['+92 300–1234'], '+92 300-1234'],
  ['tel', [...'013800138000'], '013800138000'],
  ['tel', [...'0812345678'], '0812345678'],
  ['text', ['057188001234'], '057188001234'],
  ['text', ['1,200'], '1,200'],
  ['decimal', ['¥1,200.50 元'], '1200.50'],
  ['decimal', [...'1,234,567.5'], '1234567.5'],
  ['decimal', [...'12,5'], '12.5'],
  ['decimal', [...'0,125'], '0.125'],
  ['numeric', [...'12,5'], '12,5'],
  ['decimal', ['12,50 元'], '12.50'],
  ['decimal', ['€ 1.234,50'], '1234.50'],
  ['decimal', ['1.234,500'], '1234.500'],
  ['decimal', ['1.200.000 ₫'], '1200000'],
  ['decimal', ['Rs. 1,200.50'], '1200.50'],
  ['decimal', ['Rs.120,000'], '120000'],
  ['decimal', [...'12,34,567'], '1234567'],
  ['decimal', ['120m²'], '120'],
  ['numeric', ['-2.7'], '-2.7'],
  ['numeric', [...'1 0'], '10'],
  ['decimal', [...'١٢٫٥'], '12.5'],
  ['decimal', [...'１２．５'], '12.5'],
  ['numeric', [...'１２'], '12'],
  ['tel', [...'۱۳۸۰۰۱۳۸۰۰۰'], '13800138000'],
  ['text', ['３号库'], '３号库'],
  ['text', ['\u200b买买提\ufeff'], '买买提'],
  ['tel', ['(+92) 300-1234567'], '+92 300-1234567'],
  ['tel', ['\u202a+92 300 1234\u202c'], '+92 300 1234'],
  ['email', [...'cw＠fleet.cn '], 'cw@fleet.cn'],
  ['code', ['沪a·12345d'], '沪A12345D'],
  ['code', ['lkvt r6e4 0t10'], 'LKVTR6E40T10'],
])('a box for %s holds of %j "%s"', (mode, typed, held) => {
  tidyNumbers()
  const input = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => input.remove())
  input.setAttribute('inputmode', mode)
  if (mode === 'code') input.setAttribute('autocapitalize', 'characters')
  input.maxLength = 20
  let heard = ''
  input.addEventListener('input', () => (heard = input.value))
  for (const data of typed) {
    const event = new InputEvent('beforeinput', { data, bubbles: true, cancelable: true })
    if (input.dispatchEvent(event)) heard = input.value += data
  }
  input.dispatchEvent(new Event('change', { bubbles: true }))
  expect([input.value, heard]).toEqual([held, held])
})
