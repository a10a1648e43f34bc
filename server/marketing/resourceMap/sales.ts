import { groupBy, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  financeInsuranceList,
  financeInsuranceSummary,
  getSalesmanList,
  partnerTypes,
  salesmanDetail,
  salesSummary,
  type MapQuery,
} from '@/api/marketing/customerResourceMap'
import { today } from '@server/core/clock'
import { pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { periodOf, rate } from '@server/marketing/reports/days'
import { entriesIn, standingsIn } from '@server/marketing/reports/marketShare'
import { isInAreaOf } from '@server/marketing/salesOrganisation'
import { salesmenIn, withId, inChosenRegion } from './inRegion'
import { mapSalesmen, partners } from './resources'

// Salesmen and partners.

/** Market shares, from the same trucks as in the report on the market share. */
function sharesOf(unit: 'year' | 'month', covers: (cityCode: string) => boolean) {
  const country = entriesIn(periodOf(today(), unit))
  const shareIn = (some: typeof country) => {
    const all = sumBy(some, one => one.total)
    return `${rate(standingsIn(some)[0].total, all)}%`
  }
  const ledIn = (place: 'province' | 'city') =>
    Object.values(groupBy(country, one => one[place])).filter(some => standingsIn(some)[0].rank === 1).length
  return {
    national: shareIn(country),
    regional: shareIn(country.filter(one => covers(one.cityCode))),
    provinces: ledIn('province'),
    cities: ledIn('city'),
  }
}

serve(getSalesmanList, salesForce, (query, call) => pageOf(salesmenIn(query, call), query))
serve(salesmanDetail, salesForce, ({ id }, call) => withId(salesmenIn({}, call), id))
serve(salesSummary, salesForce, (query, call) => {
  const covers = isInAreaOf(call.member.id, query)
  const year = sharesOf('year', covers)
  const month = sharesOf('month', covers)
  return {
    totalSalesmanCount: mapSalesmen().length,
    salesmanCount: salesmenIn(query, call).length,
    yearMarketRate: year.national,
    monthMarketRate: month.national,
    areaYearMarketRate: year.regional,
    areaMonthMarketRate: month.regional,
    yearMarketRateProvinceCount: year.provinces,
    monthMarketRateProvinceCount: month.provinces,
    yearMarketRateCityCount: year.cities,
    monthMarketRateCityCount: month.cities,
  }
})

const partnersIn = (type: number, query: MapQuery, call: Call) =>
  inChosenRegion(
    partners.all(one => one.type === type),
    call,
    query,
  )
serve(financeInsuranceSummary, salesForce, (query, call) => ({
  financeCount: partnersIn(partnerTypes.finance, query, call).length,
  insuranceCount: partnersIn(partnerTypes.insurance, query, call).length,
  trailerFactoryCount: partnersIn(partnerTypes.trailers, query, call).length,
}))
serve(financeInsuranceList, salesForce, (query, call) =>
  pageOf(partnersIn(query.reqType, query, call), query),
)
