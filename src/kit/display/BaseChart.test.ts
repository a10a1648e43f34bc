import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import BaseChart from './BaseChart.vue'

test.each([
  ['no row', [{ data: [] }, { data: [] }], true],
  ['rows without figures', [{ data: [null, undefined] }], true],
  ['a pie of zeros', [{ type: 'pie', data: [{ value: 0 }, { value: 0 }] }], true],
  ['a pie of one part', [{ type: 'pie', data: [{ value: 0 }, { value: 3 }] }], false],
  ['a zero', [{ data: [null] }, { data: [0] }], false],
  ['nothing to draw yet', undefined, false],
])('a chart with %s', (_, series, saysSo) => {
  const chart = mount(BaseChart, { props: { option: { series } } })
  expect(chart.text().includes('暂无数据')).toBe(saysSo)
})
