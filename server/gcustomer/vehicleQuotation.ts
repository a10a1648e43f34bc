/*
 * Answers the quotation form, which narrows the price list from company to region, category and
 * truck and then to the ports. A query for a price is checked, priced and written to the log, even
 * if no price can be given. Entries keep the prices of their moment, so later changes to the price
 * list don't reach them. Members read back only their own entries.
 */
import { groupBy, pick, uniqBy } from 'es-toolkit'
import { internationalForce } from '@/api/gcustomer/crm'
import {
  getQuotation,
  initCompanyList,
  initPageInfo,
  isCif,
  overseasQuotationDetails,
  portChecks,
  priceOf,
  queryEchoInfo,
  queryQuotationApplog,
  tradeTypes,
  type LoggedQuotation,
  type QuotationQuery,
} from '@/api/gcustomer/vehicleQuotation'
import { isSame } from '@/utils/form'
import { convertZoneTime } from '@/utils/timeZones'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { internationalCast } from './cast'
import { entryFor, exportPrices, pricesFor } from './exportPrices'

/**
 * The id is left out because the collection assigns it. The memberId decides who may see the
 * entry.
 */
type LogEntry = Omit<LoggedQuotation, 'id'> & { memberId: number }

const day = 86_400_000
const validFor = 30 * day
/** A time in milliseconds as the clocks in China show it. */
const inChina = (time: number) => convertZoneTime(new Date(time).toISOString().slice(0, 19), 0, 'UTC+8')

/** An entry of the log, with the present prices. */
function logEntry(query: QuotationQuery, memberId: number, time: number): LogEntry {
  // Undefined if a price is missing. The entry then has an empty quotation and neither priceDetail
  // nor validityTime, and getQuotation recognises the case by that.
  const prices = pricesFor(query)
  return {
    ...query,
    memberId,
    tradeType: Number(isCif(query.tradeType) ? tradeTypes.cif : tradeTypes.fobDap),
    createdTime: inChina(time),
    quotation: (prices && priceOf(prices, 'marketingRep', query.tradeType)) ?? '',
    ...(prices && { priceDetail: JSON.stringify(prices), validityTime: inChina(time + validFor) }),
  }
}

/**
 * The fields that are copied from the price list into a log entry, so that they don't depend on
 * what the query sent.
 */
const truckFields = [
  'companyId',
  'companyName',
  'salesRegion',
  'productCategory',
  'hostCode',
  'vehicleModelName',
] as const

/**
 * Runs from the oldest entry, 23.2 days ago, to the newest, 2.9 days ago, so all are younger than
 * the thirty days of validity. The order matters, as the list of the log is simply reversed.
 */
const log = collection<LogEntry>('quotationLog', () =>
  exportPrices
    .demo()
    .slice(0, 8)
    .map((entry, nth) => {
      const destinationPort = nth % 2 ? Object.keys(entry.freight)[0] : ''
      // Alternates between type 1 without a destination and type 2, whose price includes freight
      // and so needs one.
      const terms = { tradeType: 1 + (nth % 2), departurePort: entry.departurePorts[0], destinationPort }
      return logEntry(
        { ...pick(entry, truckFields), ...terms },
        internationalCast.representative.memberId,
        now() - (8 - nth) * 2.9 * day,
      )
    }),
)
const ownQuotations = visible(log, '报价记录', (entry, { member }) => entry.memberId === member.id)

// The price list has an entry for every truck in every region, so a company occurs many times and
// is reduced to its first entry.
serve(initCompanyList, internationalForce, () =>
  uniqBy(exportPrices.all(), one => one.companyId).map(one => pick(one, ['companyId', 'companyName'])),
)

// Groups the company's trucks by region and then by category. A company without entries gets an
// empty list.
serve(initPageInfo, internationalForce, ({ companyId }) => {
  const offered = exportPrices.all(one => isSame(one.companyId, companyId))
  return {
    salesRegionAndHostCode: Object.entries(groupBy(offered, one => one.salesRegion)).map(
      ([salesRegion, inRegion]) => ({
        salesRegion,
        productCategoryAndHostCode: Object.entries(groupBy(inRegion, one => one.productCategory)).map(
          ([productCategory, trucks]) => ({
            productCategory,
            hostCodeAndVehicleModelName: trucks.map(one => pick(one, ['hostCode', 'vehicleModelName'])),
          }),
        ),
      }),
    ),
  }
})

serve(queryEchoInfo, internationalForce, truck => {
  const entry = entryFor(truck)
  refuseUnless(entry, '该地区没有此主机编码')
  const { vehicleModelName, departurePorts, freight } = entry
  // Ports whose freight is null are offered too. A quotation that includes freight to one of them
  // comes back empty.
  return { vehicleModelName, departurePort: [...departurePorts], destinationPort: Object.keys(freight) }
})

// The checks come before the insertion, so a refused query leaves no trace in the log, whereas one
// without a price does.
serve(getQuotation, internationalForce, (query, { member }) => {
  const entry = entryFor(query)
  refuseUnless(entry, '该地区没有此主机编码')
  refuseWrong(portChecks(query))
  // The price list's own fields replace those of the query: a query with an empty companyName is
  // logged with the proper name.
  const { id, createdTime, validityTime, priceDetail } = log.insert(
    logEntry({ ...query, ...pick(entry, truckFields) }, member.id, now()),
  )
  // The prices are worked out again as an object, because the entry holds them as text. Nothing
  // changes the price list in between, so both agree.
  return priceDetail ? { id, createdTime, validityTime, ...pricesFor(query) } : {}
})

serve(queryQuotationApplog, internationalForce, ({ hostCode, beginTime, endTime, ...page }, call) => {
  const found = ownQuotations(call).all(one => {
    // The date in China, as year, month and day, so comparing the texts compares the dates. Both
    // ends are inclusive, and a bound that is missing is replaced by the entry's own date, which
    // always passes.
    const date = one.createdTime!.slice(0, 10)
    return finds(hostCode, one.hostCode) && date >= (beginTime || date) && date <= (endTime || date)
  })
  // Entries are stored in the order of their creation, so reversing them puts the newest first.
  return pageOf(found.toReversed(), page)
})

serve(overseasQuotationDetails, internationalForce, ({ id }, call) => ownQuotations(call).need(id))
