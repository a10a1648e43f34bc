import { samples } from '@/gallery/samples'
import FigureGrid from '@/kit/display/FigureGrid.vue'

export default samples(FigureGrid, {
  three: { props: { figures: { 拜访: 42, 意向: 9, 订单: 3 } } },
  'two in a row, with a unit': {
    props: { figures: { 签约: 12, 交付: 8, 新购: 5, 复购: 3 }, columns: 2, unit: '台' },
  },
  'sums of nine digits': {
    props: {
      figures: { 预计费用池: '864,197,526.5', 扣费金额: '12,345.67', 调整金额: '-1,500' },
      unit: '元',
    },
  },
})
