import { samples } from '@/gallery/samples'
import MonthButton from '@/kit/list/MonthButton.vue'

export default samples(MonthButton, {
  month: { props: { modelValue: '2026-11', last: '2026-12' } },
  'own format and beginning': {
    props: { modelValue: '2025-06', first: '2025-01', last: '2026-12', format: 'YYYY年M月' },
  },
})
