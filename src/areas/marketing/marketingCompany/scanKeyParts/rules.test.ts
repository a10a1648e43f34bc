/*
 * Pins down, with tables of examples, how scanned texts become field values and when a terminal
 * code counts as faulty.
 */
import { expect, it } from 'vitest'
import { faultsOf, readCode, type ScannedField } from './rules'

// The text of X, eleven digits and fifteen Ys has 27 characters, from which the second to the
// twelfth are taken. `a:b` has no third segment, hence the empty engine code, and in `a:b:c` just
// the first colon becomes a bar.
it.each<[ScannedField, string, string | undefined]>([
  ['vinCode', 'lkvtr6e40\nt1000001', 'LKVTR6E40T1000001'],
  ['vinCode', '1KVTR6E40T1000001', undefined],
  ['engineCode', 'a:b|c', 'C'],
  ['engineCode', 'a:b', ''],
  ['engineCode', `X12345678901${'Y'.repeat(15)}`, '12345678901'],
  ['engineCode', 'Z'.repeat(20), 'Z'.repeat(20)],
  ['batteryTboxCode', 'xQQD1|b|c', 'C'],
  ['energyTboxCode', 'xQQD1|b|c', undefined],
  ['tboxId', 'a|b', 'A'],
  ['frontAxle', 'a:b:c', 'A|B:C'],
])('reads for %s the text %j', (field, text, code) => expect(readCode(field, text)).toBe(code))

it('takes a terminal code of twelve digits, or none', () => {
  const record = { vinCode: 'LKVTR6E40T1000001', modelCode: 'A', modelCodeTitle: '甲' }
  const faulty = ['', '1'.repeat(12), '1'.repeat(11)].map(glonass =>
    Object.keys(faultsOf({ ...record, glonass })),
  )
  expect(faulty).toEqual([[], [], ['glonass']])
})
