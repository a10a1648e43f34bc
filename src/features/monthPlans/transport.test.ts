import { expect, test } from 'vitest'
import { applyTransportClear, isEmptyTransportValue, normalizeTransport } from './transport'

test.each([
  ['', true],
  [null, true],
  [undefined, true],
  [' - ', true],
  ['0', true],
  [0, true],
  ['0.5', false],
  ['三条线路', false],
])('takes %j for empty: %s', (value, isEmpty) => {
  expect(isEmptyTransportValue(value)).toBe(isEmpty)
})

test('shows cleared fields as empty, and marks only those that the user clears', () => {
  const stored = { transportScale: 30, onewayMileage: 0, transportDesc: '-' }
  expect(normalizeTransport(stored)).toEqual({ transportScale: 30, onewayMileage: '', transportDesc: '' })
  expect(normalizeTransport(undefined)).toBeUndefined()

  const edited = { transportScale: '', onewayMileage: '', transportDesc: '两条线路' }
  expect(applyTransportClear(edited, stored)).toBe(edited)
  expect(edited).toEqual({ transportScale: 0, onewayMileage: '', transportDesc: '两条线路' })
  expect(applyTransportClear({ transportScale: '' }, null)).toEqual({ transportScale: '' })
})
