import DateRange from '@/kit/form/DateRange.vue'
import { samples } from '@/gallery/samples'

export default samples(DateRange, {
  empty: { props: { start: '', end: '' } },
  times: { props: { mode: 'datetime', start: '2025-03-01 08:00:00', end: '2025-03-12 17:30:00' } },
  'open-ended': {
    props: {
      openEnded: true,
      start: '2025-03-01',
      end: '2025-03-12',
      placeholders: ['开始日期', '结束日期'],
    },
  },
  'clearable, up to today': {
    props: { start: '2025-03-01', end: '2025-03-12', clearable: true, max: 'now' },
  },
  'own format': { props: { start: '2025-03-01', end: '2025-03-12', format: 'YYYY年MM月DD日' } },
})
