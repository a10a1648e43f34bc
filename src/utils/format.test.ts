import { expect, it } from 'vitest'
import {
  chineseNumeral,
  containsText,
  formateTime,
  IntentionCarTypeHandle,
  lettersOf,
  maskPhone,
} from './format'

it.each([
  ['13812345678', '138****5678'],
  ['电话 13812345678，13900001111', '电话 138****5678，13900001111'],
  ['8613812345678', '861****345678'],
  ['5551234', '5551234'],
  [null, ''],
])('masks %s as %s', (phone, text) => {
  expect(maskPhone(phone)).toBe(text)
})

it.each([
  ['🚚老王', 1, '🚚'],
  ['𠮷田明', 1, '𠮷'],
  ['李𠮷明', -2, '𠮷明'],
  [undefined, 1, ''],
])('of %s, an avatar with %d letters shows "%s"', (name, count, letters) => {
  expect(lettersOf(name, count)).toBe(letters)
})

it('counts headings in Chinese', () => {
  const numbers = [1, 10, 15, 20, 47, 99, 100, 101]
  expect(numbers.map(chineseNumeral)).toEqual(['一', '十', '十五', '二十', '四十七', '九十九', '一百', '101'])
})

it.each([
  ['恒远（岚川）物流有限公司', '恒远(岚川)', true],
  ['恒远(岚川)物流有限公司', '（岚川）物流 ', true],
  ['KT6-2600 牵引车', 'kt6', true],
  ['KT6-2600 牵引车', '２６００牵引', true],
  ['恒远物流有限公司', '岚川', false],
  ['13705700000', '+86 137-0570-0000', true],
  ['13705700000', '\u202A137 0570\u202C', true], // as some address books copy a number
  ['0571-88880000', '057188880000', true],
  ['沪A12345', '沪a·12345', true],
  ['艾力•买买提', '艾力·买买提', true],
  ['LKVTR6E40T1000101', 'tioooi', true],
  ['LKVTR6E40T1000101', '·', false],
  ['KT100', 'ktioo', false],
  ['17.5米', '175', false],
  ['恒远物流有限公司', '-', false],
  [undefined, '', true],
  [null, '恒远', false],
])('of %s, a search for "%s" finds it: %s', (text, typed, isFound) => {
  expect(containsText(text, typed)).toBe(isFound)
})

it('parts the trucks of a text with strokes', () => {
  expect(IntentionCarTypeHandle('A,B,C')).toBe('A/B/C')
  expect(IntentionCarTypeHandle(null)).toBe('')
})

it.each([
  [0, '00:00'],
  [125.9, '02:05'],
  [3725, '1:02:05'],
])('shows a time of %d seconds as %s', (seconds, text) => {
  expect(formateTime(seconds)).toBe(text)
})
