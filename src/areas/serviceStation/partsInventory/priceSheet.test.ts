/*
 * Pins down the numbers and texts of the price sheet, the reading of a maintenance configuration,
 * and the loading of work hours. The first three tests are plain calculations, while the last
 * needs a signed-in user and the test server.
 */
import { expect, test } from 'vitest'
import type { PartStockRecord } from '@/api/serviceStation/stock'
import { cast } from '@server/core/cast'
import { breakDown, signInAs } from '@server/testing'
import { buildTableData, formatHour, formatMoney } from './priceSheet'
import { buildExcelHtml } from './priceSheetExport'
import { normalizeMaintenanceConfiguration, useWorkHours } from './workHours'

test('money and hours are rounded as the sheet shows them', () => {
  // 0.125 is stored exactly and rounds up, whereas 1.005 is stored slightly below its value and
  // rounds down. A text that is no number counts as 0.
  expect([12.5, 0.125, 1.005, 1234, 'x'].map(formatMoney)).toEqual(['12.5', '0.13', '1', '1234', '0'])
  // `Math.round` takes halves upwards: 2.5 becomes 3, but -2.5 becomes -2.
  expect([2, 0.25, -0.25, undefined].map(formatHour)).toEqual(['2.0', '0.3', '-0.2', '0.0'])
})

test('sums are sums of rounded rows, and texts stay texts', () => {
  const operations = [0.25, 0.25].map(workHour => ({ workHour, opQty: 1 }))
  // Each 0.25 h is shown as 0.3, so the sum is 0.6 and not 0.5. The money is 2 × 13.75 = 27.5,
  // plus one part at 10, since a quantity of 0 counts as 1.
  const data = buildTableData({ item: { materialName: '=1<2', sellPrice: 10 }, qty: 0, operations })
  expect(data).toMatchObject({ sumHours: 0.6, grandTotal: 37.5 })
  expect(buildExcelHtml(data)).toContain(`'\\@'">=1&lt;2<`)
})

test('a configuration is read under any of its names', () => {
  // A price of 0 falls back to 55, trailing separators are cut off, and a name made up of a
  // separator alone disappears.
  const config = normalizeMaintenanceConfiguration({
    manHourPrice: 0,
    faultPartList: [{ faultPart: '水泵，' }, { faultPart: '；' }, { faultPart: '皮带； ' }],
    maintenanceItemList: [{ operationName: '更换', h: '1.5', old: '1', fee: '0' }],
  })
  expect(config).toMatchObject({
    manHourPrice: 55,
    faultPart: '水泵/皮带',
    list: [{ operationName: '更换', workHour: 1.5, oldPartFlag: true, materialFeeFlag: false }],
  })
})

test('hours that failed to load are not told as missing, and can be asked for again', async () => {
  await signInAs(cast.stationManager)
  // The pattern matches any address. It is set after signing in, so the failure hits the first
  // request for the hours.
  breakDown(/^/, 1)
  const { ensure, hasFailed, stateOf } = useWorkHours()
  const row = { materialId: 1 } as PartStockRecord
  await ensure(row)
  expect([hasFailed(row), stateOf(row).text]).toEqual([true, '查看明细'])
  await ensure(row)
  expect([hasFailed(row), stateOf(row).text]).toEqual([false, '2 项维修操作'])
})
