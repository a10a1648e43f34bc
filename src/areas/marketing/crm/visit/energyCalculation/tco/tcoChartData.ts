import { range, round } from 'es-toolkit'
import type { TcoResultRecord, YearlyCosts } from '@/api/marketing/energyCalculation'
import { say, transfomNumList, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'
import {
  filledCurve,
  frame,
  gradient,
  inks,
  valueAxis,
} from '@/areas/marketing/crm/visit/energyCalculation/component/chartParts'

const costsOf = (list?: YearlyCosts) => transfomNumList(list?.map(({ cost }) => cost))
const seriesOf = (list?: YearlyCosts) =>
  list?.length
    ? { years: list.map(({ year }) => year), values: costsOf(list) }
    : { years: [0, 1], values: [0, 0] }
const inYears = (years: number) => `${years}${say('year')}`

/** The bars of the years: each has the former year's total, this year's increase on top, and the new total as its label. */
function yearlyBars(title: EnergyText, list?: YearlyCosts) {
  const { years, values } = seriesOf(list)
  const totals = values.map(value => round(value, 1))
  const bases = [0, ...totals.slice(0, -1)]
  const bars = {
    type: 'bar',
    stack: 'total',
    stackStrategy: 'all',
    barWidth: 12,
    emphasis: { focus: 'series' },
  }
  return {
    ...frame(say(title), { right: '4%' }),
    legend: { show: false },
    tooltip: {
      trigger: 'axis',
      confine: true,
      axisPointer: { type: 'shadow' },
      formatter: (items: { name: string; seriesName: string; value: number }[]) =>
        [
          items[0].name,
          ...items.slice(0, 2).map(({ seriesName, value }) => `${seriesName}${say('colon')}${value}`),
        ].join('\n'),
      renderMode: 'richText',
    },
    xAxis: { type: 'category', data: years.map(inYears) },
    yAxis: valueAxis(say('tenThousand'), { nameTextStyle: { fontWeight: 'bold', align: 'right' } }),
    series: [
      { ...bars, name: say('cumulative'), color: '#E5E5E5', data: bases },
      {
        ...bars,
        name: say('newlyAdded'),
        color: gradient('rgba(54, 182, 255,1.0)', 'rgba(0, 132, 255, 1.0)'),
        data: totals.map((total, year) => round(total - bases[year], 1)),
      },
      {
        ...bars,
        name: say('total'),
        emphasis: { disabled: true },
        label: { show: true, position: 'top', formatter: '{b}', fontSize: 14, fontWeight: 'bold' },
        data: totals.map(total => ({ value: 0, name: String(total) })),
      },
    ],
  }
}

export const createFuelCostDifference = (result: Partial<TcoResultRecord>) =>
  yearlyBars('fuelCostDifference', result.electricCarbonBenefitList)
export const createCarbonBenefitsChart = (result: Partial<TcoResultRecord>) =>
  yearlyBars('carbonRevenueTitle', result.oilCarbonBenefitList)

const inTenths = (list: number[]) => [
  ...list
    .slice(1)
    .flatMap((next, index) =>
      range(10).map(tenth => round((next * tenth + list[index] * (10 - tenth)) / 10, 1)),
    ),
  list.at(-1)!,
]

/** The chart of the costs. Six years are drawn in tenths, so that the break-even line stands at the right place. */
export function createFeeChart({
  oilCostList,
  electricCostList,
  differenceBackPeriod,
}: Partial<TcoResultRecord>) {
  const oil = seriesOf(oilCostList)
  const lists = [oil.years, oil.values, oilCostList?.length ? costsOf(electricCostList) : [0, 0]]
  const [years, oilCosts, electricCosts] = lists.every(list => list.length === 6)
    ? lists.map(inTenths)
    : lists
  const breakEven = Math.round((differenceBackPeriod ?? NaN) * 10)
  const markLine = {
    symbol: 'none',
    lineStyle: { type: 'dashed', color: '#0C8FFF' },
    label: { position: 'end', color: '#0084FF', formatter: inYears(breakEven / 10) },
    data: breakEven < years.length ? [{ xAxis: breakEven }] : [],
  }
  return {
    ...frame(say('cumulativeCose'), { right: '4%' }),
    xAxis: { type: 'category', boundaryGap: false, axisLabel: { interval: 9 }, data: years.map(inYears) },
    yAxis: valueAxis(say('tenThousand')),
    series: [
      filledCurve(say('fuelTruck'), inks.blue, oilCosts),
      { ...filledCurve(say('electricTruck'), inks.cyan, electricCosts), markLine },
    ],
  }
}
