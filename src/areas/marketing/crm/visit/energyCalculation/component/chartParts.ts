/*
 * Builds plain option objects for line charts against distance, with no drawing of its own. A
 * chart is put together from `frame`, a `distanceAxis`, one or more `valueAxis` and a series for
 * each line. The series build on each other: `filledCurve` extends `curve`, which extends `line`.
 */
import { round } from 'es-toolkit'
import { currentLanguage } from '@/locale'

export interface Chart {
  title: { text: string }
  series: { name: string; data: unknown[] }[]
  [part: string]: unknown
}

const getTitleTextSize = () => (currentLanguage() === 'zh-Hans' ? 18 : 12)

export const gradient = (top: string, bottom: string) => ({
  type: 'linear',
  x: 0,
  y: 0,
  x2: 0,
  y2: 1,
  colorStops: [
    { offset: 0, color: top },
    { offset: 1, color: bottom },
  ],
})

/** The colour of a line, and of the area below it. */
export const inks = {
  blue: { color: '#0084FF', area: gradient('rgba(0, 132, 255, 0.8)', 'rgba(223, 255, 248, 0.01)') },
  orange: { color: '#FF9E00', area: gradient('rgba(249, 118, 105, 0.8)', 'rgba(255, 212, 143, 0.01)') },
  cyan: { color: '#00E4F1', area: gradient('rgba(0, 227, 192, 0.8)', 'rgba(255, 212, 143, 0.01)') },
}
type Ink = (typeof inks)['blue']

/**
 * The default of two zeros matches the default distances 0 and 1, so a chart without data shows a
 * flat line.
 */
export const line = (name: string, { color }: Ink, data: unknown[] = [0, 0]) => ({
  type: 'line',
  name,
  data,
  color,
  lineStyle: { width: 2 },
})
export const curve = (name: string, ink: Ink, data?: unknown[]) => ({
  ...line(name, ink, data),
  smooth: true,
  symbol: 'none',
})
export const filledCurve = (name: string, ink: Ink, data?: unknown[]) => ({
  ...curve(name, ink, data),
  areaStyle: { color: ink.area },
})

/** The parts that all charts have, besides their axes and series. */
export const frame = (title: string, margins: { right?: string; bottom?: string } = {}) => ({
  title: { text: title, left: 0, top: 0, textStyle: { fontSize: getTitleTextSize() } },
  legend: { right: 0, top: 2, itemWidth: 12, itemHeight: 10, itemGap: 6 },
  tooltip: { trigger: 'axis', confine: true, axisPointer: { type: 'cross' } },
  grid: { top: 44, left: '3%', right: '7%', bottom: '3%', outerBoundsMode: 'same', ...margins },
})

const nameTextStyle = { fontWeight: 'bold' }
export const valueAxis = (name: string, range: object = {}) => ({
  type: 'value',
  name,
  nameTextStyle,
  ...range,
})

/** The axis of the distances, with about ten labels. A long axis goes on a little beyond the end of its lines. */
export function distanceAxis(kilometres = [0, 1], isLong = (lastKm: number) => lastKm >= 20) {
  const count = kilometres.length
  const last = kilometres.at(-1) ?? 0
  // From 50 points on, the last distance is repeated 3 to 12 times: 57 points gain 5, 100 points
  // gain 12.
  const beyond: number[] = Array(count >= 50 ? 12 - (count % 10) : 0).fill(last)
  return {
    type: 'category',
    name: 'km',
    nameGap: 6,
    nameTextStyle,
    boundaryGap: false,
    axisLabel: {
      interval: Math.max(1, Math.ceil(count / 10) - 1),
      fontSize: 10,
      rotate: 45,
      // The first repeated entry has the index `count` and may still show the last distance; those
      // after it stay blank. With 100 points every tenth is labelled, so 100 has a label and 110
      // has none.
      formatter: (km: string, index: number) => (index > count ? '' : km),
    },
    data: [...kilometres, ...beyond].map(km => round(km, isLong(last) ? 0 : 1)),
  }
}
