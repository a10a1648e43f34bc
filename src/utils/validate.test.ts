import { expect, it } from 'vitest'
import { regValid } from './validate'

it.each([
  [
    'phone',
    ['13812345678', '+8613812345678', '008613812345678'],
    ['23812345678', '1381234567', '8613812345678'],
  ],
  ['NNI', ['0', '10', 7], ['01', '-1', '12.', '']],
  ['INT', ['0', '-12'], ['-01', '1.5']],
  ['NNF', ['12.', '0.125'], ['-1', '.5', '01.5']],
  ['NNF2', ['12.', '12.34'], ['12.345']],
  ['FLOAT', ['-0.5', '3'], ['--1', '-.5']],
  [
    'TIME_FULL',
    ['2024-1-5 08:30:', '2024/01/05 08:30:59'],
    ['2024-01-05 08:30', '2024-01/05 08:30:59', '2024-13-05 08:30:59', '2024-01-05 24:30:59'],
  ],
  [
    'Email',
    ['first.last@mail.example', '"a b"@mail.example', 'a@[10.0.0.1]'],
    ['a@b', 'a b@mail.example', '@mail.example'],
  ],
])('%s accepts %j and refuses %j', (name, good, bad) => {
  expect(good.filter(value => !regValid(value, name))).toEqual([])
  expect(bad.filter(value => regValid(value, name))).toEqual([])
})

it('asks for every pattern of a list, and for nothing by an unknown name', () => {
  expect(regValid('12', ['NNI', 'NNF2'])).toBe(true)
  expect(regValid('12.5', ['NNI', 'NNF2'])).toBe(false)
  expect(regValid('anything', 'unknown')).toBe(true)
})
