/*
 * Builds the option objects for three charts of remote support: calls with their connection rate,
 * support types, and minutes of support. The two charts over time share a frame, whose axis labels
 * depend on the period and, outside the week, on the number of points. Labels and points are
 * matched by position alone.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { periods, supportTypes, type Connections } from '@/api/serviceStation/remoteSupport'

/**
 * The range runs from -6 to 0, so a week is the seven days that end today. Other periods get five
 * week labels, and a sixth only when there are six points.
 */
const categoriesOf = (timeType: number, points: unknown[]) =>
  timeType === periods.week
    ? range(-6, 1).map(days => dayjs().add(days, 'day').format('MM-DD'))
    : ['第1周', '第2周', '第3周', '第4周', '第5周', ...(points.length === 6 ? ['第六周'] : [])]

const frame = (timeType: number, points: unknown[]) => ({
  tooltip: { trigger: 'axis' },
  grid: { left: 36, right: 36, top: 60, bottom: 24 },
  xAxis: { type: 'category', data: categoriesOf(timeType, points), axisLabel: { interval: 0, fontSize: 10 } },
})

/**
 * The counts use the left axis, in whole steps; the rate uses the right one through yAxisIndex 1,
 * fixed at 0 to 100.
 */
export const connectionChart = (timeType: number, points: Connections[]) => ({
  ...frame(timeType, points),
  legend: { top: 0 },
  yAxis: [
    { name: '次', min: 0, minInterval: 1 },
    { name: '%', min: 0, max: 100, splitLine: { show: false } },
  ],
  series: [
    { name: '发起次数', type: 'bar', data: points.map(one => one.callNum) },
    { name: '接通次数', type: 'bar', data: points.map(one => one.connectNum) },
    { name: '接通率', type: 'line', yAxisIndex: 1, data: points.map(one => one.connectRate) },
  ],
})

/**
 * Goes through supportTypes and not through the counts, so a type without calls keeps its place
 * with the value 0, and the formatter leaves its label blank.
 */
export const supportTypeChart = (counts: { assistType: string; supportTypeCount: number }[]) => ({
  title: { text: '支持类型', left: 'center', top: '52%', textStyle: { fontSize: 13 } },
  legend: { top: 0 },
  series: [
    {
      type: 'pie',
      radius: ['40%', '68%'],
      center: ['50%', '58%'],
      label: { position: 'inside', formatter: ({ value }: { value: number }) => String(value || '') },
      data: supportTypes.map(({ label, value }) => ({
        name: label,
        value: counts.find(one => one.assistType === value)?.supportTypeCount ?? 0,
      })),
    },
  ],
})

/**
 * Seconds become minutes as text with two decimals: 90 gives "1.50". A value of 0 is passed on as
 * it is.
 */
export const minutesChart = (timeType: number, points: { assistTimeSum: number }[]) => ({
  ...frame(timeType, points),
  yAxis: { name: '分钟' },
  series: [
    {
      name: '被支持时长',
      type: 'line',
      symbol: 'circle',
      areaStyle: { opacity: 0.15 },
      data: points.map(({ assistTimeSum: seconds }) => (seconds > 0 ? (seconds / 60).toFixed(2) : seconds)),
    },
  ],
})
