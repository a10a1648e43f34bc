/*
 * Tests the quotation of a truck together with the log entry that each query leaves, also when
 * there is no price. All queries are made as the colleague, who owns none of the demo entries, so
 * the log shows just what the test itself has added.
 */
import { expect, test } from 'vitest'
import {
  getQuotation,
  overseasQuotationDetails,
  queryQuotationApplog,
} from '@/api/gcustomer/vehicleQuotation'
import { setClock } from '@server/core/clock'
import { person, refused } from '@server/testing'
import { internationalCast } from './cast'

const su = person(internationalCast.colleague)
const query = {
  companyId: 1,
  companyName: '',
  salesRegion: '东南亚',
  productCategory: '牵引车',
  hostCode: 'KT6-423-E1',
  tradeType: '2',
  departurePort: '上海港',
  destinationPort: '林查班港',
}
const logged = async (filter = {}) =>
  (await su(queryQuotationApplog, { pageNum: 1, pageSize: 20, ...filter })).list

test('logs a price in China’s time, for its user alone, and keeps to it for thirty days', async () => {
  // In China it is already 01:30 on 2 March, so the entry's date differs from the UTC date. Thirty
  // days later is 1 April.
  setClock('2026-03-01T17:30:00Z')
  const answer = await su(getQuotation, query)
  // The base price is 86,000. The representative's level adds 12 percent, which makes 96,320, and
  // the freight of 2,400 brings it to 98,720.
  expect(answer).toMatchObject({
    businessUnitFobDapPrice: 'USD 86,000',
    marketingRepCifPrice: 'USD 98,720',
    validityTime: expect.stringMatching(/^2026-04-01 01:3/),
  })
  expect(await logged({ hostCode: 'kt6', beginTime: '2026-03-02', endTime: '2026-03-02' })).toMatchObject([
    { id: answer.id, quotation: 'USD 98,720', createdTime: expect.stringMatching(/^2026-03-02 01:3/) },
  ])
  expect(await logged({ endTime: '2026-03-01' })).toEqual([])
  // Being a manager gives no access to the entry, as it belongs to the member who asked.
  await refused(person(internationalCast.manager)(overseasQuotationDetails, { id: answer.id! }), 404)
})

// Each case changes one field of a query that has a price. 海防港 has no freight set, 德班港 belongs to
// another region, and 天津港 isn't a port of departure for this truck.
test.each([
  { hostCode: 'KH9-110-E1' },
  { destinationPort: '海防港' },
  { destinationPort: '德班港' },
  { departurePort: '天津港' },
])('has no price for %o, and logs the query all the same', async gap => {
  expect(await su(getQuotation, { ...query, ...gap })).toEqual({})
  expect(await logged()).toMatchObject([{ quotation: '' }])
})
