import dayjs from 'dayjs'
import { sortBy, uniq } from 'es-toolkit'
import { nationalAverage, type ScoreEntry, type VisitReport } from '@/api/marketing/nationalReports'

const categoryAxis = (data: string[], axisLabel = {}) => ({
  type: 'category',
  data,
  axisTick: { show: false },
  axisLabel: { color: '#333333', ...axisLabel },
  axisLine: { lineStyle: { color: '#E5E5E5' } },
})

const yAxis = {
  type: 'value',
  splitLine: { lineStyle: { type: 'dashed' } },
  axisLabel: { align: 'left', margin: 20 },
}

const withRegions = {
  color: ['#F3313E', '#8987FF', '#14D0B4', '#FC9255', '#3374EF', '#FCCC55', '#19BEFE'],
  grid: { left: '3%', right: '4%', top: '5%', bottom: 72, containLabel: true }, // room for three lines of legend
}

/** The national average over time. With `hasRegions`, the legend offers the regions, too. */
export function scoreTrend(entries: ScoreEntry[], { byDay = true, hasRegions = false }) {
  const dates = sortBy(
    entries.filter(one => one.deptName === nationalAverage),
    [({ date }) => (byDay ? dayjs(date).valueOf() : parseInt(date))],
  ).map(one => one.date)
  const names = uniq([nationalAverage, ...(hasRegions ? entries.map(one => one.deptName) : [])])
  const selected = Object.fromEntries(names.map(name => [name, name === nationalAverage]))
  return {
    tooltip: { trigger: 'axis', confine: true },
    dataZoom: [{ type: 'inside', start: 0 }],
    grid: { left: '0%', right: '4%', top: '5%', bottom: '3%', containLabel: true },
    ...(hasRegions && withRegions),
    legend: { show: hasRegions, bottom: 0, icon: 'rect', itemWidth: 20, itemHeight: 2, selected },
    xAxis: categoryAxis(byDay ? dates.map(date => dayjs(date).format('M.D')) : dates),
    yAxis,
    series: names.map(name => ({
      name,
      type: 'line',
      showSymbol: dates.length === 1,
      data: dates.map(date => entries.find(one => one.deptName === name && one.date === date)?.score ?? null),
    })),
  }
}

export const labelBars = (labels: VisitReport['workLabelList']) => ({
  color: ['#3374EF', '#FCCC55', '#8987FF', '#14D0B4'],
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true },
  grid: { top: '10%', left: 0, right: 0, bottom: 0, containLabel: true },
  xAxis: categoryAxis(
    labels.map(one => one.workLabel),
    { fontSize: 10, interval: 0 },
  ),
  yAxis: { ...yAxis, minInterval: 1 },
  series: [
    {
      type: 'bar',
      barMaxWidth: 28,
      label: { show: true, position: 'top' },
      data: labels.map(one => one.workLabelNum),
    },
  ],
})

/** Slices that are good or bad in themselves. The others have the colours of the theme. */
const sliceColors: Record<string, string> = { 合格: '#3fb56b', 不合格: '#ef5a5f' }

export const sharePie = (data: { name: string; value: number }[]) => ({
  tooltip: { trigger: 'item', formatter: '{b}: {c}%', confine: true },
  legend: { bottom: 0, itemWidth: 9, itemHeight: 9, selectedMode: false },
  series: [
    {
      type: 'pie',
      radius: '70%',
      top: '0%',
      bottom: 20,
      animation: false, // taps would hit the wrong slice while they unfold
      stillShowZeroSum: false,
      label: { formatter: '{b} {c}%', overflow: 'break' },
      labelLine: { length: 5, length2: 20 },
      data: data.map(one => ({ ...one, itemStyle: { color: sliceColors[one.name] } })),
    },
  ],
})
