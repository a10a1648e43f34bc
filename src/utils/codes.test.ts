/*
 * Checks the lookup that `codes` builds from rows. The tests share one table, in which one row has
 * a fixed text and a tone, and the other a function for its text and no tone.
 */
import { expect, test } from 'vitest'
import { codes } from './codes'

const states = codes([
  [0, '草稿', 'grey'],
  [1, () => '审核中'],
])

test('a code is known as a number and as text, and an unknown one has no text', () => {
  expect([0, '1', 2, '', null].map(states.text)).toEqual(['草稿', '审核中', '', '', ''])
  expect(states.tag('0')).toEqual({ text: '草稿', tone: 'grey' })
})

test('tabs and choices keep the codes as they are, after one for all unless that is unwanted', () => {
  const tabs = [
    { name: '草稿', value: 0 },
    { name: '审核中', value: 1 },
  ]
  expect(states.tabs()).toEqual([{ name: '全部' }, ...tabs])
  expect(states.tabs('')).toEqual(tabs)
  expect(states.choices()[1]).toEqual({ label: '审核中', value: 1 })
})

test('a field whose type names its codes needs a text for each', () => {
  // The cast gives the field a type that lists its codes, since a plain number would be accepted.
  // If the error below ever disappeared, the directive itself would fail the type check.
  const forgotten = 2 as 0 | 1 | 2
  // @ts-expect-error -- 2 has no row
  expect(states.text(forgotten)).toBe('')
})
