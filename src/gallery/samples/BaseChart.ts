import BaseChart from '@/kit/display/BaseChart.vue'
import { samples } from '@/gallery/samples'

const months = { type: 'category', data: ['9月', '10月', '11月', '12月'] }

export default samples(BaseChart, {
  'lines and bars': {
    props: {
      option: {
        title: { text: '销量与目标', left: 12, textStyle: { fontSize: 14 } },
        legend: {},
        tooltip: {},
        xAxis: months,
        yAxis: {},
        series: [
          { type: 'bar', name: '销量', data: [12, 18, 9, 22] },
          {
            type: 'line',
            name: '目标',
            data: [15, 15, 16, 18],
            markLine: { symbol: 'none', data: [{ xAxis: 2 }] },
          },
        ],
      },
    },
  },
  pie: {
    props: {
      option: {
        legend: { bottom: 0 },
        series: [
          {
            type: 'pie',
            radius: ['40%', '65%'],
            data: [
              { name: 'A类', value: 12 },
              { name: 'V类', value: 30 },
              { name: 'P类', value: 21 },
            ],
          },
        ],
      },
    },
  },
  empty: { props: { option: {} } },
})
