import { sum, uniq } from 'es-toolkit'
import type { BreakdownRow, TrendRow } from '@/api/marketing/salesAnalysis'

/** Whether a line or column shows, by name. The user chooses in the legend. */
export type Selected = Record<string, boolean>

const lineColors = { a: '#3374EF', v: '#14D0B4', p: '#FCCC55' }
const unseen = 'rgba(0, 0, 0, 0)'
const legend = { top: 0, icon: 'rect', itemWidth: 28, itemHeight: 6 }
const grid = {
  top: 44,
  left: '2%',
  right: '4%',
  bottom: '3%',
  outerBoundsMode: 'same',
  outerBoundsContain: 'axisLabel',
}
const tooltip = { trigger: 'axis', triggerOn: 'click', confine: true }
const splitLine = { lineStyle: { type: 'dashed', color: '#E5E5E5' } }

/** The lines of the trend. The invisible line "合计" brings the sum of the `counted` lines into the tooltip. */
export function trendOption(rows: TrendRow[], selected: Selected = {}, counted = selected) {
  const dates = uniq(rows.map(row => row.date))
  const lines = Object.entries(lineColors).map(([name, color]) => ({
    name,
    type: 'line',
    color,
    label: { show: true, position: 'top', color },
    data: dates.map(date => rows.find(row => row.type === name && row.date === date)?.saleNum ?? 0),
  }))
  const addends = lines.filter(({ name }) => counted[name] !== false)
  const total = addends.length ? dates.map((_, nth) => sum(addends.map(line => line.data[nth]))) : []
  return {
    tooltip,
    grid,
    legend: { ...legend, selected, data: Object.keys(lineColors) },
    dataZoom: [
      {
        type: 'inside',
        zoomLock: true,
        zoomOnMouseWheel: false,
        moveOnMouseWheel: false,
        preventDefaultMouseMove: false,
        maxValueSpan: 6,
      },
    ],
    xAxis: {
      type: 'category',
      boundaryGap: false,
      axisLabel: { interval: 0, fontSize: 11 },
      data: dates.map(date => date?.slice(5) ?? ''),
    },
    yAxis: [
      {
        type: 'value',
        max: Math.max(1, ...lines.flatMap(line => line.data)),
        minInterval: 1,
        splitLine,
      },
      { type: 'value', axisLabel: { color: unseen }, splitLine: { lineStyle: { color: unseen } } },
    ],
    series: [...lines, { name: '合计', type: 'line', color: unseen, yAxisIndex: 1, data: total }],
  }
}

/** A chart with a bar for each row, stacked from its columns. */
export const breakdownOption = (heads: string[], rows: BreakdownRow[], selected: Selected) => ({
  tooltip,
  grid,
  legend: { ...legend, selected, itemWidth: 10, itemHeight: 10 },
  xAxis: { type: 'value', minInterval: 1, splitLine },
  yAxis: { type: 'category', inverse: true, axisTick: { show: false }, data: rows.map(row => row.rowName) },
  series: heads.map((name, column) => ({
    name,
    type: 'bar',
    stack: 'all',
    barMaxWidth: 20,
    data: rows.map(row => row.saleList[column]?.columnValue ?? 0),
  })),
})
