/** The top and bottom colours of two bars: first of their lower parts, then of their upper parts. */
const gradients = [
  ['rgba(48, 140, 255,1)', 'rgba(48, 140, 255,0.3)'],
  ['rgba(46,253,251,1)', 'rgba(46,253,251,0.3)'],
  ['rgba(0,190,162, 1)', 'rgba(0,190,162, 0.3)'],
  ['rgba(108, 82, 218, 1)', 'rgba(108, 82, 218, 0.1)'],
].map(colours => ({
  type: 'linear',
  x: 0,
  y: 0,
  x2: 0,
  y2: 1,
  colorStops: colours.map((color, offset) => ({ offset, color })),
}))

const bar = (name: string, barWidth: number, values: number[], firstGradient: number) => ({
  name,
  type: 'bar',
  stack: '总额',
  barWidth,
  data: values.map((value, index) => ({ value, itemStyle: { color: gradients[firstGradient + index] } })),
})

const ellipse = (data: (number | null)[], look: object) => ({
  type: 'pictorialBar',
  silent: true,
  tooltip: { show: false },
  symbolSize: [25, 7.5],
  symbolPosition: 'end',
  z: 12,
  itemStyle: { color: 'rgba(49, 207, 188,0.5)' },
  data,
  ...look,
})

/** Each bar is a cylinder: the other months below, the current one on top. */
export const bonusOption = (categories: string[], lower: number[], upper: number[]) => ({
  backgroundColor: '#fff',
  tooltip: {
    trigger: 'axis',
    axisPointer: { type: 'shadow' },
    backgroundColor: 'rgba(1, 13, 19, 0.5)',
    borderWidth: 0,
    padding: 5,
    textStyle: { color: '#fff', fontSize: 13 },
    formatter: ([{ dataIndex }]: { dataIndex: number }[]) =>
      `<div style="font-size:14px">当月: ${Number(upper[dataIndex] ?? 0)}<br>非当月: ${Number(lower[dataIndex] ?? 0)}</div>`,
  },
  grid: { left: '8%', top: '10%', right: '8%', bottom: '12%' },
  xAxis: {
    data: categories,
    axisLine: { show: false },
    axisTick: { show: false, alignWithLabel: true },
    axisLabel: { interval: 0, color: '#333', fontSize: 12, margin: 12 },
  },
  yAxis: { type: 'value', show: false },
  series: [
    bar('非当月', 25, lower, 0),
    ellipse(lower, { name: '上部圆', symbolOffset: [0, -2] }),
    ellipse(lower, { name: '底部圆', symbolSize: [25, 6], symbolPosition: 'start', symbolOffset: [0, 1] }),
    bar('当月', 15, upper, 2),
    ellipse(
      lower.map((value, index) => (index in upper ? value + upper[index] : null)),
      { symbolOffset: [0, '-50%'], z: 11 },
    ),
  ],
})
