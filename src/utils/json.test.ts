import { expect, test } from 'vitest'
import { readList, readRecord } from './json'

test.each([
  ['{"name":"100%"}', { name: '100%' }, []],
  ['[1]', {}, [1]],
  ['{"name":', {}, []],
  ['null', {}, []],
  ['"text"', {}, []],
  [undefined, {}, []],
])('%s as a record and as a list', (text, record, list) => {
  expect([readRecord(text), readList(text)]).toEqual([record, list])
})
