import { expect, it } from 'vitest'
import { mergeData } from './mergeUtil'

it('lays a record over its defaults and changes neither', () => {
  const record = { extra: 1, name: null, address: { city: '上海' }, photos: [{ url: 'a' }], gone: undefined }
  const defaults = { name: '客户', address: { city: '', street: '路' }, photos: [], gone: 'x', remark: '' }
  const before = structuredClone([record, defaults])

  const merged = mergeData(record, defaults)
  expect(merged).toStrictEqual({
    name: '客户',
    address: { city: '上海', street: '路' },
    photos: [{ url: 'a' }],
    gone: undefined,
    remark: '',
    extra: 1,
  })
  expect(Object.keys(merged)).toEqual(['name', 'address', 'photos', 'gone', 'remark', 'extra'])
  expect([record, defaults]).toStrictEqual(before)
})

it.each([
  [5, { a: 1 }, 5],
  ['text', { a: 1 }, 'text'],
  [null, { a: 1 }, { a: 1 }],
  [{ a: 1 }, null, { a: 1 }],
  [{ a: 1 }, 'text', { a: 1 }],
])('merges %j over %j as %j', (record, defaults, merged) => {
  expect(mergeData<unknown>(record, defaults)).toEqual(merged)
})
