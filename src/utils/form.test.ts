import { expect, it } from 'vitest'
import { createDefaultForm, isEmpty } from './form'

it('tells missing values from zero and false', () => {
  expect([undefined, null, '', '  '].every(isEmpty)).toBe(true)
  expect([0, false, 'a', []].some(isEmpty)).toBe(false)
})

it('fills a form with the given values, else the defaults, else nothing', () => {
  const fields = [
    { key: 'type', showKey: 'typeName', defaultValue: 1 },
    { key: 'count', defaultValue: 5 },
    { key: 'remark' },
  ]
  expect(createDefaultForm(fields, {})).toEqual({ type: 1, typeName: '', count: 5, remark: '' })
  expect(createDefaultForm(fields, { type: ' ', typeName: '新车', count: 0, other: 'x' })).toEqual({
    type: 1,
    typeName: '新车',
    count: 0,
    remark: '',
  })
})
