/*
 * Answers the sales analysis for sales administrators: sales totals, customer counts, breakdowns
 * by column and a trend over days or months. Each handler turns the asked date into a day or
 * period, lets `scopeOf` or `bookOf` settle which sellers or customers the caller may read, and
 * then counts the deliveries or customers found. A delivery is one truck, so the number of
 * deliveries is the number sold. Filters by unit and by scene may name several values, separated
 * by commas.
 */
import dayjs from 'dayjs'
import { countBy, range } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import { customerGrades, customerKinds } from '@/api/marketing/nationalReports'
import {
  breakdownHeads,
  breakdowns,
  querySaleAnalysisCustomer,
  querySaleAnalysisDetail,
  querySaleAnalysisStatistic,
  querySaleAnalysisTrend,
  salesCompanyAll,
  trendTypes,
  type AnalysisFilter,
  type DetailType,
} from '@/api/marketing/salesAnalysis'
import { pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import type { Customer } from '@server/marketing/customerBook/market'
import { classifications } from '@server/marketing/dictionaries'
import { branches, regionsOf, salesUnits } from '@server/marketing/salesOrganisation'
import { dayIn, isWithin, periodOf, upTo } from './days'
import { bookOf, deliveriesOf, gradeOf, signingsOf } from './facts'
import { scopeOf, worksIn } from './scope'
import { countOf, trucksIn } from './tallies'

type Delivery = ReturnType<typeof deliveriesOf>[number]

/** The columns of the codes of `sceneType`. All others count under "其他". */
const sceneHeads: Record<string, string> = { 1: '港口', 2: '矿山', 3: '钢铁', 4: '电化', 5: '砂石水泥' }

const { byPurchase, byScene, byGrade } = breakdowns
/** The column of `breakdownHeads` in which a truck counts. */
const columnOf: Record<DetailType, (truck: Delivery) => number> = {
  // The order has to match the heads of this breakdown, as only the position links a truck to its
  // column. A value that isn't listed gives -1 and counts in no column.
  [byPurchase]: ({ purchase }) => ['new', 'repeat', 'reversal'].indexOf(purchase),
  [byScene]: ({ customer }) =>
    breakdownHeads[byScene].indexOf(sceneHeads[String(customer.sceneType)] ?? '其他'),
  [byGrade]: ({ customer }) => customerGrades.indexOf(gradeOf(customer)),
}

/**
 * Goes through the heads and not the trucks, so a column without trucks still gets its 0 and the
 * row keeps its length.
 */
const columnsOf = (trucks: Delivery[], type: DetailType) =>
  breakdownHeads[type].map((_, column) => countOf(trucks, truck => columnOf[type](truck) === column))

/**
 * Repeated ids are dropped, since "302,302" would otherwise count each truck twice. An empty
 * `deptId` gives one entry that names no region, which `scopeOf` reads as all.
 */
const unitsIn = ({ companyId, deptId = '' }: AnalysisFilter) =>
  [...new Set(deptId.split(','))].map(one => ({ companyId, deptId: one }))

/**
 * An empty code or "0" lets every customer through, also when it stands among others.
 */
const inScenes =
  ({ sceneType }: AnalysisFilter) =>
  ({ customer }: { customer: Customer }) =>
    sceneType.split(',').some(code => ['', '0', String(customer.sceneType)].includes(code))

serve(salesCompanyAll, salesAdministrators, page =>
  pageOf(branches(), page, ({ id, name }) => ({ deptId: id, name })),
)

serve(querySaleAnalysisStatistic, salesAdministrators, ({ queryDate, statisticType }, call) => {
  const sellers = scopeOf(call)
  const day = dayIn(queryDate)
  // The order matters: `statisticType` counts from 1 and picks its list by position below.
  const sold = (['day', 'month', 'year'] as const).map(unit => deliveriesOf(sellers, periodOf(day, unit)))
  const [todaySale, monthSale, yearSale] = sold.map(trucks => trucks.length)
  // Type 2, for example, breaks down the month's trucks, and the first column becomes `scene1Num`.
  const scenes = columnsOf(sold[Number(statisticType) - 1], byScene)
  return {
    todaySale,
    monthSale,
    yearSale,
    totalSale: deliveriesOf(sellers, upTo(day)).length,
    monthSign: trucksIn(signingsOf(sellers, periodOf(day, 'month'))),
    ...Object.fromEntries(scenes.map((count, nth) => [`scene${nth + 1}Num`, count])),
  }
})

serve(querySaleAnalysisCustomer, salesAdministrators, (filter, call) => {
  const day = dayIn(filter.queryDate)
  const customers = unitsIn(filter)
    .flatMap(units => bookOf(call, units, day))
    .filter(inScenes(filter))
    .map(one => one.customer)
  // Looks at all sellers whom the caller may read, not just at the chosen units. A customer thus
  // counts as a buyer even if a seller of another unit delivered the truck.
  const buyers = new Set(deliveriesOf(scopeOf(call), upTo(day)).map(one => one.customer.id))
  return {
    totalCustomer: customers.length,
    newCustomer: countOf(customers, one => isWithin(one.createTime, periodOf(day, 'month'))),
    saleCustomer: countOf(customers, one => buyers.has(one.id)),
    noSaleCustomer: countOf(customers, one => !buyers.has(one.id)),
    bigCustomer: countOf(customers, one =>
      [classifications.strategic, classifications.important].includes(Number(one.classification)),
    ),
    ...Object.fromEntries(
      customerGrades.map((grade, nth) => [
        `type${nth + 1}Customer`,
        countOf(customers, one => gradeOf(one) === grade),
      ]),
    ),
  }
})

serve(querySaleAnalysisDetail, salesAdministrators, ({ queryDate, detailType, companyId }, call) => {
  const trucks = deliveriesOf(scopeOf(call, { companyId }), periodOf(dayIn(queryDate), 'year'))
  // The trucks of a row are those of its unit, unless the caller hands over its own selection.
  const rowOf = (rowId: number, rowName: string, own = trucks.filter(one => worksIn(rowId)(one.seller))) => ({
    rowId,
    rowName,
    saleList: columnsOf(own, detailType).map(columnValue => ({ columnValue })),
  })
  // No branch is found if none was chosen. The rows are then the branches instead of one branch's
  // regions.
  const branch = salesUnits.get(companyId)
  const rows = (branch ? regionsOf(branch) : branches()).map(({ id, name }) => rowOf(id, name))
  // People at the branch itself have no region, so their trucks would be missing from every
  // region's row. In the list of branches they already count through `companyId`.
  const direct = trucks.filter(one => !one.seller.deptId)
  return branch && direct.length ? [...rows, rowOf(branch.id, '直属', direct)] : rows
})

serve(querySaleAnalysisTrend, salesAdministrators, (filter, call) => {
  const { queryDate, trendType, trendStartTime, trendEndTime } = filter
  // The unit and the format belong together: the format's length later cuts a truck's day down to
  // the same step.
  const [unit, form] =
    trendType === trendTypes.byDays ? (['day', 'YYYY-MM-DD'] as const) : (['month', 'YYYY-MM'] as const)
  const last = trendEndTime || queryDate
  // The last month ends with the chosen day, if that lies in it.
  const to = dayIn(queryDate.startsWith(last) ? queryDate : last)
  const { from } = periodOf(dayIn(trendStartTime || to), unit)
  // From "2026-10" to 16 December the months start on 1 October, so the difference is 2 and there
  // are 3 steps. An end before the start gives none.
  const steps = from <= to ? dayjs(to).diff(from, unit) + 1 : 0
  // Three years of days are at most 1096 steps. The check stands before the deliveries are read.
  refuseUnless(steps <= 1100, '时间范围不能超过三年')
  const trucks = deliveriesOf(
    unitsIn(filter).flatMap(units => scopeOf(call, units)),
    { from, to },
  ).filter(inScenes(filter))
  // A truck of 16 December is counted under its kind and "2026-12" by months, or its full date by
  // days.
  const sold = countBy(trucks, ({ kind, day }) => `${kind} ${day.slice(0, form.length)}`)
  // Walks through the steps and not the trucks, so each step has an entry for every kind, with 0
  // where nothing was sold.
  return range(steps).flatMap(step => {
    const date = dayjs(from).add(step, unit).format(form)
    return customerKinds.map(kind => ({
      date,
      type: kind.toLowerCase(),
      saleNum: sold[`${kind} ${date}`] ?? 0,
    }))
  })
})
