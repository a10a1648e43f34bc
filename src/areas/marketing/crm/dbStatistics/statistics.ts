import dayjs from 'dayjs'
import {
  ownBrand,
  type MakerStanding,
  type MarketPoint,
  type MarketQuery,
  type MarketRow,
} from '@/api/marketing/marketShare'
import { chineseNumeral } from '@/utils/format'
import { divide } from '@/utils/money'

export type RegionNames = Partial<Record<'companyName' | 'deptName' | 'cityName', string>>

export function summaryDate({ year, month, day }: MarketQuery) {
  if (!month) return `${year} 全年`
  return `${year}年 ${month}月${day ? `${day}日` : ''}`
}

/** A name with its title, "浙江省区", unless the name ends with it already. */
const titled = (name = '', title: string) => (name.endsWith(title) ? name : name + title)

/** The own brand's figures, from the table's first row, which is the total. */
export function ownFigures([all]: MarketRow[]) {
  const own = all?.enterpriseList.find(one => one.enterprise === ownBrand)
  if (!own) return
  return {
    入网总量: `${all!.total}台`,
    [`${ownBrand}（第${chineseNumeral(own.rank)}）`]: `${own.total}台`,
    市占率: `${divide(100 * own.total, all!.total, 1)}%`,
  }
}

/** The text before the joint share of the places in the table. One of its rows is the total. */
export function placesLine(rows: MarketRow[], { companyName, deptName, cityName }: RegionNames) {
  if (!rows.length) return ''
  const top = `TOP${rows.length - 1}`
  if (cityName) return `当前市占${titled(deptName, '省区')}总销售的`
  if (deptName) return `${top}市占${titled(deptName, '省区')}总销售的`
  return companyName ? `${companyName}销量占全国总销售的` : `${top}省占全国总销售的`
}

/** The text before the joint share of the makers in the table. */
export function makersLine(rows: MarketRow[], { companyName, deptName, cityName }: RegionNames) {
  const makers = rows.at(0)?.enterpriseList?.length
  if (!makers) return ''
  const place =
    cityName ?? (deptName ? titled(deptName, '省区') : companyName ? titled(companyName, '分公司') : '全国')
  return `${makers > 1 ? `TOP${makers - 1}企业加` : ''}${ownBrand}占${place}销量的`
}

const defaultEnterpriseList = [ownBrand, '北岭', '远驰', '恒重', '东岳', '徐川', '泰田']

/** The style of a maker. Only the first column has any: honour on the first two ranks, and otherwise a warning. */
const getWarmClass = ({ rank }: MakerStanding, index: number) =>
  index ? undefined : rank <= 2 ? 'td-honor' : 'td-warn'

/** The makers that the table compares. Without rows, these are the usual ones. */
export const enterpriseListOf = (rows: MarketRow[]): { name: string; style?: string }[] =>
  rows
    .at(0)
    ?.enterpriseList?.map((one, index) => ({ name: one.enterprise, style: getWarmClass(one, index) })) ??
  defaultEnterpriseList.map(name => ({ name }))

export const placeOf = ({ subCompanyName, province, city }: MarketRow) =>
  [subCompanyName, province, city].filter(Boolean).join('-')

export const signed = (delta: number) => (delta > 0 ? `+${delta}` : String(delta))

/** A company's name without its legal form. */
export function shortName(company?: string) {
  if (!company) return '-'
  const end = ['有限', '集团'].map(word => company.lastIndexOf(word)).find(place => place >= 0)
  return company.slice(0, end)
}

export const chartWidth = (points: MarketPoint[]) => Math.max(400, 50 * points.length)

export const stackedColumns = (points: MarketPoint[]) => ({
  color: ['#1890FF', '#91CB74', '#FAC858', '#EE6666', '#73C0DE', '#3CA272', '#FC8452'],
  tooltip: {
    trigger: 'axis',
    confine: true,
    axisPointer: { type: 'shadow', shadowStyle: { color: '#000000', opacity: 0.08 } },
  },
  grid: { top: 35, right: 15, bottom: 95, left: 5, containLabel: true },
  // The legend is as wide as the screen, though the chart may be wider.
  legend: {
    left: 0,
    bottom: 0,
    width: 280,
    padding: 5,
    itemGap: 15,
    itemWidth: 14,
    textStyle: { fontSize: 16, color: '#333' },
  },
  xAxis: {
    type: 'category',
    name: '月份/日期',
    nameLocation: 'start',
    nameGap: 0,
    nameTextStyle: { align: 'left', verticalAlign: 'top', padding: [28, 0, 0, 0] },
    axisLabel: { margin: 10, interval: 0 },
    data: points.map(({ month, date }) => (date ? dayjs(date).format('DD') : month)),
  },
  yAxis: { type: 'value', name: '销量', min: 0, minInterval: 1 },
  series: (points.at(0)?.enterpriseList ?? []).map(({ enterprise }) => ({
    name: enterprise,
    type: 'bar',
    stack: 'trucks',
    barWidth: 30,
    itemStyle: { borderRadius: 3 },
    label: { show: true, position: 'inside', color: '#FFFFFF', fontSize: 10 },
    labelLayout: { hideOverlap: true },
    data: points.map(point => point.enterpriseList.find(one => one.enterprise === enterprise)?.total || null),
  })),
})
