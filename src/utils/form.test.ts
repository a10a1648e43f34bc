import { expect, it } from 'vitest'
import { isEmpty } from './form'

it('tells missing values from zero and false', () => {
  expect([undefined, null, '', '  '].every(isEmpty)).toBe(true)
  expect([0, false, 'a', []].some(isEmpty)).toBe(false)
})
