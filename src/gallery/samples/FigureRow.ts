import FigureRow from '@/features/workbench/FigureRow.vue'
import { samples } from '@/gallery/samples'

export default samples(FigureRow, {
  'with a mark': {
    props: {
      figures: [
        { name: '待处理', value: 9, mark: '新' },
        { name: '今日超期', value: 3, color: 'var(--van-danger-color)' },
        { name: '本月处理', value: 4 },
      ],
    },
  },
  'not loaded': { props: { figures: [{ name: '待处理' }, { name: '今日超期', color: 'red' }] } },
})
