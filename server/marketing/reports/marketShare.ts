/*
 * Joins the own brand's signed-for orders and the rival records into one list of entries, and
 * answers four requests about market share from it. Each request first narrows the list by period,
 * vehicle type and fuel, then by the region the caller chose and may see. The statistics keep the
 * list from before the region filter as well, because some shares are measured against a wider
 * area. Standings are computed from whichever entries remain, so the same function serves the
 * total row, the row of a place and the diagram.
 */
import { areaList } from '@vant/area-data'
import dayjs from 'dayjs'
import { groupBy, omit, orderBy, range, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  getCrawList,
  getCrawStatistics,
  getCrawStatisticsCompanyList,
  getCrawStatisticsDiagram,
  ownBrand,
  type MarketQuery,
  type MarketRecord,
  type MarketRow,
  type MarketSearch,
} from '@/api/marketing/marketShare'
import { today } from '@server/core/clock'
import { derived } from '@server/core/derived'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { contractOf, saleOrders } from '@server/marketing/contracts/orders'
import { isInAreaOf, placeInCompany, provincesIn, salesUnits } from '@server/marketing/salesOrganisation'
import { dayIn, isWithin, rate, type Period } from './days'
import { chosenUnitIds } from './scope'

/**
 * The city code has four digits. Region tests compare it, and its first two digits lead to the
 * province and the branch.
 */
type Entry = MarketRecord & { cityCode: string }

const newEnergies = ['电动', '氢燃料', '混合动力']
const topPlaces = 10
const topRivals = 6

/** Our own trucks, which join the network when their buyers take them. */
function ownEntries(): Entry[] {
  // Orders without a signing time are left out here, which is what makes the `signedAt!` below
  // hold.
  const taken = saleOrders.all(one => Boolean(one.signedAt))
  // One lot is one contract, model and day. Three trucks of a model signed for on the same day
  // give one entry with a total of 3, and a fourth signed for the next day gives a second entry.
  const lots = groupBy(taken, one => `${one.contractId} ${one.modelCode} ${one.signedAt!.slice(0, 10)}`)
  return Object.values(lots).map(orders => {
    const [{ modelCode, modelName, signedAt }] = orders
    // Every order of a lot has the same contract, so the first one can speak for all. A city code
    // of 4401 is filled up to 440000 for the province list and to 440100 for the city list.
    const { buyer, cityCode } = contractOf(orders[0])
    return {
      company: buyer,
      enterprise: ownBrand,
      province: areaList.province_list[`${cityCode.slice(0, 2)}0000`],
      city: areaList.city_list[`${cityCode}00`],
      cityCode,
      total: orders.length,
      date: signedAt!.slice(0, 10),
      vehicleModel: modelCode,
      vehicleType: /牵引车|搅拌车|自卸车|载货车/.exec(modelName)?.[0] ?? '其他',
      fuelType: modelName.includes('氢') ? '氢燃料' : '电动',
    }
  })
}

/**
 * Drops the fields that entries don't carry and renames `enterDate` to `date`, so that rival
 * records can be sorted and filtered together with the own ones.
 */
const rivalEntries = () =>
  beidouRecords.all().map((record): Entry => ({
    ...omit(record, ['id', 'beidouId', 'memberId', 'status', 'lostId', 'enterDate']),
    date: record.enterDate,
  }))

/**
 * The single 'desc' also holds for the second key: entries of the same day stand with the largest
 * lot first. Later filters keep this order, so the paged lists need no sorting of their own.
 */
const allEntries = derived('marketEntries', () =>
  orderBy([...ownEntries(), ...rivalEntries()], ['date', 'total'], ['desc']),
)

/** The trucks that have joined the network in the whole country, the latest first. */
export function entriesIn(period: Period, { vehicleType, fuelType }: Partial<MarketSearch> = {}) {
  // '新能源' stands for all three kinds in `newEnergies`, while another fuel must match exactly.
  // Without a fuel type the test below is skipped.
  const fuels = fuelType === '新能源' ? newEnergies : [fuelType]
  return allEntries().filter(
    one =>
      isWithin(one.date, period) &&
      (!vehicleType || one.vehicleType === vehicleType) &&
      (!fuelType || fuels.includes(one.fuelType)),
  )
}

/** Returns a test for cities in the chosen region, within the caller's own part of the country. */
function regionTest({ companyId, deptId, cityCode }: MarketSearch, call: Call) {
  chosenUnitIds(call, { companyId, deptId }) // refuses foreign units
  // A city outside the caller's area is refused with 403 instead of yielding an empty result.
  // Without a city this check passes, and `covers` does the narrowing.
  refuseUnless(!cityCode || isInAreaOf(call.member.id)(cityCode), '无权查看该区域的数据', 403)
  const covers = isInAreaOf(call.member.id, { companyId, deptId, cityCode })
  return (one: Entry) => covers(one.cityCode)
}

/**
 * The finest part given sets the length: year 2024 and month 2 run from 2024-02-01 to 2024-02-29,
 * the year alone to 2024-12-31. A day without a month is ignored, in the unit as well as in the
 * date.
 */
function periodIn({ year, month, day }: MarketQuery): Period {
  const unit = month ? (day ? 'day' : 'month') : 'year'
  const parts = [year, month || 1, (month && day) || 1]
  const from = dayIn(parts.map(part => String(part).padStart(2, '0')).join('-'))
  return { from, to: dayjs(from).endOf(unit).format('YYYY-MM-DD') }
}

/**
 * Asks only for a `total`, so it adds up finished table rows as well as entries.
 */
const trucksIn = (entries: { total: number }[]) => sumBy(entries, one => one.total)
const largestFirst = (entries: Entry[], keyOf: (entry: Entry) => string) =>
  orderBy(Object.values(groupBy(entries, keyOf)), [trucksIn], ['desc'])

/** The own brand and its strongest rivals. */
export function standingsIn(entries: Entry[]) {
  // Covers all makers, not only those shown, since the ranks below are counted over the full list.
  const makers = largestFirst(entries, one => one.enterprise).map(made => ({
    enterprise: made[0].enterprise,
    total: trucksIn(made),
  }))
  // The own brand gets a line with 0 trucks when it has no entries, so callers can rely on it
  // being the first element.
  const own = makers.find(one => one.enterprise === ownBrand) ?? { enterprise: ownBrand, total: 0 }
  // The own brand leads whatever its rank. Equal totals share a rank: 50, 30, 30 and 10 trucks
  // give ranks 1, 2, 2 and 4. With 30 own trucks, the maker with 50 has a delta of -20.
  return [own, ...makers.filter(one => one !== own).slice(0, topRivals)].map(maker => ({
    ...maker,
    delta: own.total - maker.total,
    rank: 1 + makers.filter(one => one.total > maker.total).length,
  }))
}

const branchAt = (cityCode: string) =>
  placeInCompany(salesUnits.find(one => one.provinceCodes.includes(cityCode.slice(0, 2)))?.id).subCompanyName

serve(getCrawStatistics, salesForce, (query, call) => {
  // Kept apart from `entries` because `trucksOf` needs the trucks outside the chosen region too.
  const country = entriesIn(periodIn(query), query)
  const entries = country.filter(regionTest(query, call))
  const total = trucksIn(entries)
  // Once a department or a city is chosen, the table compares cities, otherwise provinces.
  const level = query.deptId || query.cityCode ? 'city' : 'province'
  const places = largestFirst(entries, one => one[level]).slice(0, topPlaces)
  // The rate is the share in all trucks of the region, including those of places beyond the first
  // ten, so the rates of the rows may add up to less than the whole.
  const rowOf = (company: string, some: Entry[]): MarketRow => ({
    company,
    total: trucksIn(some),
    totalRate: rate(trucksIn(some), total),
    enterpriseList: standingsIn(some),
  })
  const rows = places.map(some => {
    // The entries of a group share the province or city they were grouped by, so the first one is
    // enough to name the place and its branch.
    const [{ province, city, cityCode }] = some
    const place = { subCompanyName: branchAt(cityCode), province, ...(level === 'city' && { city }) }
    return { ...rowOf(some[0][level], some), ...place }
  })
  /** The number of trucks in a branch, a region or the whole country, also outside the caller's own part. */
  const trucksOf = (unitId?: MarketQuery['deptId']) => {
    const provinces = unitId ? provincesIn(salesUnits.get(unitId)) : ['']
    return trucksIn(country.filter(one => provinces.some(code => one.cityCode.startsWith(code))))
  }
  const [own, ...rivals] = standingsIn(entries)
  return {
    summary: { other3: rivals.slice(0, 3) },
    tableSummary: {
      // The shares of places are those in their region or the country, the shares of makers those in the smallest
      // chosen region.
      topRate: rate(trucksIn(rows), trucksOf(query.deptId)),
      topEnterpriseRate: rate(
        trucksIn([own, ...rivals]),
        query.cityCode ? total : trucksOf(query.deptId || query.companyId),
      ),
    },
    tableDataList: total ? [rowOf('合计', entries), ...rows] : [],
  }
})

serve(getCrawStatisticsDiagram, salesForce, (query, call) => {
  const { from, to } = periodIn(query)
  const entries = entriesIn({ from, to }, query).filter(regionTest(query, call))
  // The makers are picked once over the whole period, so that each step lists the same makers in
  // the same order, with 0 where one has no trucks.
  const makers = standingsIn(entries).map(one => one.enterprise)
  // With a month chosen the steps are days, otherwise months. The format cuts the date to the same
  // length, which the prefix comparison below depends on.
  const [unit, form] = query.month ? (['day', 'YYYY-MM-DD'] as const) : (['month', 'YYYY-MM'] as const)
  // Stops at today, so no empty steps stand for the future: a year from 2024-01-01 seen on
  // 2024-03-15 gives a difference of 2 months and thus 3 steps. Without entries the range is 0 and
  // the diagram empty.
  const steps = range(entries.length && dayjs(to < today() ? to : today()).diff(from, unit) + 1)
  return steps.map(step => {
    const date = dayjs(from).add(step, unit).format(form)
    const then = entries.filter(one => one.date.startsWith(date))
    return {
      ...(query.month ? { date } : { month: `${step + 1}月` }),
      enterpriseList: makers.map(enterprise => ({
        enterprise,
        total: trucksIn(then.filter(one => one.enterprise === enterprise)),
      })),
    }
  })
})

serve(getCrawStatisticsCompanyList, salesForce, (query, call) => {
  const found = entriesIn(periodIn(query), query).filter(regionTest(query, call))
  return pageOf(found, query)
})

serve(getCrawList, salesForce, (query, call) => {
  const { year, startDate, endDate, company, enterprise } = query
  // Either of the two dates is enough to replace the year as the period.
  const period =
    startDate || endDate
      ? { from: startDate ? dayIn(startDate) : '', to: dayIn(endDate) }
      : periodIn({ year })
  const found = entriesIn(period, query)
    .filter(regionTest(query, call))
    .filter(one => finds(company, one.company) && finds(enterprise, one.enterprise))
  return pageOf(found, query)
})
