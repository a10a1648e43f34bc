import { expect, test } from 'vitest'
import { h, type Component } from 'vue'
import cardTransportCapacity from '@/features/customerBook/cards/cardTransportCapacity.vue'
import { defaultTransport } from '@/features/customerBook/customerForm'
import { mountPage } from '@/testing/page'
import { applyTransportClear, isEmptyTransportValue, normalizeTransport } from './transport'
import TransportFields from './TransportFields.vue'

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

test('a plan and the form of its customer ask for the transport in the same units', async () => {
  const transport = defaultTransport()
  const unitsIn = async (form: Component, props: object) => {
    const page = await mountPage({ render: () => h(form, props) })
    return page.findAll('.row').flatMap(row => /(万吨.年|公里)$/.exec(row.text())?.[0] ?? [])
  }
  const units = await unitsIn(TransportFields, { row: transport })
  expect(units).toHaveLength(2)
  expect(await unitsIn(cardTransportCapacity, { params: { transport } })).toEqual(units)
})
