/*
 * Turns two lists of daily counts, for the current and the previous month, into an ECharts line
 * chart. `trendOption` builds the option: it runs `pointLabel` for each point of the current month
 * at once, and leaves `tooltipOf` to the formatter that ECharts calls later. The lists are matched
 * by index alone, so entry 0 of both is drawn at day 1. `startOf` and the x axis both measure with
 * `daysOf`, so the opening position fits the number of days drawn.
 */
import dayjs from 'dayjs'
import { clamp, range } from 'es-toolkit'
import type { MonthTrend, TrendPoint } from '@/api/marketing/briefing'

const blue = '#1990FE'
const green = '#48cfbb'
/**
 * ECharts hands out palette colours in the order of the series, so these keys have to stay in the
 * same order as `series` in `trendOption`.
 */
export const lineColors = { 本月数据: blue, 上月数据: '#ffd5af' }

/**
 * Zero gets a plus as well, "+0"; `pointLabel` therefore writes its zero without this function.
 */
export const signed = (delta: number) => (delta >= 0 ? `+${delta}` : String(delta))

export function pointLabel({ count, countDelta }: TrendPoint) {
  // ECharts rich text: the names before the bar are styles under `label.rich` in `trendOption`,
  // and have to match them. A count of 12 with a delta of -3 gives `{value|12台}{fall|(-3)}`.
  const value = `{value|${count}台}`
  if (typeof countDelta !== 'number') return value
  return `${value}{${countDelta < 0 ? 'fall' : 'rise'}|(${countDelta ? signed(countDelta) : 0})}`
}

/** The tooltip as HTML. Only numbers of the server go into it. */
export function tooltipOf(word: string, last?: TrendPoint, current?: TrendPoint) {
  const bold = (text: string | number, color: string) => `<b style="color:${color}">${text}</b>`
  const month = (point: TrendPoint, count: number) =>
    `${dayjs(point.dateStr).month() + 1}月${bold(Number(count), blue)}台`
  // Either month may lack the day, as the 31st often does; its lines are then left out.
  const lines = (count: 'count' | 'curMonthAccrue', delta: 'countDelta' | 'accrueDelta') => {
    const change = Number(current?.[delta] ?? 0)
    return [
      ...(last ? [month(last, last[count])] : []),
      ...(current
        ? [
            `${month(current, current[count])}，`,
            `较上月${bold(signed(change), change < 0 ? '#fe0000' : green)}`,
          ]
        : []),
    ]
  }
  const day = `${dayjs((last ?? current)?.dateStr).date()}日`
  return [
    `${day}当天${word}数：`,
    ...lines('count', 'countDelta'),
    '',
    `截止${day}累计${word}数：`,
    ...lines('curMonthAccrue', 'accrueDelta'),
  ].join('<br>')
}

/**
 * The longer month sets the axis. With 10 days against 31, `startOf` gives 10.5 / 31 - 0.18, about
 * 0.16.
 */
const daysOf = ({ curMonthList, lastMonthList }: MonthTrend) =>
  Math.max(curMonthList.length, lastMonthList.length)

/** The visible part of the chart's width. */
const screen = 0.18
/** Where the chart opens, as a part of its width: at the days up to the chosen one. */
export const startOf = (trend: MonthTrend) =>
  clamp((trend.curMonthList.length + 0.5) / daysOf(trend), screen, 1) - screen

export function trendOption(trend: MonthTrend, word: string) {
  const { curMonthList, lastMonthList } = trend
  /** A white ground, so that the line doesn't cross the figure. */
  const ground = { backgroundColor: '#fff', padding: [1, 2] }
  const line = { type: 'line', symbol: 'circle', symbolSize: 8 }
  const bare = { axisLine: { show: false }, axisTick: { show: false } }
  return {
    color: Object.values(lineColors),
    grid: { top: 40, left: 44, right: 15, bottom: 28 },
    xAxis: {
      ...bare,
      type: 'category',
      boundaryGap: true,
      data: range(1, daysOf(trend) + 1),
    },
    yAxis: {
      ...bare,
      type: 'value',
      name: '单位(台)',
      minInterval: 1,
      axisLabel: { margin: 16 },
      splitLine: { lineStyle: { type: 'dashed' } },
    },
    // The finger has to move the frame around the chart, too.
    dataZoom: [{ type: 'inside', start: 0, end: 100, preventDefaultMouseMove: false }],
    tooltip: {
      trigger: 'axis',
      confine: true,
      backgroundColor: '#333333',
      borderWidth: 0,
      padding: [10, 12],
      textStyle: { color: '#fff', fontSize: 12 },
      // The index can lie beyond the end of the shorter list; `tooltipOf` then gets undefined for
      // that month.
      formatter: ([{ dataIndex }]: { dataIndex: number }[]) =>
        tooltipOf(word, lastMonthList[dataIndex], curMonthList[dataIndex]),
    },
    series: [
      {
        ...line,
        name: '本月数据',
        z: 3,
        label: {
          ...ground,
          show: true,
          rich: {
            value: { color: blue },
            rise: { color: green },
            fall: { color: '#F1403C' },
          },
        },
        data: curMonthList.map(point => ({ value: point.count, label: { formatter: pointLabel(point) } })),
      },
      {
        ...line,
        name: '上月数据',
        z: 2,
        data: lastMonthList.map(({ count }, index) => ({
          value: count,
          label: { ...ground, show: index >= curMonthList.length, formatter: `${count}台` },
        })),
      },
    ],
  }
}
