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

test('a screen reader hears the largest figures', () => {
  const option = {
    title: { text: '各省' },
    xAxis: { data: ['江苏', '浙江', '安徽', '福建', '江西'] },
    series: [
      { name: '订单', data: [null, 7, { value: 12 }, 3, '9.5'] },
      { data: [{ name: '其他', value: 2 }] },
    ],
  }
  const label = '各省，订单 安徽 12、江西 9.5、浙江 7，其他 2'
  expect(mount(BaseChart, { props: { option } }).attributes('aria-label')).toBe(label)
})
